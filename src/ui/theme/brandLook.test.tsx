/*
 * Checks how an operator's record turns into a look, how a text's font family is carried over to
 * another set, and how look and palette reach components through context. The plain functions are
 * called directly from tables of cases. Hooks need a render, so those tests draw a small tree to
 * static markup with a component that pushes what its hook returns into an array. That render is
 * synchronous and runs in tree order, so the array can be read by position right after it.
 */
import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test } from 'vitest'
import { BrandProvider, MediaBrandProvider, useBrand } from './BrandContext'
import { type BrandLook, brandLook, DEFAULT_LOOK } from './brandLook'
import { familyOf } from './familyOf'
import { familyIn, font, fontSetFor } from './fonts'
import { color, lightColor } from './palette'
import { themedStyles } from './themedStyles'

// Each `look` lists only the fields its case is about. The valid colour is in lower case so that
// it can be told from the fallback accent, '#E8785A'.
test.each([
  { why: 'an empty record', record: {}, look: DEFAULT_LOOK },
  { why: 'the mode in exact case only', record: { themeMode: 'LIGHT' }, look: { color } },
  { why: 'a light record', record: { themeMode: 'light' }, look: { themeMode: 'light', color: lightColor } },
  { why: 'a valid colour as it is written', record: { color: '#e8785a' }, look: { accent: '#e8785a' } },
  { why: 'five digits', record: { color: '#E8785' }, look: { accent: '#E8785A' } },
  { why: 'eight digits', record: { color: '#112233FF' }, look: { accent: '#E8785A' } },
  { why: 'a colour that ends in a line break', record: { color: '#112233\n' }, look: { accent: '#E8785A' } },
  {
    why: 'each colour on its own',
    record: { color: '#112233', secondaryColor: 'red' },
    look: { accent: '#112233', glow: null },
  },
  { why: 'an empty logo and a blank name', record: { logoUrl: '', name: '  ' }, look: { logoUrl: null, name: '  ' } },
  { why: 'fields of another type', record: { logoUrl: 7, name: {}, fontSet: 1 }, look: DEFAULT_LOOK },
  { why: 'a font set in exact case only', record: { fontSet: 'Modern' }, look: { font } },
])('reads $why', ({ record, look }) => {
  expect(brandLook(record)).toMatchObject(look)
})

// `font.bold` and `font.semi` are the same cinematic family, which is looked up as `semi`: hence
// 'Inter-SemiBold' and not 'Inter-Bold'.
test.each([
  {
    why: 'the last style that names one',
    style: [{ fontFamily: font.body }, { color: 'red' }],
    modern: 'Inter-Regular',
  },
  {
    why: 'a nested list',
    style: [{ fontFamily: font.body }, [null, { fontFamily: font.bold }], false],
    modern: 'Inter-SemiBold',
  },
  { why: 'the brand family as italic', style: { fontFamily: font.brand }, modern: 'Outfit-Medium' },
  { why: 'the heavier titles as titles', style: { fontFamily: font.displaySemi }, modern: 'Outfit-Medium' },
  { why: 'a family of another set not at all', style: { fontFamily: 'Outfit-SemiBold' }, modern: undefined },
])('carries over $why', ({ style, modern }) => {
  expect(familyIn(fontSetFor('modern'), familyOf(style) ?? '')).toBe(modern)
})

test('lays the dark palette under an operator’s light look over video, and changes nothing else', () => {
  const look = brandLook({ themeMode: 'light', name: 'Riverside', color: '#3366FF', fontSet: 'classic' })
  const seen: BrandLook[] = []
  renderToStaticMarkup(
    <BrandProvider look={look}>
      <MediaBrandProvider>
        <Draws use={useBrand} seen={seen} />
      </MediaBrandProvider>
    </BrandProvider>,
  )
  expect(seen).toEqual([{ ...look, color }])
  // `toEqual` would accept a copy of the palette, but style sheets are kept by the palette's
  // identity.
  expect(seen[0]?.color).toBe(color)
})

test('builds a style sheet once for each palette', () => {
  const built: string[] = []
  const useStyles = themedStyles((palette, windowShadow) => {
    // The last five characters tell the palettes apart: the shadow ends in `0.6)` on dark and
    // `0.16)` on light.
    built.push(windowShadow.slice(-5))
    return { color: palette.ivory }
  })
  const seen: unknown[] = []
  const light = brandLook({ themeMode: 'light' })
  // Outside a provider the default dark look holds, so the draws go dark, light, dark, and the
  // third must find the first one's sheet.
  renderToStaticMarkup(
    <>
      <Draws use={useStyles} seen={seen} />
      <BrandProvider look={light}>
        <Draws use={useStyles} seen={seen} />
      </BrandProvider>
      <Draws use={useStyles} seen={seen} />
    </>,
  )
  expect(built).toEqual([',0.6)', '0.16)'])
  expect(seen[2]).toBe(seen[0])
  expect(seen[1]).not.toBe(seen[0])
})

/** Something on screen that notes what a hook gives it. */
function Draws<Value>({ use: useValue, seen }: { use(): Value; seen: Value[] }) {
  // Noted while rendering, because effects don't run in a static render.
  seen.push(useValue())
  return null
}
