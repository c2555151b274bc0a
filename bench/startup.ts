// A television with 50,000 stored titles is switched on: how long until its start-up screen may leave, and how often the
// root's components are drawn until then.

import { startTelevision } from '../test/driver/television'
import { startXtream, XTREAM_LOGIN } from '../test/servers/xtream'

const RUNS = 5
const SIZE = { channels: 5_000, films: 40_000, series: 5_000, days: 1 }

type Start = { readyMs: number; drawn: Record<string, number> }

declare global {
  var start: Start | undefined
}

// React tells its developer tools of every commit. The page's components have lost their names, so they are told apart by
// what they are given.
const COUNT = `
  const drawn = { App: 0, Steps: 0, Screens: 0, Startup: 0, StartupScreen: 0 }
  const seen = {}
  let start
  const nameOf = ({ memoizedProps: props, return: parent }) => {
    if (!props || typeof props !== 'object') return undefined
    if ('screen' in props && 'root' in props) return 'Screens'
    if ('ready' in props && 'progress' in props) return 'StartupScreen'
    if ('root' in props && Object.keys(props).length === 1) return parent && nameOf(parent) === 'Screens' ? 'Startup' : 'Steps'
  }
  const visit = fiber => {
    for (; fiber; fiber = fiber.sibling) {
      const name = typeof fiber.type === 'function' ? nameOf(fiber) : undefined
      if (name) note(name, fiber)
      if (name === 'Screens') {
        let app = fiber.return
        // The toolkit's View stands between the two.
        while (app && (typeof app.type !== 'function' || app.memoizedProps.children)) app = app.return
        if (app) note('App', app)
      }
      if (name === 'StartupScreen') {
        if (fiber.memoizedProps.ready && !start) globalThis.start = start = { readyMs: performance.now(), drawn: { ...drawn } }
      } else visit(fiber.child)
    }
  }
  const note = (name, fiber) => {
    // A fiber that was drawn again is another object than at the commit before.
    if (seen[name] !== fiber && fiber.flags & 1) drawn[name] += 1
    seen[name] = fiber
  }
  globalThis.__REACT_DEVTOOLS_GLOBAL_HOOK__ = {
    supportsFiber: true,
    inject: () => 1,
    onCommitFiberRoot: (_, root) => start || visit(root.current),
    onCommitFiberUnmount() {},
    onPostCommitFiberRoot() {},
  }`

export async function run(): Promise<string[]> {
  const provider = await startXtream({ size: SIZE })
  const tv = await startTelevision({ patienceMs: 180_000 })
  try {
    await tv.pair({ plays: 'xtream', server: provider.address, ...XTREAM_LOGIN })
    await tv.wait('What would you like to watch?')
    await tv.press('ok')
    await tv.wait('Start watching')
    // Until half past one in the morning (UTC), what runs past the next midnight counts as a second day.
    await tv.wait(/^[\d,]+ channels · \d days?$/)
    await tv.press('ok')
    await tv.wait('Live TV')
    await tv.page.addInitScript(COUNT)
    const starts: Start[] = []
    for (let run = 0; run < RUNS; run++) {
      await tv.restart()
      await tv.wait('Live TV')
      const start = await tv.page.evaluate(() => globalThis.start)
      if (start) starts.push(start)
    }
    starts.sort((a, b) => a.readyMs - b.readyMs)
    const { readyMs = Number.NaN, drawn = {} } = starts[Math.floor(RUNS / 2)] ?? {}
    const counts = Object.entries(drawn).map(([name, count]) => `${name} ${count}`)
    return [
      `Ready after ${Math.round(readyMs)} ms (${RUNS} starts, ${Math.round(starts[0]?.readyMs ?? 0)} to ${Math.round(starts.at(-1)?.readyMs ?? 0)} ms)`,
      `Drawn until then: ${counts.join(', ')}`,
    ]
  } finally {
    await tv.stop()
    await provider.close()
  }
}
