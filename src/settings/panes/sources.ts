import { type StoredSource, sameSource } from '../../household/sources'
import { MEDIA_ONLY_SOURCE, type Source } from '../../live/records'
import { sourceLabel } from '../onboarding/sourceLabel'
import { count, joined } from './words'

export type SourcesSection = {
  /** By the operator, whose name they carry. */
  assigned: readonly Source[]
  personal: readonly StoredSource[]
  current: Source | null
  /** The household has media servers, and may watch from them alone. */
  mediaOnly: boolean
  notice: string | null
  /** A source that was chosen here is being opened. */
  opening: boolean
  onOpen(source: Source): void
  onRemove(id: string): void
  /** Rejects with the reason why the source can't be opened. */
  onConnect(source: Source): Promise<unknown>
  onEditCategories?: () => void
}

type Offered = Pick<SourcesSection, 'assigned' | 'personal' | 'current'>

export function sourcesSummary({ assigned, personal, current }: Offered, operator: string): string {
  const amount = assigned.length + personal.length
  const counted = amount > 0 && count(amount, 'source', 'sources')
  if (current?.kind === 'media') return joined(counted || 'No sources yet', 'Watching media servers')
  const watched = current && watchedName(current, { assigned, personal, current }, operator)
  return joined(watched && `Watching ${watched}`, counted) || 'No sources yet'
}

/** None for a source that the household has removed, and still watches. */
function watchedName(current: Source, { assigned, personal }: Offered, operator: string): string | undefined {
  if (assigned.some(source => sameSource(source, current))) return assignedName(current, operator)
  const own = personal.find(({ source }) => sameSource(source, current))
  return own && sourceLabel(own.source)
}

/** Without an operator's own look there is no name to carry. */
function assignedName(source: Source, operator: string): string {
  return operator.trim() || sourceLabel(source)
}

/** What sort of source it is. */
export function kindLabel({ kind }: Source): string {
  switch (kind) {
    case 'demo':
      return 'Invented channels, films and series'
    case 'media':
      return 'No IPTV: Plex, Jellyfin and Emby with My Channels'
    case 'xtream':
      return 'Xtream login'
    case 'm3u':
      return 'M3U link'
  }
}

export type SourceRowState = {
  key: string
  source: Source
  title: string
  tag: string
  watched: boolean
  /** Of a source that the household can take away again. */
  removeId?: string
}

export function sourceRows(section: Offered & { mediaOnly: boolean }, operator: string): SourceRowState[] {
  const { assigned, personal, current, mediaOnly } = section
  const watched = (source: Source) => current !== null && sameSource(source, current)
  const rows: SourceRowState[] = [
    ...assigned.map((source, index) => ({
      key: `assigned ${index}`,
      source,
      title: assignedName(source, operator),
      tag: 'From your provider',
      watched: watched(source),
    })),
    ...personal.map(({ id, source }) => ({
      key: id,
      source,
      title: sourceLabel(source),
      tag: 'Your playlist',
      watched: watched(source),
      removeId: id,
    })),
  ]
  if (mediaOnly || current?.kind === 'media') {
    const source = MEDIA_ONLY_SOURCE
    rows.push({ key: 'media', source, title: sourceLabel(source), tag: 'Your library', watched: watched(source) })
  }
  return rows
}
