// The settings: a list of sections, and over it the one that is open.

import { type ComponentType, useCallback, useLayoutEffect, useRef, useState } from 'react'
import { StyleSheet, useTVEventHandler, View } from 'react-native'
import { BrandMark } from '../ui/brand/BrandMark'
import { pressEnded } from '../ui/glass/keyEvents'
import { useViewsByKey } from '../ui/glass/viewsByKey'
import { Panel } from '../ui/rows/Panel'
import { useBrand } from '../ui/theme/BrandContext'
import { BrandText } from '../ui/theme/BrandText'
import { font } from '../ui/theme/fonts'
import { u } from '../ui/theme/layout'
import { themedStyles } from '../ui/theme/themedStyles'
import { useStableCallbacks } from '../ui/useStableCallbacks'
import { CategoryRow } from './CategoryRow'
import { Detail } from './Detail'
import { Layers } from './Layers'
import { OwnPlaylist } from './onboarding/OwnPlaylist'
import type { PaneProps } from './panes/pane'
import { SECTIONS, type SectionId, type SettingsState, settingsSections } from './sections'

export type SourceListProps = {
  state: SettingsState
  /** Opens this section at once, when the television has it. */
  initialSection?: SectionId
  /** Something lies over the settings, and has the keys. */
  covered?: boolean
  /** What Back does here; null while it closes the settings. */
  registerBack(handler: (() => void) | null): void
}

type Shown =
  | { view: 'list'; section: SectionId }
  | { view: 'detail'; section: SectionId; fromForm?: boolean }
  /** The form for a source of one's own. */
  | { view: 'form'; section: SectionId }

export default function SourceList({ state, initialSection, covered = false, registerBack }: SourceListProps) {
  const styles = useStyles()
  const { name } = useBrand()
  const sections = settingsSections(state, name)
  const [shown, setShown] = useState<Shown>(() => {
    const asked = sections.find(({ id }) => id === initialSection)
    return asked ? { view: 'detail', section: asked.id } : { view: 'list', section: 'sources' }
  })
  // Sections come and go while the settings are open, as when a media server connects.
  const open = sections.find(({ id }) => id === shown.section) ?? sections[0]
  const focusedRow = useRef(shown.section)
  const rows = useViewsByKey()
  const firstRef = useRef<View>(null)
  const paneBack = useRef<(() => void) | null>(null)
  const { view } = shown

  const section = open?.id ?? 'sources'

  const { show, focusRow, registerPaneBack, openForm, goBack } = useStableCallbacks({
    show: (section: SectionId) => setShown({ view: 'detail', section }),
    focusRow(section: SectionId) {
      focusedRow.current = section
    },
    registerPaneBack(handler: (() => void) | null) {
      paneBack.current = handler
    },
    openForm: () => setShown({ view: 'form', section: 'sources' }),
    goBack() {
      if (view === 'form') setShown({ view: 'detail', section: 'sources', fromForm: true })
      else if (paneBack.current) paneBack.current()
      else setShown({ view: 'list', section })
    },
  })

  useTVEventHandler(
    useCallback(
      event => {
        if (covered || !pressEnded(event)) return
        const isListed = sections.some(({ id }) => id === focusedRow.current)
        if (view === 'list' && event.eventType === 'right' && isListed) show(focusedRow.current)
        // The line above each section promises it. On this device the Menu key is no Back by itself.
        if (view === 'detail' && event.eventType === 'menu') goBack()
      },
      [covered, view, sections, show, goBack],
    ),
  )

  // Before the next frame: what had the focus has gone, and the viewer must not see it land elsewhere first.
  useLayoutEffect(() => {
    // The form finds its own place for the focus.
    if (view === 'detail') firstRef.current?.requestTVFocus()
    if (view === 'list') rows.get(section)?.requestTVFocus()
  }, [view, section, rows])

  useLayoutEffect(() => {
    registerBack(view === 'list' ? null : goBack)
    return () => registerBack(null)
  }, [view, registerBack, goBack])

  if (view === 'form') {
    return (
      <View style={styles.screen}>
        <View style={styles.brand}>
          <BrandMark />
        </View>
        <OwnPlaylist backLabel="Back to Settings" onBack={goBack} onConnect={state.sources.onConnect} />
      </View>
    )
  }
  return (
    <View style={styles.screen}>
      <View style={styles.brand}>
        <BrandMark />
      </View>
      <Layers
        inDetail={view === 'detail'}
        list={
          <>
            <View style={styles.heading}>
              <BrandText style={styles.title}>Settings</BrandText>
              <BrandText style={styles.hint}>Press OK or Right to open</BrandText>
            </View>
            <Panel>
              {sections.map(each => (
                <CategoryRow key={each.id} ref={rows.ref(each.id)} {...each} onFocus={focusRow} onOpen={show} />
              ))}
            </Panel>
          </>
        }
        detail={
          open && (
            <Detail key={section} section={open}>
              <SectionPane
                id={section}
                state={state}
                firstRef={firstRef}
                registerBack={registerPaneBack}
                sourceForm={{ open: openForm, wasOpen: shown.view === 'detail' && shown.fromForm === true }}
              />
            </Detail>
          )
        }
      />
    </View>
  )
}

function SectionPane({ id, state, ...pane }: PaneProps & { id: SectionId; state: SettingsState }) {
  // The table pairs each pane with its own section's state, which the compiler can't follow through a key.
  const Pane = SECTIONS[id].Pane as ComponentType<object>
  return state[id] && <Pane {...state[id]} {...pane} />
}

const useStyles = themedStyles(color =>
  StyleSheet.create({
    screen: {
      position: 'absolute',
      top: 0,
      right: 0,
      bottom: 0,
      left: 0,
      backgroundColor: color.stage,
    },
    brand: { position: 'absolute', left: u(128), top: u(72) },
    heading: { flexDirection: 'row', alignItems: 'baseline', justifyContent: 'space-between' },
    title: { color: color.ivory, fontFamily: font.display, fontSize: u(76), lineHeight: u(88) },
    hint: { color: color.muted, fontFamily: font.body, fontSize: u(22) },
  }),
)
