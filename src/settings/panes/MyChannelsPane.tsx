/*
 * Draws the switch for My Channels and, while it is on, the choices that shape the lineup. Presses
 * go out in two ways: `onChange` gets just the lineup field that changed, while `onSettings` gets
 * a full copy of the viewing settings with one flipped. Nothing is kept in local state, so
 * switching off unmounts the choices and switching on draws them again from the props.
 */
import { channelCounts } from '../../channels/counts'
import type { ChannelSettings } from '../../household/channelSettings'
import { ActionRow } from '../../ui/rows/ActionRow'
import { ChoiceBar } from '../../ui/rows/ChoiceBar'
import { Panel } from '../../ui/rows/Panel'
import { PaneText } from '../../ui/rows/PaneText'
import { SwitchRow } from '../../ui/rows/SwitchRow'
import { builtLine, isPicked, LIBRARY_KINDS, type MyChannelsSection, withFlipped } from './myChannels'
import type { PaneProps } from './pane'

/**
 * Each id is the number itself, so choosing 30 for TV sends `{ seriesCount: 30 }` without any
 * parsing.
 */
const COUNTS = [10, 20, 30, 40, 50, 60, 70, 80, 90, 100]
/**
 * `what` goes into the accessibility label only, as in "30 TV channels". Both bars show the bare
 * number, so the label is what tells them apart when read aloud.
 */
const countsOf = (what: string) =>
  COUNTS.map(id => ({ id, label: String(id), accessibilityLabel: `${id} ${what} channels` }))
const TV_COUNTS = countsOf('TV')
const MOVIE_COUNTS = countsOf('movie')
/**
 * `as const` keeps the ids as the literals 'random' and 'binge'. Without it they would widen to
 * `string`, and the compiler could no longer check the chosen order.
 */
const ORDERS = [
  { id: 'random', label: 'Random' },
  { id: 'binge', label: 'Binge' },
] as const

/**
 * The rows in the order they are drawn. `name` is both the field that a switch reads and the one
 * it flips, so a new entry needs a field of `ChannelSettings` that is a plain boolean.
 */
const VIEWING: readonly { name: keyof ChannelSettings; label: string; hint: string }[] = [
  { name: 'cornerLogo', label: 'Corner logo', hint: 'The channel logo, for 10 seconds after a change' },
  { name: 'channelChangeStatic', label: 'Channel-change static', hint: 'A burst of static between channels' },
  {
    name: 'reportWatchState',
    label: 'Report watch state',
    hint: 'Mark what you watch on a channel as watched on the server',
  },
]

export function MyChannelsPane(props: MyChannelsSection & PaneProps) {
  const { lineup, onChange, firstRef } = props
  return (
    <>
      <Panel>
        <SwitchRow
          ref={firstRef}
          label="My Channels"
          accessibilityLabel="My Channels switch"
          hint="Channels from your media servers, playing all day"
          on={lineup.enabled}
          onPress={() => onChange({ enabled: !lineup.enabled })}
        />
      </Panel>
      {lineup.enabled && <Choices {...props} />}
    </>
  )
}

/**
 * Missing lists change what is drawn. While `channels` is null there is no "Edit lineup" row, and
 * without libraries their panel is left out and `librariesLine` tells why. A library's key joins
 * the server id and the library id, so that two servers may use the same library id.
 */
function Choices({ lineup, settings, channels, libraries, onChange, onSettings, onEdit }: MyChannelsSection) {
  const { series, movie } = channelCounts(lineup)
  const { breaksInside, commercialLibraries } = lineup
  return (
    <>
      <PaneText>{builtLine({ lineup, channels })}</PaneText>
      {channels !== null && (
        <Panel>
          <ActionRow title="Edit lineup" line="Rename, reorder, hide or make channels" onPress={onEdit} />
        </Panel>
      )}
      <ChoiceBar
        label="TV channels"
        choices={TV_COUNTS}
        chosen={series}
        onChoose={seriesCount => onChange({ seriesCount })}
      />
      <ChoiceBar
        label="Movie channels"
        choices={MOVIE_COUNTS}
        chosen={movie}
        onChoose={movieCount => onChange({ movieCount })}
      />
      <ChoiceBar label="Order" choices={ORDERS} chosen={lineup.order} onChoose={order => onChange({ order })} />
      <Panel>
        <SwitchRow
          label="Breaks inside programmes"
          hint="Commercials every 12 to 15 minutes"
          on={breaksInside}
          onPress={() => onChange({ breaksInside: !breaksInside })}
        />
        {VIEWING.map(({ name, label, hint }) => (
          <SwitchRow
            key={name}
            label={label}
            hint={hint}
            on={settings[name]}
            onPress={() => onSettings({ ...settings, [name]: !settings[name] })}
          />
        ))}
      </Panel>
      <PaneText kind="heading">Commercial libraries</PaneText>
      <PaneText>{librariesLine(libraries?.length)}</PaneText>
      {libraries && libraries.length > 0 && (
        <Panel>
          {libraries.map(library => (
            <SwitchRow
              key={`${library.serverId} ${library.libraryId}`}
              label={library.name}
              hint={`${LIBRARY_KINDS[library.kind]} · ${library.server}`}
              on={isPicked(commercialLibraries, library)}
              onPress={() => onChange({ commercialLibraries: withFlipped(commercialLibraries, library) })}
            />
          ))}
        </Panel>
      )}
    </>
  )
}

/**
 * Tells a list that hasn't come yet from one that is empty: the caller's `?.` gives `undefined`
 * without a list, while an empty list gives 0. So `undefined` reads as still searching, 0 as no
 * libraries to choose from, and 2 as videos for the breaks.
 */
function librariesLine(count: number | undefined): string {
  if (count === undefined) return 'Finding your libraries…'
  return count > 0 ? 'Videos under 3 minutes play in the breaks' : 'Commercials come from Plex libraries for now.'
}
