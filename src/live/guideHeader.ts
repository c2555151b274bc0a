import type { NativeFileStore } from '../platform/ports/fileStore'
import { parsedJson } from './parsedJson'
import type { Source, TimeRange } from './records'

/** Which generation of block files is current, and what it holds. */
export type GuideBlockHeader = { fetchedAtMs: number; window: TimeRange; generation: string; blocks: number[] }

/** Never the password: keys are file names. */
export function guideSourceKey(source: Source): string | null {
  return source.kind === 'xtream' ? `${source.baseUrl}|${source.username}` : null
}

/** Half a UTC day. */
export const GUIDE_BLOCK_MS = 43_200_000

export const headerKey = (sourceKey: string) => `guide-blocks:${sourceKey}`

export const blockKey = (sourceKey: string, generation: string, block: number) =>
  `guide-blocks:${sourceKey}:${generation}:${block}`

/** null for everything that is no header. A failed read rejects. */
export async function readHeader(files: NativeFileStore, sourceKey: string): Promise<GuideBlockHeader | null> {
  const text = await files.read(headerKey(sourceKey))
  return text ? asHeader(parsedJson(text)) : null
}

function asHeader(value: unknown): GuideBlockHeader | null {
  const times = asGuideTimes(value)
  if (!times) return null
  const { generation, blocks } = value as Partial<GuideBlockHeader>
  if (typeof generation !== 'string' || !Array.isArray(blocks) || !blocks.every(Number.isFinite)) return null
  return { ...times, generation, blocks }
}

export type GuideTimes = { fetchedAtMs: number; window: TimeRange }

/** What every stored guide begins with, in this format and in the one before. */
export function asGuideTimes(value: unknown): GuideTimes | null {
  const { fetchedAtMs, window } = (value ?? {}) as Partial<GuideTimes>
  const { fromMs, toMs } = window ?? {}
  if (!isTime(fetchedAtMs) || !isTime(fromMs) || !isTime(toMs)) return null
  return { fetchedAtMs, window: { fromMs, toMs } }
}

export const isTime = (value: unknown): value is number => Number.isFinite(value)

/** A file that cannot be removed only takes up room. */
export async function removeFile(files: NativeFileStore, key: string): Promise<void> {
  try {
    await (files.remove ? files.remove(key) : files.write(key, ''))
  } catch {
    // Nothing reads it any more.
  }
}
