import { SourceError } from './records'

/** What to tell the viewer where the TV's own disk has no room left; null for any other failure. */
export function diskFull(cause: unknown): SourceError | null {
  const text = cause instanceof Error ? cause.message : String(cause)
  return /ENOSPC|no space left|disk is full/i.test(text) ? new SourceError('storage', 'The disk is full.') : null
}
