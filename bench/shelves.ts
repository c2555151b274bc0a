// Movies with 60,000 films, through the remote: what a step of the focus costs, and how soon shelves and pages stand.

import { join } from 'node:path'
import { hold, median, opening, type Step, stepOf, summary, watchDrawing } from './drawing'

export async function run(): Promise<string[]> {
  // The service finds its threads' files beside its own, so it cannot run from the bench's bundle.
  const { tsImport } = await import('tsx/esm/api')
  const { startTelevision }: typeof import('../test/driver/television') = await tsImport(
    join(process.cwd(), 'test/driver/television.ts'),
    import.meta.url,
  )
  const tv = await startTelevision({
    servers: ['xtream/huge'],
    size: { width: 1920, height: 1080 },
    patienceMs: 120_000,
  })
  const { page } = tv
  const lines: string[] = []
  try {
    await page.addInitScript(watchDrawing)
    await tv.open('/')
    await tv.watch('xtream/huge', /channels · \d days?/, 360_000)
    await tv.wait('Live TV')
    await tv.restart()
    await tv.wait('Live TV')
    await page.waitForTimeout(5000)
    await tv.press('right', 'right')
    await page.waitForTimeout(500)
    const opened = await opening(page, '[aria-label^="The "]')
    lines.push(`shelves, from OK on Movies to the first posters: frame ${opened.frames}, ${Math.round(opened.ms)} ms`)
    await page.waitForTimeout(1500)

    await tv.press('down')
    await page.waitForTimeout(1500)
    const along: Step[] = []
    for (const key of ['right', 'right', 'right', 'right', 'right', 'left', 'left', 'left', 'left']) {
      along.push(await stepOf(page, key))
    }
    lines.push(`shelves, a step along one: ${summary(along)}`)
    const held = await hold(page, 'right', 900)
    const late = held.frames.filter(ms => ms > 25).length
    lines.push(
      `shelves, Right held 0.9 s: ${held.steps} posters, median frame ${median(held.frames)} ms, longest ${Math.round(Math.max(...held.frames))} ms, ${late} of ${held.frames.length} frames late`,
    )
    // The rows glide for longer than a step takes to draw.
    await page.emulateMedia({ reducedMotion: 'reduce' })
    const down: Step[] = []
    for (let count = 0; count < 8; count++) {
      down.push(await stepOf(page, 'down'))
      await page.waitForTimeout(200)
    }
    lines.push(`shelves, Down to the next: ${summary(down)}`)
    const film = await opening(page, '[aria-label="Play"]')
    lines.push(`shelves, from OK to a film’s page: frame ${film.frames}, ${Math.round(film.ms)} ms`)
  } finally {
    await tv.stop()
  }
  return lines
}
