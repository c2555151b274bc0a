// One stream with the element that shows it. Whoever asked for it may hand both over to another, while they run.

import { type Load, type PlayerEmit, startLoad } from './load'

export type Picture = {
  readonly url: string
  readonly load: Load
  /** Hears what becomes of the stream. */
  follow(owner: PlayerEmit): void
  place(style: string): void
  /** Nothing is told any more. */
  end(): void
}

export function showPicture(
  layer: HTMLElement,
  url: string,
  positionMs: number,
  headers: Record<string, string> | null,
  style: string,
): Picture {
  const video = document.createElement('video')
  // Without a picture it must not hide what the app draws in its place.
  video.style.cssText = `position:absolute;background:#000;object-fit:contain;visibility:hidden;${style}`
  video.addEventListener('loadeddata', () => video.style.removeProperty('visibility'), { once: true })
  layer.append(video)
  let owner: PlayerEmit = () => {}
  const load = startLoad(video, url, positionMs, headers ?? {}, (event, payload) => owner(event, payload))
  return {
    url,
    load,
    follow(next) {
      owner = next
    },
    place(next) {
      video.style.cssText += `;${next}`
    },
    end() {
      owner = () => {}
      load.end()
    },
  }
}
