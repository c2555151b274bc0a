/*
 * Turns the state of the viewer's channels into the texts that the settings show, and works out
 * which libraries are picked for the breaks. The two text functions need only `lineup` and
 * `channels`, while `isPicked` and `withFlipped` share one comparison by server and library.
 * Nothing is stored or changed here: a new choice comes back as a new list.
 */
import type { Lineup } from '../../channels/lineup'
import type { LineupChange, LineupSettings } from '../../channels/refresh'
import type { ChannelSettings } from '../../household/channelSettings'
import type { MediaLibrary } from '../../media/records'

/** A library that the viewer may pick for the breaks. */
export type CommercialChoice = {
  serverId: string
  libraryId: string
  name: string
  kind: MediaLibrary['kind']
  /** The server's name. */
  server: string
}

export type MyChannelsSection = {
  lineup: LineupSettings
  settings: ChannelSettings
  /** null while they are being built. */
  channels: number | null
  /** null while they are being looked for. */
  libraries: readonly CommercialChoice[] | null
  onChange(change: LineupChange): void
  onSettings(settings: ChannelSettings): void
  onEdit(): void
}

type Built = Pick<MyChannelsSection, 'lineup' | 'channels'>

export function myChannelsSummary({ lineup, channels }: Built): string {
  if (!lineup.enabled) return 'Off'
  return channels === null ? 'Building your channels…' : counted(channels)
}

/**
 * Doesn't look at `enabled`, unlike the summary. With a `count` of 10, 7 channels give "Your
 * libraries fill 7 channels", and 10 give "10 channels".
 */
export function builtLine({ lineup, channels }: Built): string {
  if (channels === null) return 'Building your channels…'
  return channels < lineup.count ? `Your libraries fill ${counted(channels)}` : counted(channels)
}

const counted = (channels: number) => (channels === 1 ? '1 channel' : `${channels} channels`)

type Picked = Lineup['commercialLibraries']

export function isPicked(picked: Picked, library: Picked[number]): boolean {
  return picked.some(isSame(library))
}

/** The picked libraries with this one added, or without it. */
export function withFlipped(picked: Picked, library: Picked[number]): Picked {
  const isThis = isSame(library)
  if (picked.some(isThis)) return picked.filter(each => !isThis(each))
  // Copies the two ids alone, so that a `CommercialChoice` handed in whole doesn't take its name
  // and kind along into the picked list.
  return [...picked, { serverId: library.serverId, libraryId: library.libraryId }]
}

/**
 * Both ids have to match; the same library id on another server counts as another library.
 */
const isSame =
  ({ serverId, libraryId }: Picked[number]) =>
  (other: Picked[number]) =>
    other.serverId === serverId && other.libraryId === libraryId

export const LIBRARY_KINDS: Record<MediaLibrary['kind'], string> = {
  movie: 'Movies',
  series: 'TV shows',
  other: 'Other videos',
}
