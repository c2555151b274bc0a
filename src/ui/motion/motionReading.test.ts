/*
 * Drives `createMotionReading` through a hand-run system, so that each test decides the order of
 * answers, notices and releases.
 */
import { expect, test } from 'vitest'
import { createMotionReading } from './motionReading'

/** A system whose answers and notices the test gives by hand. */
function slowSystem() {
  // One entry for each question asked, in order, so a test can answer an old question after a
  // newer one was put.
  const answers: ((reduced: boolean | Error) => void)[] = []
  const notices = new Set<(reduced: boolean) => void>()
  const reading = createMotionReading({
    ask: () =>
      new Promise((resolve, reject) => {
        answers.push(answer => (answer instanceof Error ? reject(answer) : resolve(answer)))
      }),
    onChange(tell) {
      notices.add(tell)
      return () => notices.delete(tell)
    },
  })
  return {
    reading,
    notices,
    async answer(question: number, reduced: boolean | Error) {
      answers[question]?.(reduced)
      // Lets the reading's own promise callback, queued just before, run first.
      await Promise.resolve().then(() => {})
    },
    notify: (reduced: boolean) => {
      for (const tell of notices) tell(reduced)
    },
  }
}

test('is unknown until the system answers, and tells every holder of each real change', async () => {
  const system = slowSystem()
  const heard: string[] = []
  const letGo = system.reading.hold(() => heard.push(`a ${system.reading.now()}`))
  system.reading.hold(() => heard.push(`b ${system.reading.now()}`))
  expect(system.reading.now()).toBe('unknown')
  await system.answer(0, false)
  // Repeats the known value, so no holder is told.
  system.notify(false)
  letGo()
  system.notify(true)
  expect(heard).toEqual(['a off', 'b off', 'b on'])
  // Both holders share one subscription, which stays while `b` still holds.
  expect(system.notices.size).toBe(1)
})

test('reads a failed question as off, but not over a newer notice', async () => {
  const failing = slowSystem()
  failing.reading.hold(() => {})
  await failing.answer(0, new Error('no such service'))
  expect(failing.reading.now()).toBe('off')

  const late = slowSystem()
  late.reading.hold(() => {})
  late.notify(true)
  // The notice has already replaced "unknown", so this late answer is dropped.
  await late.answer(0, false)
  expect(late.reading.now()).toBe('on')
})

test('forgets with its last holder, and takes no answer meant for an earlier one', async () => {
  const system = slowSystem()
  const letGo = system.reading.hold(() => {})
  letGo()
  // Letting go twice must do no harm: the second call finds its holder already removed.
  letGo()
  expect(system.notices.size).toBe(0)
  system.reading.hold(() => {})
  // Question 0 belongs to the ended hold; only question 1 may set the value now.
  await system.answer(0, true)
  expect(system.reading.now()).toBe('unknown')
  await system.answer(1, false)
  expect(system.reading.now()).toBe('off')
})
