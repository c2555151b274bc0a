import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { expect, test } from 'vitest'

// A new colleague reads the app from its lowest folder up, which works only while no folder builds on one above it.
test('imports of the app run down the folders that ARCHITECTURE.md lists', () => {
  const listed = [...readFileSync('ARCHITECTURE.md', 'utf8').matchAll(/^\| `src\/(\w+)` \|/gm)]
  const heights = new Map(listed.map(([, folder], height) => [folder, height]))
  const heightOf = (path: string) => heights.get(path.split('/')[1]) ?? Number.NaN
  const files = readdirSync('src', { recursive: true, encoding: 'utf8' })
    .filter(file => /\.tsx?$/.test(file) && !/\.(test|d)\.tsx?$/.test(file))
    .map(file => join('src', file))

  const wrong = files.flatMap(file =>
    [...readFileSync(file, 'utf8').matchAll(/ from '(\.[^']+)'/g)]
      .map(([, path = '']) => join(dirname(file), path))
      .filter(imported => !imported.startsWith('src/assets/') && !(heightOf(imported) <= heightOf(file)))
      .map(imported => `${file} imports ${imported}`),
  )
  expect(files.length).toBeGreaterThan(0)
  expect(wrong).toEqual([])
})

// Where the disk ignores case, the import of one of them finds the other.
test('no two files differ in upper and lower case alone', () => {
  const names = ['src', 'host', 'control-plane', 'test', 'bench', 'scripts'].flatMap(folder =>
    readdirSync(folder, { recursive: true, encoding: 'utf8' }).map(file => join(folder, file).replace(/\.tsx?$/, '')),
  )
  const distinct = [...new Set(names)]
  const seen = new Set<string>()
  const again = distinct.filter(name => seen.size === seen.add(name.toLowerCase()).size)
  expect(again).toEqual([])
})
