// Sets up a recording without the guide: by show, by channel or by hand. Edits an existing timer too.

import { useMemo, useReducer, useState } from 'react'
import type { CatalogView } from '../../catalog/view'
import type { Guide, Programme, Source } from '../../live/records'
import { useFirstFocus } from '../../ui/useFirstFocus'
import { useNow } from '../../ui/useNow'
import { type RegisterBack, useBackStep } from '../controls/useBackStep'
import type { DvrSchedule, DvrScheduleRequest } from '../records'
import { SheetFrame } from '../sheets/SheetFrame'
import { type DefaultPads, useTimerOptions } from '../sheets/TimerOptions'
import { BrowseStep } from './BrowseStep'
import { ChannelStep } from './ChannelStep'
import { ConfigureStep } from './ConfigureStep'
import { openCategories, useCategoryChannels, useChannelProgrammes, useFindings } from './findings'
import { ProgrammeStep } from './ProgrammeStep'
import { afterMove, firstManualState, type ManualMove, type ManualState } from './steps'

/**
 * The parent supplies the data and carries out saving and deleting; the sheet itself only keeps
 * what the viewer has entered so far.
 */
export type ManualTimerSheetProps = DefaultPads & {
  source: Source
  view: CatalogView
  guide: Guide | null
  adultUnlocked: boolean
  /** The timers of this source. */
  schedules: readonly DvrSchedule[]
  maxConnections: number | null
  /**
   * Null when a new timer is set up. It is read for the initial state, so the sheet must be
   * mounted anew to edit another timer.
   */
  editing: DvrSchedule | null
  /** What to search for at once. */
  initialQuery?: string | undefined
  /**
   * Needed only in the channel step, the one step that passes a channel id to the hook that loads.
   */
  loadChannelGuide(channelId: string): Promise<readonly Programme[]>
  /** `id` is that of the edited timer. */
  onSave(request: DvrScheduleRequest, id: string | null): void
  onDelete(id: string): void
  onClose(): void
  registerBack: RegisterBack
}

/**
 * Query, mode, category and options are held here because a step unmounts when another takes its
 * place. Coming back to browsing would otherwise start from nothing.
 */
export function ManualTimerSheet(props: ManualTimerSheetProps) {
  const { source, view, guide, editing, schedules, onClose } = props
  // `afterMove` yields nothing for a move that leads out of the sheet. The reducer then keeps its
  // state, and closing is left to `move`.
  const [state, go] = useReducer(
    (held: ManualState, next: ManualMove) => afterMove(held, next) ?? held,
    null,
    () => firstManualState(editing, Date.now()),
  )
  // Each successful move runs `afterMove` twice, here to choose between going on and closing, then
  // in the reducer. It must therefore have no side effects.
  const move = (next: ManualMove) => (afterMove(state, next) ? go(next) : onClose())
  const [options, changeOptions] = useTimerOptions(editing, props)
  // `initialQuery` counts only on mounting; a later change of the prop does not replace what was
  // typed.
  const [query, setQuery] = useState(props.initialQuery ?? '')
  const [mode, setMode] = useState<'shows' | 'channels'>('shows')
  const [category, setCategory] = useState(0)
  const categories = useMemo(() => openCategories(view, props.adultUnlocked), [view, props.adultUnlocked])
  // The index can outlast its category when the list is rebuilt shorter, for instance after
  // `adultUnlocked` changes. The first category then steps in.
  const categoryChannels = useCategoryChannels(view, source, categories[category] ?? categories[0])
  const findings = useFindings(query, props)
  // Null outside the channel step. The hook below has to run on every render, so it is given null
  // rather than being skipped.
  const channelStep = state.step === 'channel' ? state.channel : null
  const { programmes, isLoading } = useChannelProgrammes(channelStep?.channelId ?? null, guide, props.loadChannelGuide)
  const nowMs = useNow(30_000)
  const { first, onFocus } = useFirstFocus(state.step)

  // Takes the same way as the Back buttons, so going back from a step with nothing before it
  // closes the sheet.
  useBackStep(props.registerBack, () => move({ to: 'back' }))

  // Lets the browse step offer a custom timer before any channel was chosen, with the category's
  // first channel. The configure step does not use this fallback and requires the channel in the
  // state.
  const channel = state.channel ?? categoryChannels[0] ?? null
  const common = { state, move, first, nowMs, schedules, onClose }
  // At most one step is drawn, chosen by `state.step`. The channel step gets only programmes that
  // end after `nowMs`, so those that finish drop out on a later render.
  return (
    <SheetFrame size="manual" onFocus={onFocus}>
      {state.step === 'browse' && (
        <BrowseStep
          {...common}
          channel={channel}
          guide={guide}
          findings={findings}
          query={query}
          mode={mode}
          category={category}
          categoryChannels={categoryChannels}
          categories={categories}
          onQuery={setQuery}
          onMode={setMode}
          onCategory={setCategory}
        />
      )}
      {state.step === 'programme' && state.show && <ProgrammeStep {...common} show={state.show} />}
      {channelStep && (
        <ChannelStep
          {...common}
          channel={channelStep}
          isLoading={isLoading}
          programmes={programmes.filter(({ endMs }) => endMs > nowMs)}
        />
      )}
      {state.step === 'configure' && state.channel && (
        <ConfigureStep
          {...common}
          options={options}
          editing={editing}
          channel={state.channel}
          maxConnections={props.maxConnections}
          onOptions={changeOptions}
          onSave={props.onSave}
          onDelete={props.onDelete}
        />
      )}
    </SheetFrame>
  )
}
