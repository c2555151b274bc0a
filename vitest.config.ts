import { availableParallelism } from 'node:os'
import { fileURLToPath } from 'node:url'
import { configDefaults, defineConfig } from 'vitest/config'

// The app's toolkit is written in Flow and needs a device. Unit tests that draw get the web's toolkit in its place.
const alias = {
  'react-native': fileURLToPath(new URL('./test/reactNative.ts', import.meta.url)),
  '@sentry/react-native': fileURLToPath(new URL('./host/page/crashReports.ts', import.meta.url)),
}

export default defineConfig({
  test: {
    projects: [
      {
        resolve: { alias },
        test: {
          name: 'unit',
          sequence: { groupOrder: 0 },
          // Some start a service of their own, which takes its time on a busy machine.
          testTimeout: 120_000,
          hookTimeout: 120_000,
          expect: { poll: { timeout: 30_000 } },
          setupFiles: 'test/patience.ts',
          exclude: [...configDefaults.exclude, 'test/journeys/**'],
        },
      },
      {
        test: {
          name: 'journeys',
          sequence: { groupOrder: 1 },
          include: ['test/journeys/**/*.test.ts'],
          // Some start at a certain hour, and read it from the screen.
          env: { TZ: 'UTC' },
          // Each step of a journey has a limit of its own. These end what hangs beside them, on the slowest machine.
          testTimeout: 1_200_000,
          hookTimeout: 300_000,
          expect: { poll: { timeout: 120_000 } },
          // Each journey drives a browser of its own; more at once would measure the machine and not the television.
          maxWorkers: Math.max(1, Math.min(3, Math.floor(availableParallelism() / 2))),
        },
      },
    ],
  },
})
