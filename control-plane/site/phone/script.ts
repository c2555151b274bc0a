import { fileURLToPath } from 'node:url'
import { build } from 'esbuild'

let built: Promise<string> | undefined

/** The phone page's program, built when the first phone asks for it. */
export function phoneScript(): Promise<string> {
  built ??= build({
    entryPoints: [fileURLToPath(new URL('./page.ts', import.meta.url))],
    bundle: true,
    write: false,
    format: 'iife',
    minify: true,
    target: 'es2020',
  }).then(({ outputFiles: [file] }) => file?.text ?? '')
  return built
}
