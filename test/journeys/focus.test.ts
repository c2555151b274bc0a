// The remote's rules, walked through the focus test page. Screens rely on every one of them, and the real TV keeps them
// all: a rule that breaks here shows up there as a lost focus.

import { afterAll, beforeAll, expect, test } from 'vitest'
import { startTelevision, type Television } from '../driver/television'

let tv: Television

beforeAll(async () => {
  tv = await startTelevision({ path: '/focus-test' })
})

afterAll(async () => {
  expect(tv.errors).toEqual([])
  await tv.stop()
})

async function open(scene: string) {
  await tv.page.goto('about:blank')
  await tv.open(`/focus-test#${scene}`)
  await tv.page.waitForFunction(() => globalThis.kavriRemote?.focused())
}

const focused = async () => (await tv.focused())?.testID

const log = () => tv.page.evaluate(() => [...(globalThis.focusTestLog?.lines() ?? [])])

/** Presses the keys and answers what the page was told meanwhile. */
async function told(...keys: string[]) {
  await tv.page.evaluate(() => globalThis.focusTestLog?.clear())
  await tv.press(...keys)
  // What an event leads to may come a few frames after the screen has come to rest.
  await tv.page.waitForTimeout(100)
  return log()
}

/** Presses the keys and answers where the focus was after each. */
async function walk(...keys: string[]) {
  const places: (string | undefined)[] = []
  for (const key of keys) {
    await tv.press(key)
    places.push(await focused())
  }
  return places
}

/** Like a screen that asks for the focus itself. */
async function focusOn(testID: string) {
  await tv.page.evaluate(id => {
    const view = document.querySelector(`[data-testid="${id}"]`) as { requestTVFocus?: () => void } | null
    view?.requestTVFocus?.()
  }, testID)
  await expect.poll(focused).toBe(testID)
}

/** Waits until the scrollers have brought the focused control between these edges. */
async function expectBetween(edge: 'x' | 'y', first: number, last: number) {
  const size = edge === 'x' ? 'width' : 'height'
  const isBetween = async () => {
    const frame = (await tv.focused())?.frame
    return frame !== undefined && frame[edge] >= first && frame[edge] + frame[size] <= last
  }
  await expect.poll(isBetween).toBe(true)
}

test('arrows go to what is in line, past all that cannot take the focus, and never wrap', async () => {
  await open('Moves')
  // Past the untouchable, the hidden and the kept out; the transparent one counts; a nearer one out of line does not.
  expect(await walk('left', 'right', 'right', 'right')).toEqual(['start', 'clear', 'in line', 'in line'])
  // An explicit neighbour beats the control below.
  expect(await walk('down')).toEqual(['corner'])
  await focusOn('start')
  // By its layout box, not by where its animation draws it.
  expect(await walk('down', 'down', 'up')).toEqual(['sliding', 'below', 'sliding'])
})

test('a guide takes the focus from outside as one place and leads it on', async () => {
  await open('Guides')
  // The outermost one decides, though other controls and a guide inside lie nearer.
  expect(await walk('right')).toEqual(['chosen'])
  // Inside, its children are ordinary places. The inner guide starts at its first child, then remembers.
  expect(await walk('left', 'up', 'right', 'down', 'up')).toEqual(['near', 'inner 1', 'inner 2', 'near', 'inner 2'])
  // From guide to guide: first child at the first visit, the last one later.
  await focusOn('chosen')
  expect(await walk('right', 'down', 'left', 'right')).toEqual(['first', 'second', 'chosen', 'second'])
  // One without children leads on too.
  await focusOn('left')
  expect(await walk('down')).toEqual(['far'])
  // A destination that is not in the tree: the move fails.
  expect(await walk('right')).toEqual(['far'])
  // Without a destination a guide is a plain box.
  await focusOn('plain 2')
  expect(await walk('left')).toEqual(['plain 1'])
})

test('traps hold the focus, and let it out the other ways', async () => {
  await open('Lists')
  await focusOn('trapped 1')
  expect(await walk('down', 'down', 'right', 'left')).toEqual(['trapped 2', 'trapped 2', 'trapped 2', 'row 3'])
})

test('a held arrow runs down a long list and cannot fall out of it', async () => {
  await open('Lists')
  const row = async () => Number((await focused())?.replace('row ', ''))
  await tv.page.keyboard.down('ArrowDown')
  await expect.poll(row).toBeGreaterThan(20)
  await tv.page.keyboard.up('ArrowDown')
  // The list keeps the focused row in sight.
  await expectBetween('y', 26, 428)
  await focusOn(`row ${await row()}`)
})

test('a scroller inside a scroller shows the focused card whole', async () => {
  await open('Lists')
  await focusOn('a1')
  // Down leads by where the row will have come to rest, however fast the presses follow.
  expect(await walk('right', 'right', 'right', 'down', 'down', 'down')).toEqual(['a2', 'a3', 'a4', 'b2', 'c2', 'd2'])
  await expectBetween('x', 546, 948)
  await expectBetween('y', 26, 361)
})

test('a focus that is asked for comes later: blur, focus, then timers', async () => {
  await open('Vanishing')
  await focusOn('ask')
  expect(await told('ok')).toEqual([
    'select/0',
    'select/1',
    'press ask',
    'asked',
    'blur ask',
    'focus asked for',
    'timer',
  ])
})

test('a preferred focus is taken on mount and when it turns true', async () => {
  await open('Vanishing')
  await focusOn('open')
  expect(await told('ok')).toContain('focus late')
  await focusOn('prefer')
  await tv.press('ok')
  await expect.poll(focused).toBe('preferred')
})

