import { randomInt } from 'node:crypto'
import { SETUP_CODE_ALPHABET } from '../src/device/setupCode'

/** All codes share the alphabet without look-alikes: people read them from three metres away. */
export function drawCode(length: number): string {
  return Array.from({ length }, () => SETUP_CODE_ALPHABET[randomInt(SETUP_CODE_ALPHABET.length)]).join('')
}

/** As people type it: in small letters, with a blank or a dash in the middle. */
export function typedCode(text: string): string {
  return text.toUpperCase().replace(/[^A-Z0-9]/g, '')
}
