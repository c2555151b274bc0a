import type { ReadTurns } from '../../platform/ports/readTurns'
import type { BodyReader } from '../../platform/ports/sourceHttp'
import { artworkUri } from '../../ui/artworkUri'
import { isAdultCategoryName } from '../adult'
import { readJsonListPieces } from '../jsonList'
import { gatewayReason } from '../networkReason'
import { parsedJson } from '../parsedJson'
import {
  type Catalog,
  type CatalogKind,
  type CatalogLoading,
  type Category,
  type Playable,
  type SeriesItem,
  SourceError,
} from '../records'
import { createSlices } from '../slices'
import { type SourceRequests, unreachable } from '../sourceHttp'
import { apiAddress, streamFolder, type XtreamSource } from './addresses'
import { asRow, idField, nameField, type Row, textField } from './fields'
import type { XtreamAccount } from './login'
import { catalogTitleFacts } from './titleFacts'

const CALLS: Record<CatalogKind, { categories: string; items: string; unnamed: string }> = {
  live: { categories: 'get_live_categories', items: 'get_live_streams', unnamed: 'Live' },
  vod: { categories: 'get_vod_categories', items: 'get_vod_streams', unnamed: 'Movies' },
  series: { categories: 'get_series_categories', items: 'get_series', unnamed: 'Series' },
}

/**
 * A provider's titles by category, one kind after the other. With `onKind` each kind is handed over as soon as it is
 * built and asked for no earlier than that, so that a TV holds the rows of one kind at a time.
 */
export async function loadXtreamCatalog(
  requests: SourceRequests,
  source: XtreamSource,
  { liveExtension }: XtreamAccount,
  turns: ReadTurns,
  { onKind, isKnown = () => false }: CatalogLoading = {},
): Promise<Catalog> {
  async function kindOf<Item extends Playable | SeriesItem>(
    kind: CatalogKind,
    itemOf: (row: Row) => Item | undefined,
  ): Promise<Category<Item>[]> {
    const categories = await loadKind(requests, source, kind, itemOf, turns, isKnown(kind))
    if (!onKind) return categories
    await onKind(kind, categories)
    return []
  }
  return {
    live: await kindOf('live', liveChannel(streamFolder(source, 'live'), liveExtension)),
    vod: await kindOf('vod', film(streamFolder(source, 'movie'))),
    series: await kindOf('series', seriesItem),
  }
}

// A function of its own, so that the provider's rows are gone before the kind is handed over.
async function loadKind<Item extends Playable | SeriesItem>(
  requests: SourceRequests,
  source: XtreamSource,
  kind: CatalogKind,
  itemOf: (row: Row) => Item | undefined,
  turns: ReadTurns,
  isKnown: boolean,
): Promise<Category<Item>[]> {
  const lists = await loadLists(requests, source, kind, turns, isKnown)
  return lists ? xtreamCategories(lists, itemOf, CALLS[kind].unnamed, turns) : []
}

type Lists = { categories: unknown[]; items: unknown[] }

async function loadLists(
  { request, requestLarge }: SourceRequests,
  source: XtreamSource,
  kind: CatalogKind,
  turns: ReadTurns,
  isKnown: boolean,
): Promise<Lists | undefined> {
  const calls = CALLS[kind]
  const itemsAnswer = requestLarge(apiAddress(source, calls.items), (status, reader) =>
    readItems(status, reader, turns),
  )
  // The categories may fail first, and then nobody waits for the items.
  itemsAnswer.catch(() => {})
  const { status, body } = await request(apiAddress(source, calls.categories))
  const categories = parsedJson(body)
  if (!Array.isArray(categories) && isBusy(status)) throw unreachable(gatewayReason(body))
  if (kind === 'live' && categories === undefined) {
    throw new SourceError('parse', 'Xtream categories were not JSON.')
  }
  const items = await itemsAnswer
  if (Array.isArray(categories) && items.kind === 'list') return { categories, items: items.rows }
  // Accounts without films or series answer all sorts of things in their place, some of them a server error each time.
  if (kind !== 'live') {
    const isFaulty = items.isFaulty || (!Array.isArray(categories) && isFault(status, body))
    if (isKnown && isFaulty) throw unreachable()
    return undefined
  }
  throw new SourceError(
    'parse',
    items.kind === 'not-json' ? 'Xtream streams were not JSON.' : 'Xtream catalog was not a list.',
  )
}

