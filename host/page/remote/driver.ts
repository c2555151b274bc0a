// What a test or the remote driver does to this page from outside, as `kavriRemote`.

import { tvFocus } from '../focus/engine'
import { appState } from './appState'
import { remoteKeys } from './remote'
import { typing } from './typing'

export type Focused = {
  label: string
  testID?: string
  role?: string
  /** False for a control that waits unseen for the next key, as the player's do. */
  isShown: boolean
  /** In pixels of the window. */
  frame: { x: number; y: number; width: number; height: number }
}

export type RemoteHook = {
  press(key: string, options?: { holdMs?: number }): Promise<void>
  /** Until the screen has answered the last key, however long the machine takes for it. */
  settled(): Promise<void>
  home(): void
  wake(): void
  focused(): Focused | null
  texts(): string[]
}

declare global {
  var kavriRemote: RemoteHook | undefined
}

const NAMES: { [name: string]: string } = { ok: 'select', enter: 'select', escape: 'back', exit: 'back' }

const PRESS_MS = 40

const STILL_FRAMES = 2
/** Some screens never keep still: a clock runs, or a list is filling. */
const MOST_FRAMES = 20

export function connectDriver(stage: HTMLElement): void {
  globalThis.kavriRemote = {
    async press(name, { holdMs = PRESS_MS } = {}) {
      if (appState.current() !== 'active') return
      const key = NAMES[name] ?? name
      if (typing.isOpen()) {
        // The system's keyboard takes the remote's keys for itself. Back closes it.
        if (key === 'back') typing.hide()
      } else {
        remoteKeys.down(key)
        await pause(holdMs)
        remoteKeys.up(key)
      }
      // Focus that was asked for comes a turn later, and the picture with the next frame.
      await pause(0)
      await nextFrame()
    },
    settled: () => settled(stage),
    home: appState.goHome,
    wake: appState.wake,
    focused() {
      const element = tvFocus.focused()?.element
      if (!element) return null
      const { x, y, width, height } = element.getBoundingClientRect()
      return {
        label: element.getAttribute('aria-label') ?? textsIn(element).join(' '),
        testID: element.dataset.testid,
        role: element.getAttribute('role') ?? undefined,
        isShown: isShown(element) && isOnStage(element),
        frame: { x, y, width, height },
      }
    },
    texts: () => textsIn(stage).filter(Boolean),
  }
}

const pause = (ms: number) => new Promise<void>(resolve => setTimeout(resolve, ms))
const nextFrame = () => new Promise<void>(resolve => requestAnimationFrame(() => resolve()))

/** Waits for the first frames in which neither the focus nor what stands on the screen has changed. */
async function settled(stage: HTMLElement): Promise<void> {
  let changed = false
  const changes = new MutationObserver(() => {
    changed = true
  })
  changes.observe(stage, { subtree: true, childList: true, characterData: true })
  let still = 0
  for (let frame = 0; frame < MOST_FRAMES && still < STILL_FRAMES; frame++) {
    const before = tvFocus.focused()
    await nextFrame()
    still = changed || tvFocus.focused() !== before ? 0 : still + 1
    changed = false
  }
  changes.disconnect()
}

/** The texts that a viewer sees: on the stage, not transparent, not covered by an edge. */
function textsIn(root: HTMLElement): string[] {
  const texts: string[] = []
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_TEXT, node => {
    if (node instanceof HTMLElement && !isShown(node)) return NodeFilter.FILTER_REJECT
    return NodeFilter.FILTER_ACCEPT
  })
  const blocks = new Map<Element, string>()
  for (let node = walker.nextNode(); node; node = walker.nextNode()) {
    if (!(node instanceof Text) || !node.data.trim()) continue
    const block = blockOf(node)
    if (block && isOnStage(block)) blocks.set(block, (blocks.get(block) ?? '') + node.data)
  }
  for (const text of blocks.values()) texts.push(text.replace(/\s+/g, ' ').trim())
  return texts
}

/** A text may be made of several spans; they are one line to read. */
function blockOf(text: Text): Element | null {
  let block = text.parentElement
  while (block?.parentElement && getComputedStyle(block).display.startsWith('inline')) block = block.parentElement
  return block
}

function isShown(element: HTMLElement): boolean {
  return element.checkVisibility({ opacityProperty: true, visibilityProperty: true })
}

function isOnStage(element: Element): boolean {
  const { left, top, right, bottom, width, height } = element.getBoundingClientRect()
  if (width < 1 || height < 1) return false
  let box = { left, top, right, bottom }
  for (let above = element.parentElement; above && above !== document.body; above = above.parentElement) {
    if (getComputedStyle(above).overflowX === 'visible') continue
    const clip = above.getBoundingClientRect()
    box = {
      left: Math.max(box.left, clip.left),
      top: Math.max(box.top, clip.top),
      right: Math.min(box.right, clip.right),
      bottom: Math.min(box.bottom, clip.bottom),
    }
    if (box.right - box.left < 1 || box.bottom - box.top < 1) return false
  }
  return true
}
