/*
 * Feeds the whole settings list from local state, so that its panes can be worked without a device
 * or server. Each pane gets its values and callbacks in one state object; the callbacks write to
 * the hooks above it, and the next render hands the new values back. Actions that would need a
 * real television reject or report failure, which brings up the panes' error paths, and several
 * others do nothing.
 */
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { type LineupSettings, withChange } from '../../../../src/channels/refresh'
import { type MenuSettings, resolveMenu } from '../../../../src/household/menu'
import type { Source } from '../../../../src/live/records'
import SourceList from '../../../../src/settings/SourceList'
import { createInMemorySportsSettings, type SportsSettings } from '../../../../src/sports/settings'
import { u } from '../../../../src/ui/theme/layout'
import { useBack } from '../useBack'

const TABS = ['home', 'live', 'movies', 'series', 'favorites'] as const
/**
 * Far longer than a row, to show how a source's address is cut or wrapped.
 */
const LONG = 'http://a-provider-with-a-very-long-name-that-no-row-has-room-for.television.example:8080'
const own = (baseUrl: string): Source => ({ kind: 'xtream', baseUrl, username: 'ann', password: 'secret' })

/** All sections of the settings over a television that is not there. */
export function SettingsScreen() {
  const [personal, setPersonal] = useState([
    { id: 'a', source: own('http://tv.example') },
    { id: 'b', source: own(LONG) },
  ])
  const [current, setCurrent] = useState<Source>({ kind: 'demo' })
  const [usesMedia, setUsesMedia] = useState(true)
  // The part of the id before the colon matters: onDisconnect below refuses ids that start with
  // emby and removes the others, so one server shows the failure and the other the success.
  const [servers, setServers] = useState([
    { id: 'plex:1', provider: 'plex', name: 'Den' },
    { id: 'emby:1', provider: 'emby', name: 'the-attic-of-a-house-with-a-long-name.television.example' },
  ])
  const [lineup, setLineup] = useState<LineupSettings>({
    enabled: true,
    count: 50,
    order: 'random',
    breaksInside: false,
    commercialLibraries: [],
  })
  const [viewing, setViewing] = useState({ cornerLogo: true, channelChangeStatic: true, reportWatchState: false })
  const [days, setDays] = useState(7)
  const [language, setLanguage] = useState<string | null>('fi')
  const [changes, setChanges] = useState<MenuSettings>({})
  const [hidden, setHidden] = useState(true)
  const [sports, setSports] = useState<SportsSettings>()
  // Taken once at mount, so the age shown grows from 2 hours 5 minutes (7,500,000 ms) instead of
  // being reset by each render.
  const [loadedAt] = useState(() => Date.now() - 7_500_000)
  // The settings come through a promise, so sports is undefined at first and the sports entry
  // below is null until it resolves.
  useEffect(() => {
    createInMemorySportsSettings().get().then(setSports)
  }, [])
  const registerBack = useBack()
  return (
    <View style={styles.screen}>
      <SourceList
        registerBack={registerBack}
        state={{
          sources: {
            assigned: [{ kind: 'demo' }],
            personal,
            current,
            mediaOnly: true,
            notice: null,
            opening: false,
            onOpen: setCurrent,
            // Filters the list as it is at the time of the update, so two removals in a row both
            // hold. An unknown id leaves the entries as they are.
            onRemove: id => setPersonal(old => old.filter(each => each.id !== id)),
            onConnect: () => Promise.reject(new Error('There is no television here.')),
            onEditCategories: () => {},
          },
          media: {
            settings: { enabled: usesMedia },
            servers,
            unavailable: [
              { name: 'Attic', kind: 'reconnect' },
              { name: 'Den', kind: 'unavailable' },
            ],
            onChange: ({ enabled }) => setUsesMedia(enabled),
            onAdd: () => {},
            // Being async, the throw reaches the caller as a rejected promise, and the server
            // stays in the list because the removal comes after it.
            async onDisconnect(id) {
              if (id.startsWith('emby')) throw new Error('There is no television here.')
              setServers(old => old.filter(each => each.id !== id))
            },
            onLibraries: () => {},
            onEditLineup: () => {},
          },
          channels: {
            lineup,
            settings: viewing,
            channels: 37,
            libraries: [
              { serverId: 'a', libraryId: '1', name: 'Old advertisements', kind: 'other', server: 'Den' },
              { serverId: 'a', libraryId: '2', name: 'Films', kind: 'movie', server: 'Den' },
            ],
            // The pane sends a change, not a whole lineup; withChange combines it with the latest
            // lineup, so quick successive changes build on each other.
            onChange: change => setLineup(old => withChange(old, change)),
            onSettings: setViewing,
            onEdit: () => {},
          },
          menu: { menu: resolveMenu(null, changes, TABS), changes, tabs: TABS, onChange: setChanges },
          adult: {
            adult: { hidden, asking: false },
            pinAsk: { value: 'open', asking: false },
            onChange: setHidden,
            onPinAsk: () => {},
          },
          guide: {
            days,
            catalogLoadedAtMs: loadedAt,
            guideLoadedAtMs: loadedAt,
            onDays: setDays,
            // Resolves with a result instead of rejecting, unlike the connect and unlink
            // callbacks: here failure is an ordinary answer.
            onRefresh: async () => 'failed',
          },
          dvr: null,
          audio: { language, onChoose: setLanguage },
          sports: sports ? { settings: sports, onChange: setSports } : null,
          'this-tv': {
            link: { state: 'code', code: 'ABC234' },
            claim: { state: 'offer' },
            onMove: () => {},
            onUnlink: () => Promise.reject(new Error('There is no television here.')),
          },
          about: {},
        }}
      />
    </View>
  )
}

const styles = StyleSheet.create({ screen: { height: u(980) } })
