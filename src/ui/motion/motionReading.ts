/** Whether the viewer asked for less motion. "unknown" until the system has answered: no motion may start on a guess. */
export type ReducedMotion = 'unknown' | 'on' | 'off'

export type MotionSetting = {
  ask(): Promise<boolean>
  /** Answers the step that ends the notifications. */
  onChange(tell: (reduced: boolean) => void): () => void
}

/** One reading of the system's setting, shared by everyone who holds it and forgotten when the last one lets go. */
export function createMotionReading(setting: MotionSetting) {
  const holders = new Set<() => void>()
  let value: ReducedMotion = 'unknown'
  let stop = () => {}

  function start() {
    let current = true
    function tell(next: ReducedMotion) {
      if (!current || next === value) return
      value = next
      for (const holder of [...holders]) holder()
    }
    // A change that is notified while the question is still open is the newer word.
    const answer = (next: ReducedMotion) => value === 'unknown' && tell(next)
    setting.ask().then(
      reduced => answer(reduced ? 'on' : 'off'),
      () => answer('off'),
    )
    const endNotices = setting.onChange(reduced => tell(reduced ? 'on' : 'off'))
    stop = () => {
      current = false
      endNotices()
      value = 'unknown'
    }
  }

  return {
    now: () => value,
    /** Calls `changed` at every change until the answered step is called. */
    hold(changed: () => void): () => void {
      // A holder of its own for every call, since the same function may hold twice.
      const holder = () => changed()
      holders.add(holder)
      if (holders.size === 1) start()
      return () => {
        if (holders.delete(holder) && holders.size === 0) stop()
      }
    },
  }
}
