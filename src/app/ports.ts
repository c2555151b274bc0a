// What the root asks of the device it runs on.

export type Stop = () => void

/** Two clocks and two timers. Televisions correct their wall clock after boot, so waits never rely on it. */
export type Clock = {
  /** Epoch milliseconds, for what is stored or shown. */
  now(): number
  /** Milliseconds that only ever grow, for how long ago something was. */
  elapsed(): number
  after(ms: number, run: () => void): Stop
  every(ms: number, run: () => void): Stop
}

/** Whether the app can be seen. Beside "active" and "background" other states occur for moments. */
export type Life = {
  state(): string
  onChange(listener: (state: string) => void): Stop
}
