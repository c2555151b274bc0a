// Forms stay open in tabs for days, and a phone and a television change the same household meanwhile. So a form says what
// it showed, and only what differs from that is changed.

import { type Html, html } from './html'

/** By field name, as a browser sends it back untouched. A box that isn't ticked is sent by no browser, and has none. */
export type Shown = Record<string, string>

export function shownField(shown: Shown): Html {
  return html`<input type="hidden" name="shown" value="${new URLSearchParams(shown).toString()}">`
}

/** What was changed in a form, by field name: null for a box that was ticked and is no longer. */
export function changesIn(fields: URLSearchParams): Record<string, string | null> {
  const shown = new URLSearchParams(fields.get('shown') ?? '')
  const names = new Set([...fields.keys(), ...shown.keys()])
  return Object.fromEntries(
    Array.from(names, name => [name, fields.get(name)] as const).filter(([name, value]) => value !== shown.get(name)),
  )
}
