import { expect, test } from 'vitest'
import { scrubDeep, scrubText } from './scrub'

test.each([
  ['http://joe:hunter2@192.168.1.20:8080/live/joe/hunter2/7.ts?x=1', 'http://[ip]:8080/[redacted]'],
  ['HTTP://TV.Example', 'HTTP://tv.example'],
  ['http://tv.example/', 'http://tv.example/'],
  ['http://tv.example?username=joe', 'http://tv.example/[redacted]'],
  ['https://[fe80::1]:32400/x', 'https://[ip]:32400/[redacted]'],
  ['https://10-0-0-2.abc.plex.direct:32400/x', 'https://[plex.direct]:32400/[redacted]'],
  ['No route to 10-0-0-2.abc.plex.direct', 'No route to [plex.direct]'],
  ['source_http://joe:hunter2@tv.example', 'source_http://tv.example'],
  ['No answer from http://192.168.1.20, trying again', 'No answer from http://[ip], trying again'],
  [
    'failed to connect to /192.168.1.20 (port 8096) from /10.0.0.9 (port 5)',
    'failed to connect to /[ip] (port 8096) from /[ip] (port 5)',
  ],
  ['192.168.1.20:8096 refused', '[ip]:8096 refused'],
  ['No route to /2001:db8::8a2e:7334 (port 80) from [fe80::1]:5', 'No route to /[ip] (port 80) from [ip]:5'],
  ['2001:db8:0:0:1:0:0:1 left', '[ip] left'],
  ['At 12:34:56 00:1a:79:ab:cd:ef met std::abc', 'At 12:34:56 00:1a:79:ab:cd:ef met std::abc'],
  // A password of "p)w'd".
  ["(http://tv.example/live/joe/p)w'd/7.ts)", '(http://tv.example/[redacted])'],
  ["'http://joe:p)w'd@tv.example','x'", "'http://tv.example','x'"],
  ['{"logo":"http:\\/\\/tv.example\\/live\\/joe\\/pw\\/7.ts"}', '{"logo":"http:\\/\\/[redacted]"}'],
  ['to=http%3A%2F%2Ftv.example%2Fjoe%2Fpw%2F7 failed', 'to=http%3A%2F%2F[redacted] failed'],
  ['Cannot GET /live/joe/hunter2/7.ts', 'Cannot GET /live/[redacted]'],
  ['tv.example:80/timeshift/joe/pw/60/2026-01-01:20-00/7.ts', 'tv.example:80/timeshift/[redacted]'],
  ['at play (app:///src/live/sports/leagues.ts:1:2)', 'at play (app:///src/live/sports/leagues.ts:1:2)'],
  ['kavri-media://plex%3Aabc/12 at app:///main.jsbundle', 'kavri-media://plex%3Aabc/12 at app:///main.jsbundle'],
  ['Player/1.2.3.4 build 1.2.3.4.5, not 300.1.1.1', 'Player/1.2.3.4 build 1.2.3.4.5, not 300.1.1.1'],
  ['username=joe&password=hunter2&type=m3u', 'username=[redacted]&password=[redacted]&type=m3u'],
  ['password: joe token: hunter2', 'password: [redacted] token: [redacted]'],
  ['{"token":"t\\"0ken","id":7}', '{"token":[redacted],"id":7}'],
  ['{\\"token\\":\\"t0ken\\",\\"id\\":7}', '{\\"token\\":[redacted],\\"id\\":7}'],
  ['{"X-Plex-Token":["t0ken","t1ken"],"id":7}', '{"X-Plex-Token":[redacted],"id":7}'],
  ['{"authToken":"t0ken"} {"Pw":"hunter2"}', '{"authToken":[redacted]} {"Pw":[redacted]}'],
  ['Unexpected end of {"password":"hunter2 is', 'Unexpected end of {"password":[redacted]'],
  ['Authorization: Bearer t0ken', 'Authorization: [redacted]'],
  ['Authorization: Basic am9lOmh1bnRlcjI=', 'Authorization: [redacted]'],
  ["-H 'authorization: Basic am9lOmh1bnRlcjI=' -v", "-H 'authorization: [redacted]' -v"],
  ['Authorization: t0ken\naccept: */*', 'Authorization: [redacted]\naccept: */*'],
  [
    'Authorization: MediaBrowser Client="Kavri", Token="t0ken"',
    'Authorization: [redacted] Client="Kavri", Token=[redacted]',
  ],
  ['Authorization: Digest username="joe", uri="/x"', 'Authorization: [redacted] username=[redacted], uri="/x"'],
  ['X-Device-Secret: 0f3a\nX-Plex-Token=t0ken', 'X-Device-Secret: [redacted]\nX-Plex-Token=[redacted]'],
  ['The pin: 1234 and key=7 mean nothing here', 'The pin: 1234 and key=7 mean nothing here'],
])('%s', (text, scrubbed) => {
  expect(scrubText(text)).toBe(scrubbed)
  expect(scrubText(scrubbed)).toBe(scrubbed)
})

test('records lose what stands under a credential key', () => {
  const headers = { 'X-Device-Secret': '0f3a', Accept: '*/*', Cookie: ['a=b', 'c=d'] }
  const auth = { user: 'joe', at: 7 }
  const source = { pin: 1234, token: null, auth, headers, urls: ['http://joe:pw@tv.example'], again: auth }
  const before = JSON.stringify(source)
  expect(scrubDeep(source)).toEqual({
    pin: '[redacted]',
    token: null,
    auth: { user: '[redacted]', at: 7 },
    headers: { 'X-Device-Secret': '[redacted]', Accept: '*/*', Cookie: '[redacted]' },
    urls: ['http://tv.example'],
    again: '[redacted]',
  })
  expect(JSON.stringify(source)).toBe(before)
})

test('deep and circular records end', () => {
  const top: Record<string, unknown> = {}
  let level = top
  for (let depth = 1; depth <= 9; depth++) {
    level.next = { depth }
    level = level.next as Record<string, unknown>
  }
  expect(JSON.stringify(scrubDeep(top))).toContain('"depth":7,"next":"[redacted]"')
  top.next = top
  expect(scrubDeep(top)).toEqual({ next: '[redacted]' })
})
