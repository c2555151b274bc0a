/** A colour written as "#" and six hexadecimal digits. */
export type HexColor = `#${string}`

/** The colour `share` of the way from `from` to `to`, channel by channel. */
export function mix(from: HexColor, to: HexColor, share: number): HexColor {
  let mixed: HexColor = '#'
  for (let start = 1; start < 7; start += 2) {
    const a = Number.parseInt(from.slice(start, start + 2), 16)
    const b = Number.parseInt(to.slice(start, start + 2), 16)
    mixed += Math.round(a + (b - a) * share)
      .toString(16)
      .padStart(2, '0')
  }
  return mixed as HexColor
}
