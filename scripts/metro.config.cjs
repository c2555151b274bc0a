const path = require('node:path')
const { getDefaultConfig, mergeConfig } = require('@react-native/metro-config')

const root = path.resolve(__dirname, '..')
const buildSettings = Object.entries(process.env).filter(([name]) => name.startsWith('KAVRI_'))

// The crash reporter brings recordings of browser sessions and a feedback form along, a third of its size.
const UNUSED = /^@sentry\/(?:replay|replay-canvas|feedback)$/

module.exports = mergeConfig(getDefaultConfig(root), {
  projectRoot: root,
  watchFolders: [],
  resolver: {
    platforms: ['android'],
    resolveRequest: (context, name, platform) =>
      UNUSED.test(name) ? { type: 'empty' } : context.resolveRequest(context, name, platform),
  },
  // They are written into the files that read them, and a kept file would hold those of an earlier build.
  cacheVersion: JSON.stringify(buildSettings.sort()),
})
