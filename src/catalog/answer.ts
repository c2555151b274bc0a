// What every catalogue read gives: a promise that may already know its value. Over a catalogue in memory a screen
// then draws its content in the frame that asks, with no loading frame between.

/** A promise carrying `status` and `value` when its value was known as it was made. Without them it is pending. */
export interface Answer<T> extends Promise<T> {
  readonly status?: 'fulfilled'
  readonly value?: T
}

export function answered<T>(value: T): Answer<T> {
  return Object.assign(Promise.resolve(value), { status: 'fulfilled' as const, value })
}

/** The value when it is known now. The wrapper tells a known null from a pending answer. */
export function answerNow<T>(answer: Answer<T>): { value: T } | null {
  return answer.status === 'fulfilled' ? { value: answer.value as T } : null
}

/** Uses the value, in the same turn when it is known. A failed answer is used by nobody. */
export function whenAnswered<T>(answer: Answer<T>, use: (value: T) => void): void {
  const now = answerNow(answer)
  if (now) use(now.value)
  else answer.then(use, () => {})
}

/** Chains at once when the answer is known, so that what is made from it stays known too. */
export function thenAnswer<T, R>(answer: Answer<T>, next: (value: T) => R | Answer<R>): Answer<R> {
  const now = answerNow(answer)
  if (!now) return answer.then(next)
  const result = next(now.value)
  return isPromise(result) ? result : answered(result)
}

/** Joins answers in their order. The join is known when every one of them is. */
export function allAnswers<const A extends readonly Answer<unknown>[]>(
  answers: A,
): Answer<{ -readonly [K in keyof A]: Awaited<A[K]> }> {
  const values: unknown[] = []
  for (const answer of answers) {
    const now = answerNow(answer)
    if (!now) return Promise.all(answers)
    values.push(now.value)
  }
  return answered(values as { -readonly [K in keyof A]: Awaited<A[K]> })
}

// Not `instanceof`: on the TV, async functions and the global Promise need not share a constructor.
function isPromise<R>(result: R | Answer<R>): result is Answer<R> {
  return typeof (result as Answer<R> | null | undefined)?.then === 'function'
}
