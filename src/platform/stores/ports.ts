// Where stored texts lie, as the stores use it.

/** One text. null when it was never written; an empty text stands for nothing stored, too. */
export type TextPort = {
  read(): Promise<string | null>
  write(text: string): Promise<void>
}

/** Many texts, each under a key of its own. */
export type KeyedTextPort = {
  read(key: string): Promise<string | null>
  write(key: string, text: string): Promise<void>
}

export function textUnder(key: string, port: KeyedTextPort): TextPort {
  return { read: () => port.read(key), write: text => port.write(key, text) }
}

/** Keeps its text until the app ends. */
export function createMemoryPort(text: string | null = null): TextPort {
  let held = text
  return {
    read: async () => held,
    write: async next => {
      held = next
    },
  }
}
