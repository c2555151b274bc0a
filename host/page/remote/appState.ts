// Whether the television shows this app. A hidden page is an app in the background.

type Status = 'active' | 'background'

const listeners = new Set<(status: Status) => void>()
let home = false
let status: Status = 'active'

export const appState = {
  current: () => status,
  /** The remote's Home key: the app goes on in the background until it is woken. */
  goHome() {
    home = true
    update()
  },
  wake() {
    home = false
    update()
  },
  onChange(listener: (status: Status) => void): () => void {
    listeners.add(listener)
    return () => listeners.delete(listener)
  },
}

function update() {
  const next = home || document.visibilityState === 'hidden' ? 'background' : 'active'
  if (next === status) return
  status = next
  for (const listener of [...listeners]) listener(next)
}

document.addEventListener('visibilitychange', update)
