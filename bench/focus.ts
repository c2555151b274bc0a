// How long an arrow takes to find the next control on a screen with a thousand of them, against reading their boxes alone.
// Our search also leaves transforms out, and hidden parts, guides and traps.

import { join } from 'node:path'

/** A wall of tiles as a browse screen mounts it: rows that scroll in a window that scrolls, each tile a few views deep. */
const PAGE = `
  import { createSurvey } from '../focus/survey'
  import { nearest } from '../focus/geometry'
  import { mark } from '../focus/node'

  const focusables = new Set()
  const add = (parent, style, traits) => {
    const element = document.createElement('div')
    element.style.cssText = 'position:relative;display:flex;flex-shrink:0;' + style
    if (traits) mark(element, { element, traits })
    parent.append(element)
    return element
  }
  const scrolls = { sideways: true, animated: true, toFocus: true }
  const view = add(document.body, 'height:540px;flex-direction:column;overflow:auto', { scrolls })
  const wall = add(view, 'flex-direction:column;transform:translateY(-50px)', { transformed: true })
  for (let row = 0; row < 40; row++) {
    const tiles = add(add(add(wall, 'width:960px'), 'overflow:auto;width:960px', { scrolls }), 'gap:10px')
    for (let column = 0; column < 25; column++) {
      const element = add(add(add(tiles, ''), ''), 'width:120px;height:160px')
      const node = { element, traits: { focusable: true } }
      mark(element, node)
      focusables.add(node)
    }
  }
  const from = [...focusables][512].element

  function search() {
    const survey = createSurvey(from)
    return nearest(survey.frameOf(from), 'down', survey.candidates(focusables, []))
  }
  function boxes() {
    let most = 0
    for (const { element } of focusables) most = Math.max(most, element.getBoundingClientRect().bottom)
    return most
  }
  function timeOf(work) {
    const times = []
    for (let round = 0; round < 300; round++) {
      const started = performance.now()
      work()
      times.push(performance.now() - started)
    }
    return times.sort((a, b) => a - b)[150]
  }
  globalThis.measure = () => ({ search: timeOf(search), boxes: timeOf(boxes) })
`

export async function run(): Promise<string[]> {
  // The service finds its threads' files beside its own, so it cannot run from the bench's bundle.
  const { tsImport } = await import('tsx/esm/api')
  const file = join(process.cwd(), 'host/page/native/testPage.ts')
  const { openTestPage }: typeof import('../host/page/native/testPage') = await tsImport(file, import.meta.url)
  const { page, close } = await openTestPage(PAGE)
  try {
    const { search, boxes } = await page.evaluate(() =>
      (globalThis as never as { measure(): { search: number; boxes: number } }).measure(),
    )
    return [
      `focus chromium ${(boxes / search).toFixed(2)}x reading-boxes (${search.toFixed(2)} ms a search, 1,000 controls)`,
    ]
  } finally {
    await close()
  }
}
