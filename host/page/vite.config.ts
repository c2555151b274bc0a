import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vite'

const here = (path: string) => fileURLToPath(new URL(path, import.meta.url))

export default defineConfig({
  root: here('.'),
  build: {
    outDir: here('../../dist/page'),
    emptyOutDir: true,
    target: 'esnext',
    // Read from this machine's disk: a smaller file would only take longer to build.
    minify: false,
    reportCompressedSize: false,
    chunkSizeWarningLimit: 10_000,
    assetsInlineLimit: 0,
    rolldownOptions: {
      onLog(level, log, report) {
        // Marks for server rendering, of which there is none.
        if (log.code !== 'MODULE_LEVEL_DIRECTIVE') report(level, log)
      },
    },
  },
  // Also when a test builds the page: React's production code has nothing for the other kind of element.
  oxc: { jsx: { development: false } },
  // The toolkit's animations stop themselves through `global`.
  // The app's build settings come with the page: see `main.tsx`.
  define: {
    global: 'globalThis',
    __DEV__: 'false',
    'process.env.NODE_ENV': '"production"',
    'process.env': 'globalThis.kavriSettings',
  },
  resolve: {
    alias: [
      { find: /^react-native$/, replacement: here('./toolkit/index.ts') },
      { find: /^@sentry\/react-native$/, replacement: here('./crashReports.ts') },
      // The same code with React's profiler left in. It costs something only where a <Profiler> stands: in the gallery.
      { find: /^react-dom\/client$/, replacement: 'react-dom/profiling' },
      { find: /^react-native-svg$/, replacement: 'react-native-svg/lib/module/ReactNativeSVG.web.js' },
    ],
    extensions: ['.web.js', '.web.tsx', '.web.ts', '.tsx', '.ts', '.js', '.mjs', '.json'],
  },
})
