import type { NewProfile, ProfileColour } from '../client'
import { PIN_LENGTH } from './pinEntry'

/** The form's fields as they were typed. */
export type TypedProfile = {
  name: string
  colour: ProfileColour | null
  kids: boolean
  pin: string
  again: string
}

/** What to save, or the line that says what is missing. Only a new profile takes a PIN here. */
export function profileValues({ name, colour, kids, pin, again }: TypedProfile, isNew: boolean): NewProfile | string {
  const trimmed = name.trim()
  if (trimmed === '') return 'Add a name.'
  const values = { name: trimmed, colour, kids }
  if (!isNew || (pin === '' && again === '')) return values
  if (pin !== again) return 'The PINs don’t match.'
  if (!FOUR_DIGITS.test(pin)) return 'A PIN is four digits.'
  return { ...values, pin }
}

const FOUR_DIGITS = new RegExp(`^[0-9]{${PIN_LENGTH}}$`)
