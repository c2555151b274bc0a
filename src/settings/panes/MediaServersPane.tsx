/*
 * Draws the settings for media servers: a main switch, a row for each server, a row that adds one,
 * and notices about servers that did not load. Asking to disconnect swaps a server's row for a
 * question, and the answer either brings the row back or runs the disconnect. A swap unmounts the
 * button that had the focus, so the focus is moved by hand through a map of views by key. The
 * `asked` state drives the swap, the focus effect and the Back handler together, so these have to
 * stay in step.
 */
import { useContext, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { type FocusEvent, StyleSheet, View } from 'react-native'
import { deviceWords } from '../../household/deviceWords'
import { providerName } from '../../media/addServer/texts'
import type { MediaConnection } from '../../media/records'
import { TextButton } from '../../ui/glass/TextButton'
import { useViewsByKey, type ViewsByKey } from '../../ui/glass/viewsByKey'
import { ActionRow, Chip } from '../../ui/rows/ActionRow'
import { Monogram } from '../../ui/rows/Monogram'
import { Panel } from '../../ui/rows/Panel'
import { PaneText } from '../../ui/rows/PaneText'
import { Question } from '../../ui/rows/Question'
import { SwitchRow } from '../../ui/rows/SwitchRow'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { LastControl } from '../Layers'
import { disconnectFailedLine, type MediaServersSection, unavailableLine } from './mediaServers'
import type { PaneProps } from './pane'
import { Plus } from './SourcesPane'

/**
 * These keys share one map. The prefixes keep the two buttons of a server apart: for the id
 * `plex:1` they are `keep plex:1` and `disconnect plex:1`.
 */
const ADD = 'add a server'
const keepKey = (id: string) => `keep ${id}`
const disconnectKey = (id: string) => `disconnect ${id}`

export function MediaServersPane(props: MediaServersSection & PaneProps) {
  const { settings, servers, unavailable, onChange, onAdd, onDisconnect, onLibraries, onEditLineup, firstRef } = props
  const { registerBack } = props
  const views = useViewsByKey()
  // The id of the server whose question is open, or null. As there is room for one id, asking
  // about a second server puts the first one's row back.
  const [asked, setAsked] = useState<string | null>(null)
  const [failure, setFailure] = useState<string | null>(null)
  // A ref and not state, because a second press can come before the next render and has to find
  // the flag already set. Nothing on screen depends on it.
  const isBusy = useRef(false)
  const lastControl = useContext(LastControl)
  // Spread onto the bottom row of the panel: "Edit lineup" when it has a handler, "Add a media
  // server" otherwise. It notes the focused view in the ref that comes from the context.
  const asLast = {
    onFocus({ target }: FocusEvent) {
      lastControl.current = target
    },
  }

  // The question and the row's buttons take each other's place, and the focus with it.
  const wasAsked = useRef<string | null>(null)
  // A layout effect runs once the refs of the new buttons are set. When `asked` goes from null to
  // `plex:1`, the focus goes to `keep plex:1`; back at null it goes to `disconnect plex:1`, or to
  // the add row if that button is gone. On the first run both values are null, so opening the pane
  // moves nothing.
  useLayoutEffect(() => {
    const before = wasAsked.current
    wasAsked.current = asked
    if (asked !== null) views.get(keepKey(asked))?.requestTVFocus()
    else if (before !== null) (views.get(disconnectKey(before)) ?? views.get(ADD))?.requestTVFocus()
  }, [asked, views])

  // The handler that closes the question is registered only while one is open. The cleanup
  // registers null when `asked` changes or the pane unmounts, so no handler outlives its question.
  useEffect(() => {
    if (asked === null) return
    registerBack(() => setAsked(null))
    return () => registerBack(null)
  }, [asked, registerBack])

  // The question stays up while the request runs. Success closes it and sends the focus to the add
  // row. A rejection leaves `asked` as it was, so the same question can be answered again with the
  // reason shown below the panel.
  async function disconnect(id: string): Promise<void> {
    if (isBusy.current) return
    isBusy.current = true
    setFailure(null)
    try {
      await onDisconnect(id)
      // The row goes as well. Its buttons must not get the focus for the moment that it still stands.
      wasAsked.current = null
      setAsked(null)
      // The effect now finds null both before and after, so this call alone decides where the
      // focus goes. The add row is mounted with or without a question, so it needs no new render
      // first.
      views.get(ADD)?.requestTVFocus()
    } catch (error) {
      setFailure(disconnectFailedLine(error))
    } finally {
      // Runs after a failure too; otherwise the pane would ignore every later attempt.
      isBusy.current = false
    }
  }

  return (
    <>
      <Panel>
        <SwitchRow
          ref={firstRef}
          label="My media servers"
          hint="Show your Plex, Jellyfin or Emby libraries in Movies and Series"
          on={settings.enabled}
          onPress={() => onChange({ enabled: !settings.enabled })}
        />
        {servers?.map(server =>
          server.id === asked ? (
            <Question
              key={server.id}
              title={`Disconnect ${server.name}?`}
              style={rowHeight}
              line={`Its movies and shows leave ${deviceWords.thisDevice}.`}
            >
              <TextButton
                ref={views.ref(keepKey(server.id))}
                small
                label={`Keep ${server.name}`}
                text="Keep"
                onPress={() => setAsked(null)}
              />
              <TextButton
                small
                label={`Yes, disconnect ${server.name}`}
                text="Disconnect"
                onPress={() => disconnect(server.id)}
              />
            </Question>
          ) : (
            <ServerRow
              key={server.id}
              server={server}
              views={views}
              onLibraries={onLibraries}
              onDisconnect={() => {
                // The notice is about an earlier attempt, so it goes before a new question opens.
                setFailure(null)
                setAsked(server.id)
              }}
            />
          ),
        )}
        <ActionRow
          ref={views.ref(ADD)}
          title="Add a media server"
          mark={<Plus />}
          onPress={onAdd}
          {...(!onEditLineup && asLast)}
        >
          <Chip label="Plex" />
          <Chip label="Jellyfin" />
          <Chip label="Emby" />
        </ActionRow>
        {onEditLineup && (
          <ActionRow title="Edit lineup" line="My Channels from these servers" onPress={onEditLineup} {...asLast} />
        )}
      </Panel>
      {failure !== null && <PaneText kind="notice">{failure}</PaneText>}
      {unavailable.map(server => (
        <PaneText key={`${server.name} ${server.kind}`}>{unavailableLine(server)}</PaneText>
      ))}
    </>
  )
}

/**
 * `views` is the pane's own map. The row puts its Disconnect button there, so that the pane can
 * give it the focus when a question closes.
 */
type ServerRowProps = {
  server: MediaConnection
  views: ViewsByKey
  onLibraries: MediaServersSection['onLibraries']
  onDisconnect(): void
}

function ServerRow({ server, views, onLibraries, onDisconnect }: ServerRowProps) {
  const styles = useStyles()
  const { id, name, provider } = server
  return (
    <View style={styles.row}>
      <Monogram name={name} />
      <View style={styles.words}>
        <BrandText numberOfLines={1} style={styles.name}>
          {name}
        </BrandText>
        <BrandText style={styles.provider}>{providerName(provider)}</BrandText>
      </View>
      {onLibraries && (
        <TextButton
          small
          label={`Choose libraries from ${name}`}
          text="Libraries"
          onPress={() => onLibraries(server)}
        />
      )}
      <TextButton
        ref={views.ref(disconnectKey(id))}
        small
        label={`Disconnect ${name}`}
        text="Disconnect"
        onPress={onDisconnect}
      />
    </View>
  )
}

/**
 * Shared by the server row and the question that replaces it, so that the rows below keep their
 * place in a swap as long as the content fits this height.
 */
const rowHeight = { minHeight: u(124) }

const useStyles = themedStyles(color =>
  StyleSheet.create({
    row: {
      ...rowHeight,
      paddingHorizontal: u(28),
      paddingVertical: u(18),
      flexDirection: 'row',
      alignItems: 'center',
      gap: u(20),
    },
    words: { flex: 1, marginLeft: u(8), gap: u(2) },
    name: { color: color.ivory, fontFamily: font.semi, fontSize: u(28), lineHeight: u(36) },
    provider: { color: color.text, fontFamily: font.body, fontSize: u(21), lineHeight: u(29) },
  }),
)
