import { expect, test } from 'vitest'
import { type FocusView, neighboursOf } from './focusOrder'

const names = ['server', 'username', 'password', 'connect']

/**
 * A bare object will do, since neighboursOf only hands views on and never reads them. The name
 * lets toEqual tell one from another.
 */
const view = (name: string) => ({ name }) as unknown as FocusView
const views = new Map(names.map(name => [name, view(name)]))

function mountedWithout(...hidden: string[]) {
  return new Map([...views].filter(([name]) => !hidden.includes(name)))
}

test.each([
  { of: 'username', hidden: [], up: 'server', down: 'password', why: 'its neighbours' },
  { of: 'server', hidden: [], up: undefined, down: 'username', why: 'the first keeps the platform search for Up' },
  { of: 'connect', hidden: [], up: 'password', down: undefined, why: 'the last keeps it for Down' },
  { of: 'server', hidden: ['username'], up: undefined, down: 'password', why: 'a hidden field joins its neighbours' },
  { of: 'username', hidden: ['username'], up: undefined, down: undefined, why: 'a control that is not mounted' },
  { of: 'other', hidden: [], up: undefined, down: undefined, why: 'a name outside the list' },
])('$of without $hidden: $why', ({ of, hidden, up, down }) => {
  const found = neighboursOf(of, names, mountedWithout(...hidden))
  // A side without a neighbour adds no key here, so both ends expect a single entry.
  expect(found).toEqual({
    ...(up && { nextFocusUp: views.get(up) }),
    ...(down && { nextFocusDown: views.get(down) }),
  })
})
