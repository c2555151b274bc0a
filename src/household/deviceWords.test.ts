import { expect, test } from 'vitest'
import { SourceError } from '../live/records'
import { deviceWords, otherSourceLine, seriesErrorLine, sourceErrorLine } from './deviceWords'

const words = { ...deviceWords, thisDevice: 'this computer' }

test.each([
  [new SourceError('network', 'x', 'tls'), /^This computer couldn’t .* this computer’s date/, /this computer’s conn/],
  [new SourceError('network', 'x'), /^Couldn’t reach this source\./, /this computer’s connection/],
  [new SourceError('auth', 'x'), /didn’t accept the login/, /didn’t accept the login/],
  [new SourceError('parse', 'x'), /nothing this computer can play/, /^Couldn’t load this series\. Select it/],
  [new SourceError('storage', 'x'), /^This computer’s storage is full/, /^Couldn’t load this series\. Select it/],
  [new Error('http://joe:pw@tv'), /^Couldn’t load this source\. Try again\.$/, /Select it to try again\.$/],
])('%s', (error, source, series) => {
  expect(sourceErrorLine(error, words)).toMatch(source)
  expect(seriesErrorLine(error, words)).toMatch(series)
})

test.each([
  ['xtream:http://joe:pw@tv.example:8080|joe', 'On tv.example:8080'],
  ['xtream:http://tv.example|joe@mail.example', 'On tv.example'],
  ['m3u:HTTPS://tv.example/list?token=x', 'On tv.example'],
  ['m3u:1a47e90b', 'On another source'],
  ['media', 'On another source'],
])('the source %s', (key, line) => expect(otherSourceLine(key)).toBe(line))
