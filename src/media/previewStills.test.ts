/*
 * Checks that stills are remembered per title while the question runs and after it is answered,
 * but not after it has failed.
 */
import { expect, test, vi } from 'vitest'
import { titleUrl } from '../household/titleUrl'
import { createPreviewStills } from './previewStills'

test('the controls and the seek bar share one question; a failed one is asked again', async () => {
  const frames = { frameAt: () => ({ uri: 'a', atMs: 0, width: 1, height: 1 }) }
  const previewFrames = vi.fn(async () => frames)
  const stillsOf = createPreviewStills({ previewFrames })
  const film = titleUrl('plex:den', 'a')
  expect(await Promise.all([stillsOf(film), stillsOf(film)])).toEqual([frames, frames])
  expect(previewFrames).toHaveBeenCalledTimes(1)

  // Gives null, and also pushes the film out of the single remembered place, so the next call
  // really reaches the failing mock.
  expect(await stillsOf('https://den/a.mkv')).toBeNull()
  previewFrames.mockRejectedValueOnce(new Error('off'))
  await expect(stillsOf(film)).rejects.toThrow('off')
  expect(await stillsOf(film)).toBe(frames)
})