test.each([
  { gone: 'loose', to: 'first', why: 'outside every guide: the first of the screen' },
  { gone: 'guided 2', to: 'guided 1', why: 'inside a guide: its first' },
  { gone: 'guided 3', to: 'guided 1', why: 'still there, but not focusable any more' },
  { gone: 'wrapped', to: 'first', why: 'hidden with the box around it' },
])('when $gone goes away the focus finds a place that hears of it: $why', async ({ gone, to }) => {
  await open('Vanishing')
  await focusOn(gone)
  expect(await told('ok')).toContain(`focus ${to}`)
  await expect.poll(focused).toBe(to)
})

test('keys tell the app first and move the focus then; a hold is one long event', async () => {
  await open('Vanishing')
  await focusOn('ask')
  expect(await told('down')).toEqual(['down/0', 'blur ask', 'focus open', 'timer', 'down/1'])
  expect(await told('back')).toEqual(['back'])
  await focusOn('hold')
  await tv.page.evaluate(() => globalThis.focusTestLog?.clear())
  await tv.hold('ok', 700)
  expect(await log()).toEqual(['select/0', 'longSelect/0', 'held hold', 'longSelect/1'])
})

test('the real keyboard is the remote', async () => {
  await open('Vanishing')
  await tv.page.evaluate(() => globalThis.focusTestLog?.clear())
  for (const key of ['ArrowUp', 'Enter', 'Escape', 'PageUp', 'Space', 'm']) await tv.page.keyboard.press(key)
  expect(await log()).toEqual([
    'up/0',
    'blur loose',
    'focus first',
    'up/1',
    'select/0',
    'select/1',
    'press first',
    'back',
    'channelUp/0',
    'channelUp/1',
    'playPause/0',
    'playPause/1',
    'menu/0',
    'menu/1',
  ])
})

test('text is typed with the keyboard while the remote keeps still', async () => {
  await open('Typing')
  const field = await tv.label()
  expect(await told('ok')).toContain('keyboard shown')
  await tv.page.keyboard.type('Anna m')
  await tv.page.keyboard.press('ArrowDown')
  await tv.wait('Anna m')
  await tv.page.keyboard.press('Enter')
  const typed = async () => (await log()).slice((await log()).indexOf('keyboard shown') + 1)
  await expect.poll(typed).toEqual(['submitted', 'keyboard hidden', 'typing ended'])
  await expect.poll(tv.label).toBe(field)

  // Escape only hides the keyboard; it does not go back as well.
  await tv.press('ok')
  await tv.page.evaluate(() => globalThis.focusTestLog?.clear())
  await tv.page.keyboard.press('Escape')
  await expect.poll(log).toContain('keyboard hidden')
  expect(await log()).not.toContain('back')
  await expect.poll(tv.label).toBe(field)
  // The remote's own keys go to the system's keyboard as long as it is open.
  await tv.press('ok')
  expect(await told('down', 'back')).toEqual(['keyboard hidden', 'typing ended'])
  await expect.poll(tv.label).toBe(field)
  expect(await walk('down')).toEqual(['below'])

  // A screen that goes away under the keyboard takes it along.
  await open('Typing')
  await tv.press('ok')
  await tv.page.keyboard.type('leave')
  await expect.poll(log).toContain('keyboard hidden')
  expect(await told('ok')).toContain('select/1')
})

test('Home puts the app in the background, where it hears no keys', async () => {
  await open('Vanishing')
  await tv.home()
  expect(await told('up')).toEqual([])
  await tv.wake()
  expect(await told('up')).toContain('focus first')
})

test.each([
  { change: 'shorter', line: 1 },
  { change: 'gone', line: 0 },
  { change: 'apart', line: 5 },
  { change: 'swapped', line: 0 },
  { change: 'at the end', line: 9 },
])('a view hears that it was moved by its neighbour: $change', async ({ change, line }) => {
  await open('Layouts')
  await focusOn(change)
  expect(await told('ok')).toContain(`at line ${line}`)
})

test('rows glide to their new place without a frame out of line', async () => {
  await open('Sliding')
  const tops = await tv.page.evaluate(async () => {
    // Time goes by in frames here: a slow machine would draw the glide in two or three.
    const startMs = Date.now()
    let frame = 0
    Date.now = () => startMs + frame * 16
    const top = () => document.querySelector('[data-testid="row 4"]')?.getBoundingClientRect().top ?? Number.NaN
    await globalThis.kavriRemote?.press('down')
    for (; frame < 40; frame++) await new Promise(requestAnimationFrame)
    const seen = [top()]
    globalThis.kavriRemote?.press('down')
    for (; frame < 80; frame++) {
      await new Promise(requestAnimationFrame)
      // After this frame's animation steps, as it is painted.
      await new Promise<void>(done => {
        const painted = new MessageChannel()
        painted.port1.onmessage = () => done()
        painted.port2.postMessage(0)
      })
      seen.push(top())
    }
    return seen
  })
  const [first = 0, last = 0] = [tops[0], tops.at(-1)]
  expect(first - last).toBeGreaterThan(150)
  // It only ever rises; a late scroll event would throw it down by a row for a frame, or up at once.
  expect(tops).toEqual([...tops].sort((a, b) => b - a))
  expect(tops.filter(top => top < first - 5 && top > last + 5).length).toBeGreaterThan(3)
  expect(await walk('up', 'right', 'down', 'left')).toEqual(['row 2', 'row 2 b', 'row 3 b', 'row 3'])
})

test('Back that nobody answers leaves the app, and OK starts it again', async () => {
  await tv.open('/gallery')
  await tv.wait('Buttons')
  await tv.press('back')
  await tv.page.getByText('Kavri is closed. Press OK to start it again.').waitFor()
  await tv.page.keyboard.press('Enter')
  await tv.page.getByText('Buttons').waitFor()
})
