module.exports = {
  presets: ['module:@react-native/babel-preset'],
  plugins: [inlineBuildSettings],
}

// Build settings are read as `process.env.KAVRI_…` and written into the bundle as text: the TV has no environment.
function inlineBuildSettings({ types }) {
  return {
    visitor: {
      MemberExpression(path) {
        const name = path.node.property.name
        if (!name?.startsWith('KAVRI_') || !path.get('object').matchesPattern('process.env')) return
        path.replaceWith(types.valueToNode(process.env[name]))
      },
    },
  }
}
