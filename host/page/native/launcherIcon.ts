// The workstation's launcher is the browser: its tab wears the icon that a television's home screen would show.

import { ICON_PRESETS } from '../../../src/platform/launcherIcon'
import type { LauncherIconModule } from '../../../src/platform/native'

export const launcherIcon: LauncherIconModule = {
  // With an unknown preset, or no icon link in the page, the tab keeps its icon and the promise
  // still resolves.
  async apply(preset) {
    const link = document.querySelector<HTMLLinkElement>('link[rel=icon]')
    const drawing = iconOf(preset)
    // The drawing holds colours such as "#f4f2ee", and a bare "#" would end the data address
    // there.
    if (link && drawing) link.href = `data:image/svg+xml,${encodeURIComponent(drawing)}`
  },
}

function iconOf(id: string): string | undefined {
  const preset = ICON_PRESETS.find(each => each.id === id)
  if (!preset) return undefined
  // Of the arc's colours only the second is used: the other arc is drawn in a fixed one.
  const {
    background: [start, end],
    arc: [, accent],
  } = preset
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 100 100">
    <linearGradient id="g" x2="1" y2="1"><stop stop-color="${start}"/><stop offset="1" stop-color="${end}"/></linearGradient>
    <rect width="100" height="100" rx="24" fill="url(#g)"/>
    <g fill="none" stroke-width="9"><path d="M78.14 57.02A29 29 0 1 1 42.98 21.86" stroke="#f4f2ee"/>
    <path d="M57.02 21.86A29 29 0 0 1 78.14 42.98" stroke="${accent}"/></g>
    <path d="M43 37.5L63 50L43 62.5Z" fill="#f4f2ee"/></svg>`
}
