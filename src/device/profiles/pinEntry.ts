// What is typed at a PIN prompt. A first PIN is typed twice, since the dots show nobody a slip of the thumb.

export const PIN_LENGTH = 4

export type PinEntry = {
  /** A first PIN is being chosen, not checked. */
  create: boolean
  digits: string
  /** The PIN to repeat. */
  first: string | null
  mismatch: boolean
}

export type PinPress =
  | { type: 'digit'; digit: string }
  | { type: 'clear' }
  | { type: 'delete' }
  | { type: 'submit' }
  /** The last try was answered with a line. */
  | { type: 'answered' }

export type PinStep = {
  entry: PinEntry
  /** "soon" unless another key comes first, so that the last dot is seen. */
  submit?: 'soon' | { pin: string }
}

export function newPinEntry(create: boolean): PinEntry {
  return { create, digits: '', first: null, mismatch: false }
}

export function pinStep(entry: PinEntry, press: PinPress): PinStep {
  const { digits } = entry
  switch (press.type) {
    case 'digit': {
      const calm = { ...entry, mismatch: false }
      if (digits.length === PIN_LENGTH) return { entry: calm }
      const typed = digits + press.digit
      return { entry: { ...calm, digits: typed }, ...(typed.length === PIN_LENGTH && { submit: 'soon' }) }
    }
    case 'clear':
      return { entry: { ...entry, digits: '', mismatch: false } }
    case 'delete':
      return { entry: { ...entry, digits: digits.slice(0, -1) } }
    case 'answered':
      return { entry: { ...entry, digits: '' } }
    case 'submit':
      return submitted(entry)
  }
}

function submitted(entry: PinEntry): PinStep {
  const { create, digits, first } = entry
  if (!create || digits === first) return { entry, submit: { pin: digits } }
  if (first !== null) return { entry: { ...newPinEntry(true), mismatch: true } }
  const isWhole = digits.length === PIN_LENGTH
  return { entry: { ...entry, mismatch: false, ...(isWhole && { digits: '', first: digits }) } }
}
