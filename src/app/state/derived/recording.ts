// What of the recorder belongs to this viewer, and to this source.

import type { CatalogView } from '../../../catalog/view'
import { viewOf } from '../../../device/controls/viewing'
import type { DvrNotice, DvrSchedule } from '../../../dvr/records'
import { schedulesOf } from '../../../dvr/targets'
import { favoriteSourceKey } from '../../../household/favorites'
import type { AppState } from '../appState'
import { type Get, remembered } from './remembered'
import { guarded } from './viewer'

/** Of timers, recordings, and what was watched of them. */
export const isForViewer = (isGuarded: boolean, locks: { adult?: boolean; guarded?: boolean }) =>
  !isGuarded || !(locks.adult || locks.guarded)

export const viewerTimers: Get<readonly DvrSchedule[]> = remembered(
  state => [state.dvr.schedules, guarded(state)],
  state => state.dvr.schedules.filter(timer => isForViewer(guarded(state), timer)),
)

/** Every timer takes a stream, for whoever sets up another one. A child doesn't learn what the others' are about. */
export const countedTimers: Get<readonly DvrSchedule[]> = remembered(
  state => [state.dvr.schedules, guarded(state)],
  state =>
    state.dvr.schedules.map(timer =>
      isForViewer(guarded(state), timer) ? timer : { ...timer, title: 'a locked recording' },
    ),
)

/** What plays as this viewer would get it now: a recording may have been locked since. */
export function withRecordingLock<Item extends { descriptor: { url: string }; adult: boolean }>(
  state: AppState,
  item: Item,
): Item {
  const recording = state.dvr.lockedRecordings.find(({ playbackUrl }) => playbackUrl === item.descriptor.url)
  return recording ? { ...item, adult: recording.adult === true || guarded(state) } : item
}

/** With the household's locks, and with adult categories locked whatever it said about them. */
export const guardedView: Get<CatalogView | null> = remembered(
  state => [state.view, state.controls],
  ({ view, controls }) => view && viewOf(view, controls, { profileId: null, guarded: true }),
)

/** The recorder tells everybody what it does, but a child not the names of what is for adults. */
export const viewerNotice: Get<DvrNotice | null> = state =>
  state.dvr.notice?.guarded && guarded(state) ? null : state.dvr.notice

/** The timers of the current source; the others' channels only have the same numbers. */
export const sourceTimers: Get<readonly DvrSchedule[]> = remembered(
  state => [state.source, state.dvr.schedules],
  ({ source, dvr }) => (source ? schedulesOf(dvr.schedules, favoriteSourceKey(source)) : []),
)
