const path = require('node:path')
const { getDefaultConfig, mergeConfig } = require('@react-native/metro-config')

const root = path.resolve(__dirname, '..')
const buildSettings = Object.entries(process.env).filter(([name]) => name.startsWith('KAVRI_'))

module.exports = mergeConfig(getDefaultConfig(root), {
  projectRoot: root,
  watchFolders: [],
  resolver: { platforms: ['android'] },
  // They are written into the files that read them, and a kept file would hold those of an earlier build.
  cacheVersion: JSON.stringify(buildSettings.sort()),
})
