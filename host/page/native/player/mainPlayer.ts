// One stream on one layer of the page. Each `play` gets an element of its own, so nothing of an older stream can be
// heard once the next was asked for, or after `stop`.

import type { MainPlayback } from '../../../../src/platform/native'
import type { PlayerEmit } from './load'
import { type Picture, showPicture } from './picture'

/** The app frames a window of this width with corners of this radius, and others in proportion. */
const WINDOW_WIDTH = 560
const WINDOW_RADIUS = 22

export type MainPlayer = MainPlayback & {
  /** The television shows something else: the stream ends, and the app is told so. */
  leave(): void
  /** Gives the running stream away, where it is this one. The player has none then. */
  handOver(url: string): Picture | undefined
}

export function createMainPlayer(layer: HTMLElement, emit: PlayerEmit): MainPlayer {
  let picture: Picture | undefined
  let placement = placementOf(0, 0, 0, 0)

  const stop = () => {
    picture?.end()
    picture = undefined
  }
  return {
    play(url, positionMs, _mode, headers) {
      stop()
      picture = showPicture(layer, url, positionMs, headers, placement)
      picture.follow((event, payload) => {
        if (event === 'onPlaybackStopped') stop()
        emit(event, payload)
      })
    },
    stop,
    pause: () => picture?.load.pause(),
    resume: () => picture?.load.resume(),
    seek: ms => picture?.load.seek(ms),
    present(x, y, width, height) {
      placement = placementOf(x, y, width, height)
      picture?.place(placement)
    },
    selectAudio: id => picture?.load.audio(id),
    selectSubtitle: id => picture?.load.subtitle(id),
    leave() {
      if (!picture) return
      stop()
      emit('onPlaybackStopped', { reason: 'left' })
    },
    handOver(url) {
      if (picture?.url !== url) return undefined
      const given = picture
      picture = undefined
      return given
    },
  }
}

/** The whole screen's picture lies under the interface, a window's over it. */
function placementOf(x: number, y: number, width: number, height: number): string {
  const isFull = !x && !y && !width && !height
  if (isFull) return 'z-index:auto;pointer-events:auto;left:0;top:0;width:100%;height:100%;border-radius:0'
  const radius = Math.round((width * WINDOW_RADIUS) / WINDOW_WIDTH)
  return `z-index:1;pointer-events:none;left:${x}px;top:${y}px;width:${width}px;height:${height}px;border-radius:${radius}px`
}
