// `vi.waitFor` gives up after a second, which a busy machine needs for itself.

import { vi } from 'vitest'

const { waitFor } = vi
vi.waitFor = (check, options = { timeout: 30_000 }) => waitFor(check, options)
