// Lays out src/assets/fonts/ from the packages of fonts, each file under the family name that the app uses. Run it after
// an update of those packages: node scripts/makeFonts.mjs

import { execFileSync } from 'node:child_process'
import { copyFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { ensureCommands } from './setup.mjs'

const packages = new URL('../node_modules/@expo-google-fonts/', import.meta.url)
const folder = new URL('../src/assets/fonts/', import.meta.url)

// Latin, Greek and Cyrillic with their accents, punctuation, currencies, arrows and signs. The TV's own fonts draw the rest.
const CHARACTERS = 'U+0000-052F,U+1E00-1FFF,U+2000-22FF,U+25A0-27BF,U+FB00-FB06,U+FE0E-FE0F'

ensureCommands({ 'hb-subset': 'libharfbuzz-bin' })

trimmed('cormorant-garamond/CormorantGaramond', 'CormorantGaramondLight', ['500Medium', '500Medium_Italic'])
trimmed('figtree/Figtree', 'FigtreeLight', ['400Regular', '500Medium', '600SemiBold'])
trimmed('inter/Inter', 'Inter', ['400Regular', '500Medium', '600SemiBold', '700Bold'])
trimmed('outfit/Outfit', 'Outfit', ['500Medium', '600SemiBold'])
// Their licences reserve the names for unchanged files.
whole('playfair-display/PlayfairDisplay', 'PlayfairDisplay', [
  '500Medium',
  '500Medium_Italic',
  '600SemiBold',
  '600SemiBold_Italic',
])
whole('source-sans-3/SourceSans3', 'SourceSans3', ['400Regular', '500Medium', '600SemiBold', '700Bold'])

function trimmed(source, family, weights) {
  for (const { from, to } of files(source, family, weights)) {
    // Clocks are set in figures of one width, and the names carry the copyright.
    const kept = [`--unicodes=${CHARACTERS}`, '--layout-features+=tnum', '--name-IDs=*']
    execFileSync('hb-subset', [fileURLToPath(from), `--output-file=${fileURLToPath(to)}`, ...kept])
  }
}

function whole(source, family, weights) {
  for (const { from, to } of files(source, family, weights)) copyFileSync(from, to)
}

/** A weight such as "500Medium_Italic" is called "MediumItalic" in the app. */
function files(source, family, weights) {
  const [name, file] = source.split('/')
  return weights.map(weight => ({
    from: new URL(`${name}/${weight}/${file}_${weight}.ttf`, packages),
    to: new URL(`${family}-${weight.replace(/^\d+|_/g, '')}.ttf`, folder),
  }))
}
