// How long the scrubbing of diagnostics takes on text made to be slow. Four times the text may take about four times as
// long; much more than that would let one hostile message hold up the remote.

import { scrubText } from '../src/telemetry/scrub'

const HOSTILE = {
  'one long word': 'a',
  'a word of dots': 'a.',
  'endless digits': '1.',
  'schemes without an address': '://',
  'unclosed brackets': 'http://[',
  'addresses in one another': 'http://a@',
  'unclosed quotes': 'token="',
  'escaped quotes': 'token=\\"a token=\\\\"b ',
  'schemes without a login': 'authorization:a ',
  'half a host name': 'a.plex.direct',
  'real log lines': 'GET http://joe:pw@10.0.0.1:80/live/a/b.ts?token=1 failed {"password":"x"} ',
}

const QUARTER = 250_000

console.log('text'.padEnd(30), '250 KB'.padStart(8), '1 MB'.padStart(8))
for (const [name, piece] of Object.entries(HOSTILE)) {
  const text = piece.repeat(Math.ceil((4 * QUARTER) / piece.length))
  const times = [text.slice(0, QUARTER), text].map(part => `${best(() => scrubText(part)).toFixed(1)} ms`)
  console.log(name.padEnd(30), ...times.map(time => time.padStart(8)))
}

/** Of five runs: the others met the garbage collector, or a busy machine. */
function best(run: () => void): number {
  const times = Array.from({ length: 5 }, () => {
    const start = performance.now()
    run()
    return performance.now() - start
  })
  return Math.min(...times)
}
