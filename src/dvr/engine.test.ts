/*
 * Drives the engine's event path by hand: the payload source passed in collects the listeners, and
 * the loop feeds each of them unfinished JSON, then a valid event. The throwing subscriber comes
 * first, so an error that escaped it would end the loop.
 */
import { expect, test } from 'vitest'
import { createDvrEngine } from './engine'

test('neither a broken event nor a listener that fails keeps the next one from hearing of a recording', () => {
  const listeners: ((payload: unknown) => void)[] = []
  const engine = createDvrEngine({ startRecording: async () => '{}' }, listener => {
    listeners.push(listener)
    return () => {}
  })
  const heard: string[] = []
  engine.subscribe(() => {
    throw new Error('A screen could not be drawn.')
  })
  engine.subscribe(({ kind }) => heard.push(kind))
  for (const payload of ['{', '{"kind":"reconnected"}']) {
    for (const listener of listeners) listener(payload)
  }
  expect(heard).toEqual(['reconnected'])
})
