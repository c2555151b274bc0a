/*
 * Checks that answers known in advance can be read, chained and joined without waiting, while
 * ordinary promises stay pending to `answerNow` and are awaited.
 */
import { expect, test } from 'vitest'
import { allAnswers, answered, answerNow, thenAnswer } from './answer'

test('a known null is told from a pending answer, and a settled promise still counts as pending', async () => {
  expect(answerNow(answered(null))).toEqual({ value: null })
  const settled = Promise.resolve(1)
  await settled
  // Settling adds no `status` to a plain promise, and `answerNow` looks at nothing else.
  expect(answerNow(settled)).toBeNull()
})

test('a chain stays known for as long as every link is', async () => {
  const pending = Promise.resolve('later')
  expect(answerNow(thenAnswer(answered(2), n => n + 1))).toEqual({ value: 3 })
  expect(answerNow(thenAnswer(answered(2), n => answered(n * 2)))).toEqual({ value: 4 })
  // The very promise returned by the callback is handed on, not a wrapper around it.
  expect(thenAnswer(answered(2), () => pending)).toBe(pending)
  expect(await thenAnswer(pending, text => answered(`${text} on`))).toBe('later on')
})

test('a join keeps its order, and is known only when all of it is', async () => {
  expect(answerNow(allAnswers([]))).toEqual({ value: [] })
  expect(answerNow(allAnswers([answered(1), answered('b')]))).toEqual({ value: [1, 'b'] })
  // This resolves to 1 after 5 ms, later than its neighbour, yet still comes first in the join.
  const slow = new Promise<number>(resolve => setTimeout(resolve, 5, 1))
  const join = allAnswers([slow, answered(2)])
  expect(answerNow(join)).toBeNull()
  expect(await join).toEqual([1, 2])
  await expect(allAnswers([answered(1), Promise.reject(new Error('gone'))])).rejects.toThrow('gone')
})
