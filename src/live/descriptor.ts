/** What a media server says about a file, enough to tell which of the player's engines can take it. */
export type MediaFormat = {
  /** Comma-separated list, as servers give it. */
  container?: string
  videoCodec?: string
  videoTag?: string
  profile?: string
  bitDepth?: number
  height?: number
  /** One entry a stream, in stream order. An empty list means "no audio", a missing one "unknown". */
  audioCodecs?: string[]
}

/** What to play, as every playable item carries it. */
export type PlaybackDescriptor = {
  url: string
  live?: true
  /** What the resume position is stored and reported under; the `url` where absent. */
  key?: string
  headers?: Record<string, string>
  format?: MediaFormat
  /** A media title whose server session is kept alive while this plays without progress reports. */
  keepAlive?: string
  /** 0 starts from the beginning; absent means the stored resume position. */
  resumeMs?: number
  trailer?: true
}

/** One still of a title. On a tile sheet it is a part of a larger picture. */
export type PreviewFrame = {
  uri: string
  atMs: number
  width: number
  height: number
  sheet?: { x: number; y: number; width: number; height: number }
}

export type PreviewFrames = { frameAt(atMs: number): PreviewFrame }
