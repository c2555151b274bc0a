import { expect, test } from 'vitest'
import { serverAddress, serverHost } from './address'

test.each([
  ['  HTTP://Den.LOCAL:08096/jelly//  ', 'http://den.local:08096/jelly', 'den.local'],
  ['https://tv.example/', 'https://tv.example', 'tv.example'],
  ['http://[FE80::1]:8096', 'http://[fe80::1]:8096', '[fe80::1]'],
  ['http://my_nas-2', 'http://my_nas-2', 'my_nas-2'],
])('%j is %s', (typed, address, host) => {
  expect([serverAddress(typed), serverHost(typed)]).toEqual([address, host])
})

test.each([
  'http://',
  '192.168.1.20:8096',
  'ftp://den',
  'http://den:0',
  'http://den:65536',
  'http://den:123456',
  'http://ann:secret@den',
  'http://den/?a=1',
  'http://den/#a',
  'http://den/a b',
  'http://den..local',
  'http://den.',
  'http://[1234]',
  `http://${'a'.repeat(500)}`,
])('%j is no address', typed => {
  expect([serverAddress(typed), serverHost(typed)]).toEqual([null, null])
})