async function readItems(status: number, reader: BodyReader, turns: ReadTurns) {
  let head = ''
  const next = async () => {
    const piece = await reader.next()
    if (piece && head.length < HEAD_CHARS) head += piece.slice(0, HEAD_CHARS)
    return piece
  }
  const answer = await readJsonListPieces({ next }, turns)
  if (answer.kind !== 'list' && isBusy(status)) throw unreachable(gatewayReason(head))
  return { ...answer, isFaulty: answer.kind !== 'list' && isFault(status, head) }
}

/** More than a gateway's one line, which is all that a reason is read from. */
const HEAD_CHARS = 1024

/** A panel too busy to answer still has its films. Taking that for "none" would empty the stored library. */
const isBusy = (status: number) => status === 429 || status === 502 || status === 503 || status === 504

/** What a panel sends in place of a list when its script fails, or breaks off within it. */
const isFault = (status: number, body: string) => status >= 500 || body.trimStart().startsWith('[')

/** How many rows are cheap enough not to look at the clock. */
const CLOCK_EVERY = 64

async function xtreamCategories<Item extends Playable | SeriesItem>(
  { categories, items }: Lists,
  itemOf: (row: Row) => Item | undefined,
  unnamed: string,
  turns: ReadTurns,
): Promise<Category<Item>[]> {
  const slices = createSlices(turns, CLOCK_EVERY)

  const groups = new Map<string, Row[]>()
  for (const item of items) {
    const row = asRow(item)
    const id = idField(row?.category_id)
    if (!row || id === undefined) continue
    const group = groups.get(id)
    if (group) group.push(row)
    else groups.set(id, [row])
    if (slices.isOver()) await slices.next()
  }

  const built: Category<Item>[] = []
  for (const listed of categories) {
    const category = asRow(listed)
    const id = idField(category?.category_id)
    const group = id === undefined ? undefined : groups.get(id)
    if (!category || !group) continue
    const name = nameField(category.category_name) ?? unnamed
    const titles: Item[] = []
    let adult = isAdultCategoryName(name)
    for (const row of group) {
      const item = itemOf(row)
      if (item) titles.push(item)
      if (row.is_adult === 1 || row.is_adult === '1') adult = true
      if (slices.isOver()) await slices.next()
    }
    if (titles.length > 0) built.push(adult ? { name, items: titles, adult } : { name, items: titles })
  }
  return built
}

const liveChannel = (folder: string, extension: string) => (row: Row) => {
  const channel = playable(row, id => `${folder}${id}.${extension}`)
  if (channel) channel.descriptor.live = true
  return channel
}

const film = (folder: string) => (row: Row) => {
  const title = playable(row, id => `${folder}${id}.${textField(row.container_extension) ?? 'mp4'}`)
  const metadata = title && catalogTitleFacts(row)
  if (metadata) title.metadata = metadata
  return title
}

function playable(row: Row, addressOf: (id: string) => string): Playable | undefined {
  const name = nameField(row.name)
  const id = idField(row.stream_id)
  if (name === undefined || id === undefined) return undefined
  const title: Playable = { id, name, descriptor: { url: addressOf(id) } }
  const artworkUrl = artworkUri(textField(row.stream_icon))
  if (artworkUrl) title.artworkUrl = artworkUrl
  const guideId = nameField(row.epg_channel_id)
  if (guideId) title.guideId = guideId
  return title
}

function seriesItem(row: Row): SeriesItem | undefined {
  const name = nameField(row.name)
  const seriesId = idField(row.series_id)
  if (name === undefined || seriesId === undefined) return undefined
  const series: SeriesItem = { name, seriesId }
  const artworkUrl = artworkUri(textField(row.cover))
  if (artworkUrl) series.artworkUrl = artworkUrl
  const metadata = catalogTitleFacts(row)
  if (metadata) series.metadata = metadata
  return series
}
