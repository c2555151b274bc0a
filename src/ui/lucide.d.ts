// The package types only its entry, which would bring every one of its icons into the bundle.
declare module 'lucide/dist/esm/icons/*' {
  const shapes: readonly (readonly [tag: string, attributes: Readonly<Record<string, string>>])[]
  export default shapes
}
