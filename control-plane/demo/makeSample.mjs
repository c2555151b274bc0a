// Makes sample.mp4, the one video behind every channel, film and episode of the demo source:
//   node control-plane/demo/makeSample.mjs
// It shows its own time, so that a seek or a resumed position can be judged by eye.

import { execFileSync } from 'node:child_process'
import { fileURLToPath } from 'node:url'

const here = fileURLToPath(new URL('.', import.meta.url))
const fonts = fileURLToPath(new URL('../../src/assets/fonts/', import.meta.url))

const SECONDS = 300
const colours = ['0x2A1420', '0xA9432C', '0x1D2B45', '0xE8785A', '0x3B1E3F']
const backdrop = `gradients=s=480x270:r=15:n=5:speed=0.006:type=radial:seed=11:${colours.map((c, i) => `c${i}=${c}`).join(':')}`

const text = (font, size, y, words, alpha) =>
  `drawtext=fontfile=${fonts}${font}.ttf:fontsize=${size}:fontcolor=0xF6EFE6@${alpha}:x=(w-text_w)/2:y=${y}:text='${words}'`
const picture = [
  'gblur=sigma=18',
  'scale=960:540:flags=bicubic',
  'vignette=PI/5',
  text(
    'CormorantGaramondLight-Medium',
    112,
    '(h-text_h)/2-15',
    '%{eif\\:floor(t/60)\\:d}\\:%{eif\\:mod(floor(t)\\,60)\\:d\\:2}',
    0.92,
  ),
  text('FigtreeLight-Medium', 20, 'h/2+82', 'Kavri demo', 0.6),
].join(',')

// Four soft chords, eight seconds each, swelling and fading so that no change clicks.
const chords = [
  [110, 164.81, 220, 277.18],
  [92.5, 138.59, 220, 277.18],
  [73.42, 146.83, 220, 293.66],
  [82.41, 164.81, 207.65, 246.94],
]
const voice = chords
  .map(
    (notes, turn) =>
      `eq(mod(floor(t/8),4),${turn})*(${notes.map(hz => `sin(${(2 * Math.PI * hz).toFixed(4)}*t)`).join('+')})`,
  )
  .join('+')
// The sound ends a frame early: its frames don't divide five minutes, and the file must last exactly that long.
const sound = `aevalsrc='0.07*pow(sin(PI*mod(t,8)/8),2)*(${voice})':s=44100:d=${SECONDS - 0.05}`

execFileSync(
  'ffmpeg',
  ['-v', 'error', '-y', '-f', 'lavfi', '-i', backdrop, '-f', 'lavfi', '-i', sound]
    .concat(['-vf', picture, '-t', String(SECONDS), '-pix_fmt', 'yuv420p'])
    .concat(['-c:v', 'libx264', '-preset', 'slow', '-crf', '29', '-g', '75', '-x264-params', 'aq-mode=3'])
    .concat(['-c:a', 'aac', '-b:a', '32k', '-ac', '1', '-movflags', '+faststart', `${here}sample.mp4`]),
  { stdio: 'inherit' },
)
