// The system keyboard. On a workstation the real one types, and this keeps the events that a TV's keyboard sends.

type KeyboardEventName = 'keyboardDidShow' | 'keyboardDidHide' | 'keyboardWillShow' | 'keyboardWillHide'

const listeners = new Set<{ name: KeyboardEventName; call: (event: object) => void }>()
let field: HTMLElement | undefined

export const typing = {
  isOpen: () => field !== undefined,
  open(element: HTMLElement) {
    if (field === element) return
    field = element
    tell('keyboardDidShow')
  },
  /** The keyboard goes, the input may keep its focus: that is for the app to decide. */
  hide() {
    if (!field) return
    field = undefined
    tell('keyboardDidHide')
  },
  /** The input lost the focus, and the keyboard with it. */
  close(element: HTMLElement) {
    if (field === element) typing.hide()
  },
  dismiss() {
    const input = field
    typing.hide()
    input?.blur()
  },
  on(name: KeyboardEventName, call: (event: object) => void) {
    const listener = { name, call }
    listeners.add(listener)
    return { remove: () => void listeners.delete(listener) }
  },
  forget(name: KeyboardEventName) {
    for (const listener of [...listeners]) if (listener.name === name) listeners.delete(listener)
  },
}

function tell(name: KeyboardEventName) {
  const event = { duration: 0, easing: 'keyboard', endCoordinates: { screenX: 0, screenY: 0, width: 0, height: 0 } }
  for (const listener of [...listeners]) if (listener.name === name) listener.call(event)
}
