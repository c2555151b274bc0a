/*
 * Plays actions through the setup code reducer and looks at the code, the lock and the message
 * that result. Time comes only from the `now` in the actions, so a wait is tested without a timer.
 */
import { describe, expect, test } from 'vitest'
import { initialSetupCode, type SetupCodeAction, setupCodeMessage, setupCodeReducer } from './setupCode'

const having = (...actions: SetupCodeAction[]) => actions.reduce(setupCodeReducer, initialSetupCode)
const typed = (value: string): SetupCodeAction => ({ type: 'input', value })
const full = typed('ABCDEFGH')
const submit: SetupCodeAction = { type: 'submit' }

// Small letters are raised before filtering, so 'ß' becomes 'SS' and stays. The 1, the O and the
// dash are dropped, and a ninth letter is cut off.
test.each([
  ['abc1o-xyz22', 'ABCXYZ22'],
  ['ABCDEFGHJ', 'ABCDEFGH'],
  ['  ß§ ', 'SS'],
  ['', ''],
])('typing "%s" leaves "%s"', (text, code) => {
  expect(having(typed(text)).code).toBe(code)
})

test('a code is sent once, and only when it is whole', () => {
  expect(having(typed('ABCDEFG'), submit).pending).toBe(false)
  const sent = having(full, submit)
  expect(sent.pending).toBe(true)
  // It also stays so after a success: the screen is about to change.
  expect(setupCodeReducer(sent, typed(''))).toBe(sent)
  // `toBe` asks for the very same object: a locked reducer returns its state untouched, not an
  // equal copy.
  expect(setupCodeReducer(sent, submit)).toBe(sent)
})

describe('a refusal', () => {
  test.each([
    ['unknown-code', "That code isn't right. Check it and try again."],
    ['used', 'That code was already used.'],
    ['unknown-device', 'This TV needs a new pairing code. Go back and try again.'],
    ['rejected', "Can't reach the service. Check this TV's network and try again."],
    [undefined, "Can't reach the service. Check this TV's network and try again."],
  ] as const)('%s says: %s', (kind, line) => {
    const refused = having(full, submit, { type: 'failure', kind, now: 5 })
    expect(setupCodeMessage(refused)).toBe(line)
    // Typing clears the line, since the refusal was about the code as it stood.
    expect(setupCodeMessage(setupCodeReducer(refused, typed('A')))).toBeNull()
  })

  // 500 ms is raised to the least wait of 1000, giving `retryAt` 70 + 1000 = 1070 and 0:01 on the
  // screen. With no time named, the default of a minute applies.
  test.each([
    { retryAfterMs: 500, line: 'Too many tries. Try again in 0:01.' },
    { retryAfterMs: undefined, line: 'Too many tries. Try again in 1:00.' },
    { retryAfterMs: 90_000, line: 'Too many tries. Try again in 1:30.' },
  ])('a wait of $retryAfterMs ms locks the keys and counts down', ({ retryAfterMs, line }) => {
    const waiting = having(full, submit, { type: 'failure', kind: 'slow-down', retryAfterMs, now: 70 })
    expect(setupCodeMessage(waiting)).toBe(line)
    expect(setupCodeReducer(waiting, typed('A'))).toBe(waiting)
    expect(setupCodeReducer(waiting, submit)).toBe(waiting)
    // A tick at exactly `retryAt` ends the wait, because the lock needs `retryAt` to be greater
    // than `now`.
    const over = setupCodeReducer(waiting, { type: 'tick', now: waiting.retryAt })
    expect(setupCodeMessage(over)).toBeNull()
    // The code outlives the wait, so it can be sent again without being retyped.
    expect(setupCodeReducer(over, submit).pending).toBe(true)
  })
})
