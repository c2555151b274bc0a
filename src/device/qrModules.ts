import qrcode from 'qrcode-generator'

/** The squares of a QR code: one list of dark and light for each row. */
export function qrModules(value: string): boolean[][] {
  const code = qrcode(0, 'M')
  code.addData(value)
  code.make()
  const places = Array.from({ length: code.getModuleCount() }, (_, place) => place)
  return places.map(row => places.map(column => code.isDark(row, column)))
}

/**
 * One outline for all dark squares, those that touch in a row drawn as one. Each reaches half a unit over its right and
 * lower neighbours: at the edges of whole pixels, a TV would otherwise show hair lines through the code.
 */
export function qrOutline(modules: readonly (readonly boolean[])[], size: number): string {
  const side = size / modules.length
  const height = side + 0.5
  let outline = ''
  for (const [row, squares] of modules.entries()) {
    for (let column = 0; column < squares.length; column++) {
      if (!squares[column]) continue
      const first = column
      while (squares[column + 1]) column++
      const width = (column - first + 1) * side + 0.5
      outline += `M${first * side} ${row * side}h${width}v${height}h${-width}z`
    }
  }
  return outline
}
