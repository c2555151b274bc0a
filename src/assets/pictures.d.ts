// The bundler turns a packaged picture into whatever the platform's image view takes as its source.
declare module '*.png' {
  const source: import('react-native').ImageSourcePropType
  export default source
}
declare module '*.webp' {
  const source: import('react-native').ImageSourcePropType
  export default source
}
