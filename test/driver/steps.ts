// The steps of `npm run remote`: each takes its words from the command line and does one thing to the television.

import { SERVERS } from '../servers/start'
import { XTREAM_LOGIN } from '../servers/xtream'
import { focusLine, type Plays, type Television } from './television'

/**
 * What the planner and the help need to know of a step. `usage` is both the left column of the
 * help and the answer to a line with too few words. `run` gets just the words that `takes`
 * claimed, without the step's own name.
 */
export type Step = {
  usage: string
  help: string
  /** How many words it takes; "keys" takes as many as are names of keys. */
  takes: 0 | 1 | 2 | 'keys' | 'optional'
  run(television: Television, words: string[]): Promise<unknown>
}

/**
 * The ten digits must stay last: the help of press cuts them off and writes 0-9 instead. No key
 * may share its name with a step, since such a name ends a list of keys.
 */
const KEYS =
  'up down left right ok select back menu channelUp channelDown pageUp pageDown play pause playPause rewind fastForward stop 0 1 2 3 4 5 6 7 8 9'.split(
    ' ',
  )

/**
 * The property name is the word typed on the command line. A new entry shows up in the help by
 * itself, and its name then also ends the keys of press and the optional word of pair.
 */
export const STEPS: Record<string, Step> = {
  wait: {
    usage: 'wait "TEXT"',
    help: 'until the text shows',
    takes: 1,
    run: (tv, [text = '']) => tv.wait(text),
  },
  gone: {
    usage: 'gone "TEXT"',
    help: 'until it no longer shows',
    takes: 1,
    run: (tv, [text = '']) => tv.gone(text),
  },
  press: {
    usage: 'press down*3 ok',
    help: `keys: ${KEYS.slice(0, -10).join(' ')} 0-9`,
    takes: 'keys',
    // "down*3 ok" becomes down, down, down, ok in a single call.
    run: (tv, words) => tv.press(...words.flatMap(keysOf)),
  },
  hold: {
    usage: 'hold right 800',
    help: 'a key, for so many milliseconds',
    takes: 2,
    async run(tv, [key = '', ms = '']) {
      // Checked as the step runs, since planning only counts the words of hold.
      if (!KEYS.includes(key)) throw new Error(`The remote has no key "${key}".`)
      await tv.hold(key, numberOf(ms))
    },
  },
  type: {
    usage: 'type "TEXT"',
    help: 'into the focused field; {xtream} or {m3u} is that server’s address, {setup} the setup code',
    takes: 1,
    run: (tv, [text = '']) => tv.type(withAddresses(tv, text)),
  },
  focused: {
    usage: 'focused',
    help: 'prints what has the focus',
    takes: 0,
    run: async tv => console.log(focusLine(await tv.focused())),
  },
  texts: {
    usage: 'texts',
    help: 'prints every text that shows',
    takes: 0,
    run: async tv => console.log((await tv.texts()).join('\n')),
  },
  shot: {
    usage: 'shot file.png',
    help: 'saves a picture of the screen',
    takes: 1,
    run: (tv, [file = '']) => tv.shot(file),
  },
  demo: {
    usage: 'demo',
    help: 'from a new television to the open demo source',
    takes: 0,
    run: tv => tv.demo(),
  },
  pair: {
    usage: 'pair [xtream|m3u]',
    help: 'types the code at the site; plays the demo source, or that stand-in server',
    takes: 'optional',
    // Without a word, undefined lets the television fall back to its demo source.
    run: (tv, [server]) => tv.pair(server ? playsOf(tv, server) : undefined),
  },
  tab: {
    usage: 'tab "Live TV"',
    help: 'opens a destination by its name',
    takes: 1,
    run: (tv, [name = '']) => tv.openTab(name),
  },
  home: { usage: 'home', help: 'the Home key: the app goes to the background', takes: 0, run: tv => tv.home() },
  wake: { usage: 'wake', help: 'and comes back', takes: 0, run: tv => tv.wake() },
  restart: { usage: 'restart', help: 'pulls the cord and starts again', takes: 0, run: tv => tv.restart() },
  unplug: {
    usage: 'unplug site',
    help: 'switches the site’s server or a stand-in server off',
    takes: 1,
    run: (tv, [name = '']) => serverOf(tv, name).unplug(),
  },
  plug: {
    usage: 'plug site',
    help: 'and on again',
    takes: 1,
    run: (tv, [name = '']) => serverOf(tv, name).plug(),
  },
  gallery: { usage: 'gallery', help: 'opens the gallery of controls', takes: 0, run: tv => tv.open('/gallery') },
  page: { usage: 'page /focus-test', help: 'opens another page', takes: 1, run: (tv, [path = '/']) => tv.open(path) },
  size: {
    usage: 'size 1280x720',
    help: 'starts again on a screen of that size',
    takes: 1,
    run(tv, [size = '']) {
      // "1280x720" gives 1280 and 720. With no "x" the height is empty, which numberOf refuses.
      const [width = '', height = ''] = size.split('x')
      return tv.resize(numberOf(width), numberOf(height))
    },
  },
  sleep: {
    usage: 'sleep 500',
    help: 'milliseconds',
    takes: 1,
    run: (tv, [ms = '']) => tv.page.waitForTimeout(numberOf(ms)),
  },
}

