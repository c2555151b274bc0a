import type { DvrSchedule } from '../src/dvr/records'

/** A timer for one hour of a channel, with whatever a case is about. */
export function timerOf(fields: Partial<DvrSchedule> = {}): DvrSchedule {
  const { startMs = 0 } = fields
  return {
    id: 'timer',
    sourceId: 'demo',
    channelId: '1',
    channelName: 'One',
    streamUrl: 'http://tv/1',
    title: 'Film',
    startMs,
    endMs: startMs + 3_600_000,
    padStartMin: 0,
    padEndMin: 0,
    repeat: 'once',
    keepCount: null,
    status: 'scheduled',
    createdAtMs: 0,
    ...fields,
  }
}
