import { randomInt } from 'node:crypto'

/** No look-alikes: I and O, 0 and 1 are left out, since people read these codes from three metres away. */
const ALPHABET = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789'

export function drawCode(length: number): string {
  return Array.from({ length }, () => ALPHABET[randomInt(ALPHABET.length)]).join('')
}

/** As people type it: in small letters, with a blank or a dash in the middle. */
export function typedCode(text: string): string {
  return text.toUpperCase().replace(/[^A-Z0-9]/g, '')
}
