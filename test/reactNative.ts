// The toolkit for unit tests: the web's, with the remote that only a television has.

export * from 'react-native-web'

type KeyEvent = { eventType: string; eventKeyAction: 0 | 1 }

const listeners = new Set<(event: KeyEvent) => void>()

export const TVEventHandler = {
  addListener(listener: (event: KeyEvent) => void) {
    listeners.add(listener)
    return { remove: () => listeners.delete(listener) }
  },
}

/** A key goes down and up again. */
export function pressKey(eventType: string): void {
  for (const eventKeyAction of [0, 1] as const)
    for (const listener of [...listeners]) listener({ eventType, eventKeyAction })
}
