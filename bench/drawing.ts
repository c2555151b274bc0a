// What a key press costs in the running television: frames, and the components that were drawn for it.

import type { Page } from 'playwright-core'

/** Notes every component that React draws, and when. React tells its developer tools, which this pretends to be. */
export function watchDrawing(): void {
  const RAN = 1
  type Fiber = {
    tag: number
    flags: number
    type: unknown
    alternate: Fiber | null
    child: Fiber | null
    sibling: Fiber | null
  }
  const state = { drawn: [] as string[], most: 0, lastAt: 0 }
  const nameOf = (type: unknown): string => {
    const { name, type: inner, render } = (type ?? {}) as { name?: string; type?: unknown; render?: unknown }
    return name || (inner || render ? nameOf(inner ?? render) : 'unnamed')
  }
  const walk = (fiber: Fiber | null) => {
    for (let at = fiber; at; at = at.sibling) {
      const before = at.alternate
      const isComponent = at.tag === 0 || at.tag === 1 || at.tag === 11 || at.tag === 14 || at.tag === 15
      if (isComponent && (at.flags & RAN) !== 0) state.drawn.push(nameOf(at.type))
      // Children that are the same objects as before were left alone.
      if (!before || before.child !== at.child) walk(at.child)
    }
  }
  Object.assign(globalThis, {
    drawing: state,
    __REACT_DEVTOOLS_GLOBAL_HOOK__: {
      supportsFiber: true,
      renderers: new Map(),
      inject: () => 1,
      onCommitFiberUnmount() {},
      onPostCommitFiberRoot() {},
      onCommitFiberRoot(_renderer: number, root: { current: Fiber }) {
        const before = state.drawn.length
        walk(root.current)
        state.most = Math.max(state.most, state.drawn.length - before)
        state.lastAt = performance.now()
      },
    },
  })
}

declare global {
  /** `most` is the largest number of components drawn at once. */
  var drawing: { drawn: string[]; most: number; lastAt: number } | undefined
}

/** Presses OK and answers the frame that first shows what `selector` finds. */
export function opening(page: Page, selector: string): Promise<{ ms: number; frames: number }> {
  return page.evaluate(async wanted => {
    const started = performance.now()
    void globalThis.kavriRemote?.press('ok', { holdMs: 0 })
    for (let frames = 1; ; frames++) {
      await new Promise(resolve => requestAnimationFrame(resolve))
      if (document.querySelector(wanted)) return { ms: performance.now() - started, frames }
    }
  }, selector)
}

export type Step = { ms: number; frames: number; drawn: string[] }

/** One press of an arrow: until the frame that shows the new focus as it stays, and what was drawn for it. */
export function stepOf(page: Page, key: string): Promise<Step> {
  return page.evaluate(async name => {
    const { drawing, kavriRemote } = globalThis
    const afterPaint = () =>
      new Promise<void>(resolve =>
        requestAnimationFrame(() => {
          const { port1, port2 } = new MessageChannel()
          port1.onmessage = () => resolve()
          port2.postMessage(0)
        }),
      )
    const look = () => {
      const { x = 0, y = 0, width = 0, height = 0 } = kavriRemote?.focused()?.frame ?? {}
      const at = document.elementFromPoint(x + width / 2, y + height / 2)
      return at?.closest('[aria-label]')?.innerHTML
    }
    await afterPaint()
    if (drawing) drawing.drawn = []
    const started = performance.now()
    void kavriRemote?.press(name, { holdMs: 0 })
    const looks: { ms: number; look?: string | undefined; drawn: number }[] = []
    for (let frame = 0; frame < 6; frame++) {
      await afterPaint()
      looks.push({ ms: performance.now() - started, look: look(), drawn: drawing?.drawn.length ?? 0 })
    }
    await new Promise(resolve => setTimeout(resolve, 300))
    const settled = look()
    const at = looks.findIndex(({ look }) => look === settled)
    const { ms, drawn } = looks[at] ?? { ms: Number.POSITIVE_INFINITY, drawn: 0 }
    return { ms, frames: at < 0 ? 99 : at + 1, drawn: (drawing?.drawn ?? []).slice(0, drawn) }
  }, key)
}

/** Holds the key and answers how long each frame took, and how many rows went by. */
export function hold(
  page: Page,
  key: string,
  holdMs: number,
): Promise<{ frames: number[]; drawn: string[]; steps: number }> {
  return page.evaluate(
    async ([name, ms]) => {
      const { drawing, kavriRemote } = globalThis
      const frames: number[] = []
      const passed = new Set<string>()
      let [isHeld, last] = [true, performance.now()]
      const watch = (now: number) => {
        frames.push(now - last)
        last = now
        passed.add(kavriRemote?.focused()?.label ?? '')
        if (isHeld) requestAnimationFrame(watch)
      }
      if (drawing) drawing.drawn = []
      requestAnimationFrame(watch)
      await kavriRemote?.press(name, { holdMs: ms })
      isHeld = false
      return { frames: frames.slice(1), drawn: [...(drawing?.drawn ?? [])], steps: passed.size - 1 }
    },
    [key, holdMs] as const,
  )
}

export function summary(steps: readonly Step[]): string {
  const late = steps.filter(({ frames }) => frames > 1).length
  const typical = [...steps].sort((a, b) => a.drawn.length - b.drawn.length)[Math.floor(steps.length / 2)]
  const names = new Map<string, number>()
  for (const name of typical?.drawn ?? []) names.set(name, (names.get(name) ?? 0) + 1)
  const drawn = [...names].map(([name, count]) => `${count} ${name}`).join(', ')
  return `${median(steps.map(({ ms }) => ms))} ms to the painted focus, ${late} of ${steps.length} later than one frame, ${typical?.drawn.length} components drawn (${drawn})`
}

export function median(values: readonly number[]): number {
  return Math.round([...values].sort((a, b) => a - b)[Math.floor(values.length / 2)] ?? Number.NaN)
}
