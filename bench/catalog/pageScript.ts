import { fileURLToPath } from 'node:url'
import { build } from 'esbuild'

/** A script for the test page, with what it imports of the app. Paths count from the project's folder. */
export async function pageScript(contents: string): Promise<string> {
  const { outputFiles } = await build({
    stdin: { contents, resolveDir: fileURLToPath(new URL('../..', import.meta.url)), loader: 'ts' },
    write: false,
    bundle: true,
    format: 'esm',
    external: ['./catalogDatabase', '../net'],
    alias: { 'react-native': 'react-native-web' },
    logLevel: 'error',
  })
  return outputFiles[0]?.text ?? ''
}
