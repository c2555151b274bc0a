/*
 * Lets the user choose how many days of guide to keep and, once a catalogue has been loaded, shows
 * its age beside a button that refreshes it. The day choice is held by the caller, while the
 * refresh part keeps its own clock and progress.
 */
import { useEffect, useRef, useState } from 'react'
import { GUIDE_DAYS } from '../../live/guideDays'
import { LensBar } from '../../ui/glass/LensBar'
import { TextButton } from '../../ui/glass/TextButton'
import { PaneText } from '../../ui/rows/PaneText'
import { SettingRow } from '../../ui/rows/SettingRow'
import { type GuideSection, guideDaysLabel, relativeTime } from './guide'
import type { PaneProps } from './pane'

/**
 * Built once, since the choices do not depend on any prop.
 */
const DAYS = GUIDE_DAYS.map(id => ({ id, label: guideDaysLabel(id) }))
const CLOCK_MS = 30_000

export function GuidePane({
  days,
  catalogLoadedAtMs,
  guideLoadedAtMs,
  onDays,
  onRefresh,
  firstRef,
}: GuideSection & PaneProps) {
  return (
    <>
      <SettingRow label="Programme guide">
        <LensBar
          choices={DAYS}
          chosen={GUIDE_DAYS.find(each => each === days)}
          chosenRef={firstRef}
          onChoose={onDays}
        />
      </SettingRow>
      {catalogLoadedAtMs !== null && (
        <RefreshNow catalogLoadedAtMs={catalogLoadedAtMs} guideLoadedAtMs={guideLoadedAtMs} onRefresh={onRefresh} />
      )}
    </>
  )
}

type RefreshProps = Pick<GuideSection, 'guideLoadedAtMs' | 'onRefresh'> & { catalogLoadedAtMs: number }

/** How old the channels and the guide are, and the button that loads them again. */
function RefreshNow({ catalogLoadedAtMs, guideLoadedAtMs, onRefresh }: RefreshProps) {
  // The time that the ages are measured against. It is state, so that each tick draws them anew
  // without new props.
  const [now, setNow] = useState(() => Date.now())
  const [state, setState] = useState<'idle' | 'busy' | 'failed'>('idle')
  // Two quick presses both come before the screen is drawn again.
  const running = useRef(false)
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), CLOCK_MS)
    return () => clearInterval(timer)
  }, [])

  // A rejected promise is turned into the same "failed" result that the callback can return, so
  // both end in the one notice. The flag is cleared either way, which lets the user try again.
  // Setting the clock at the end keeps the new age from being measured against a time up to thirty
  // seconds old.
  async function refresh() {
    if (running.current) return
    running.current = true
    setState('busy')
    const result = await onRefresh().catch(() => 'failed')
    running.current = false
    setState(result === 'failed' ? 'failed' : 'idle')
    setNow(Date.now())
  }

  // A guide that was never loaded is left out of the label, which then tells the age of the
  // channels alone.
  const guide = guideLoadedAtMs === null ? '' : ` · guide ${relativeTime(guideLoadedAtMs, now)}`
  const isBusy = state === 'busy'
  return (
    <SettingRow label={`Updated ${relativeTime(catalogLoadedAtMs, now)}${guide}`}>
      {state === 'failed' && <PaneText kind="notice">Couldn't refresh. Try again later.</PaneText>}
      <TextButton
        label="Refresh now"
        text={isBusy ? 'Refreshing…' : 'Refresh now'}
        accessibilityState={{ busy: isBusy, disabled: isBusy }}
        small
        onPress={refresh}
      />
    </SettingRow>
  )
}
