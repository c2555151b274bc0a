type Options<Answer> = {
  /** Until when an answer that has just come holds. */
  holdsUntil(answer: Answer): number
  now(): number
  /** The oldest go when there are more. */
  most: number
}

/** Keeps answers for a while. Whoever asks for something that is being asked for waits for the same answer. */
export function createKeptAnswers<Answer>({ holdsUntil, now, most }: Options<Answer>) {
  const kept = new Map<string, { answer: Answer; untilMs: number }>()
  const inFlight = new Map<string, Promise<Answer>>()

  async function fetched(key: string, ask: () => Promise<Answer>): Promise<Answer> {
    try {
      const answer = await ask()
      kept.delete(key)
      kept.set(key, { answer, untilMs: holdsUntil(answer) })
      const [oldest] = kept.keys()
      if (kept.size > most && oldest !== undefined) kept.delete(oldest)
      return answer
    } finally {
      inFlight.delete(key)
    }
  }

  return async (key: string, ask: () => Promise<Answer>): Promise<Answer> => {
    const known = kept.get(key)
    if (known && known.untilMs > now()) return known.answer
    const asked = inFlight.get(key) ?? fetched(key, ask)
    inFlight.set(key, asked)
    return asked
  }
}
