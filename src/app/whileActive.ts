import type { Life, Stop } from './ports'

/** Keeps something going while the app can be seen. `onReturn` runs first each time that it comes back. */
export function whileActive(life: Life, begin: () => Stop, onReturn: () => void): Stop {
  let end: Stop = life.state() === 'active' ? begin() : () => {}
  const stopListening = life.onChange(state => {
    end()
    end = () => {}
    if (state !== 'active') return
    onReturn()
    end = begin()
  })
  return () => {
    stopListening()
    end()
  }
}