/**
 * A step with its words already bound; `line` is how a failure names it.
 */
export type PlannedStep = { line: string; run(television: Television): Promise<unknown> }

/** Reads the whole command line before anything starts: a slip of the pen should cost no time. */
export function planSteps(words: readonly string[]): PlannedStep[] {
  const plan: PlannedStep[] = []
  let at = 0
  while (at < words.length) {
    const name = words[at] ?? ''
    // Own properties only: "toString" would otherwise find the method that plain objects inherit.
    const step = Object.hasOwn(STEPS, name) ? STEPS[name] : undefined
    if (!step) throw new Error(`There is no step "${name}".`)
    const count = wordsTaken(step, words.slice(at + 1))
    const taken = words.slice(at + 1, at + 1 + count)
    // At the end of the line the slice can be shorter than the count, as for a lone "wait".
    if (taken.length < count || (step.takes === 'keys' && count === 0)) throw new Error(`Write it as: ${step.usage}`)
    plan.push({ line: [name, ...taken].join(' '), run: television => step.run(television, taken) })
    // Past the name and its words: in "wait A press ok" this goes from 0 to 2 to 4.
    at += 1 + count
  }
  return plan
}

/**
 * How many of the following words belong to the step. A fixed number is returned even if fewer are
 * left, which the caller checks. An optional word counts unless it is a step's name, and keys run
 * up to the next such name or the end.
 */
function wordsTaken(step: Step, next: readonly string[]): number {
  if (typeof step.takes === 'number') return step.takes
  if (step.takes === 'optional') return next[0] && !Object.hasOwn(STEPS, next[0]) ? 1 : 0
  const end = next.findIndex(word => Object.hasOwn(STEPS, word))
  const keys = end < 0 ? next : next.slice(0, end)
  // Called only for its error, so that a misspelt key or count is refused while planning.
  keys.forEach(keysOf)
  return keys.length
}

/** "down*3" is three presses. */
function keysOf(word: string): string[] {
  // A key without a star counts once, and "down*0" gives no press at all.
  const [key = '', times = '1'] = word.split('*')
  if (!KEYS.includes(key)) throw new Error(`The remote has no key "${key}". Its keys: ${KEYS.join(' ')}`)
  return Array(numberOf(times)).fill(key)
}

function numberOf(text: string): number {
  const number = Number(text)
  // The empty text needs its own check, because Number('') is 0.
  if (!text || !Number.isFinite(number) || number < 0) throw new Error(`"${text}" is no number.`)
  return number
}

/**
 * Finds a server by its full name or by the part before the slash: "xtream" finds "xtream/huge".
 * If several match, the one listed first wins. "site" is kept for the control plane.
 */
function serverOf(television: Television, name: string) {
  if (name === 'site') return television.controlPlane
  const found = Object.entries(television.servers).find(([full]) => full === name || full.split('/')[0] === name)
  if (found) return found[1]
  throw new Error(`"${name}" was not started. Name it first: --with ${name} (${Object.keys(SERVERS).join(', ')})`)
}

function playsOf(television: Television, name: string): Plays {
  const { address } = serverOf(television, name)
  return name.startsWith('m3u')
    ? { plays: 'm3u', playlist: address }
    : { plays: 'xtream', server: address, ...XTREAM_LOGIN }
}

function withAddresses(television: Television, text: string): string {
  // Replaces names in braces made of letters, digits, "_", "/" or "-", and leaves other text
  // alone. A name that was not started throws in serverOf, before anything is typed.
  return text.replace(/\{([\w/-]+)\}/g, (_, name: string) =>
    name === 'setup' ? television.controlPlane.server.setupCode : serverOf(television, name).address,
  )
}
