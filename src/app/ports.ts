// What the root asks of the device it runs on.

export type Stop = () => void

/**
 * Clocks and timers. Televisions correct their wall clock after boot, so waits never rely on it. Timers stand still while
 * the television sleeps: what ends at a certain moment is looked at again when it wakes.
 */
export type Clock = {
  /** Epoch milliseconds, for what is stored or shown. */
  now(): number
  /** Milliseconds that only ever grow, for how long ago something was. */
  elapsed(): number
  /** Without the time asleep, for what must not end early when somebody sets the television's clock. */
  elapsedAwake(): number
  after(ms: number, run: () => void): Stop
  every(ms: number, run: () => void): Stop
}

/** Whether the app can be seen. Beside "active" and "background" other states occur for moments. */
export type Life = {
  state(): string
  onChange(listener: (state: string) => void): Stop
}
