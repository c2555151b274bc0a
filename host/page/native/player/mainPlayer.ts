// One stream on one layer of the page. Each `play` gets an element of its own, so nothing of an older stream can be
// heard once the next was asked for, or after `stop`.

import type { PlaybackModule } from '../../../../src/platform/native'
import { type Load, type PlayerEmit, startLoad } from './load'

/** The app frames a window of this width with corners of this radius, and others in proportion. */
const WINDOW_WIDTH = 560
const WINDOW_RADIUS = 22

export function createMainPlayer(layer: HTMLElement, emit: PlayerEmit): PlaybackModule & { leave(): void } {
  let load: Load | undefined
  let placement = placementOf(0, 0, 0, 0)

  const stop = () => {
    load?.end()
    load = undefined
  }
  return {
    play(url, positionMs, _mode, headers) {
      stop()
      const video = document.createElement('video')
      // Without a picture it must not hide what the app draws in the window's place.
      video.style.cssText = `position:absolute;background:#000;object-fit:contain;visibility:hidden;${placement.video}`
      video.addEventListener('loadeddata', () => video.style.removeProperty('visibility'), { once: true })
      layer.append(video)
      // Late events are dropped here: the load that sends them is no longer the one that plays.
      const current: Load = startLoad(video, url, positionMs, headers ?? {}, (event, payload) => {
        if (load !== current) return
        if (event === 'onPlaybackStopped') stop()
        emit(event, payload)
      })
      load = current
    },
    stop,
    pause: () => load?.pause(),
    resume: () => load?.resume(),
    seek: ms => load?.seek(ms),
    present(x, y, width, height) {
      placement = placementOf(x, y, width, height)
      layer.style.cssText += placement.layer
      for (const video of layer.querySelectorAll('video')) video.style.cssText += placement.video
    },
    selectAudio: id => load?.audio(id),
    selectSubtitle: id => load?.subtitle(id),
    /** The television shows something else: the stream ends, and the app is told so. */
    leave() {
      if (!load) return
      stop()
      emit('onPlaybackStopped', { reason: 'left' })
    },
  }
}

/** The whole screen's picture lies under the interface, a window's over it. */
function placementOf(x: number, y: number, width: number, height: number) {
  const isFull = !x && !y && !width && !height
  if (isFull) return { layer: ';z-index:auto', video: 'left:0;top:0;width:100%;height:100%;border-radius:0' }
  const radius = Math.round((width * WINDOW_RADIUS) / WINDOW_WIDTH)
  return {
    layer: ';z-index:1;pointer-events:none',
    video: `left:${x}px;top:${y}px;width:${width}px;height:${height}px;border-radius:${radius}px`,
  }
}
