// What of the recorder belongs to this viewer, and to this source.

import type { DvrNotice, DvrSchedule } from '../../../dvr/records'
import { schedulesOf } from '../../../dvr/targets'
import { favoriteSourceKey } from '../../../household/favorites'
import { type Get, remembered } from './remembered'
import { guarded } from './viewer'

/** Without what this viewer gets nothing of. */
export const viewerTimers: Get<readonly DvrSchedule[]> = remembered(
  state => [state.dvr.schedules, guarded(state)],
  state => state.dvr.schedules.filter(({ adult }) => !(adult && guarded(state))),
)

/** The recorder tells everybody what it does, but a child not the names of what is for adults. */
export const viewerNotice: Get<DvrNotice | null> = state =>
  state.dvr.notice?.adult && guarded(state) ? null : state.dvr.notice

/** The timers of the current source; the others' channels only have the same numbers. */
export const sourceTimers: Get<readonly DvrSchedule[]> = remembered(
  state => [state.source, state.dvr.schedules],
  ({ source, dvr }) => (source ? schedulesOf(dvr.schedules, favoriteSourceKey(source)) : []),
)
