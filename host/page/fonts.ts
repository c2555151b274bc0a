declare global {
  interface ImportMeta {
    /** The bundler's: every file that matches. */
    glob<T>(pattern: string, options?: { eager?: boolean; query?: string; import?: string }): Record<string, T>
  }
}

const files = import.meta.glob<string>('../../src/assets/fonts/*.ttf', {
  eager: true,
  query: '?url',
  import: 'default',
})

/** Each file is a family of its own, named after the file, as the TV registers them. */
export async function loadFonts(): Promise<void> {
  await Promise.all(
    Object.entries(files).map(async ([path, address]) => {
      const family = path.slice(path.lastIndexOf('/') + 1, -'.ttf'.length)
      document.fonts.add(await new FontFace(family, `url("${address}")`).load())
    }),
  )
}
