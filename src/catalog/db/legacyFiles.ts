// Catalogues as versions before the database kept them: files of 2000 items each. They are imported once and removed.

import { CATALOG_KINDS, type CatalogKind, type Category } from '../../live/records'
import { isOneOf } from '../../platform/stores/shapes'
import type { CatalogItem } from '../titles'
import type { CatalogWriter } from './writer'

/** The file cache. Where it can't remove a file, the file is emptied. */
export type LegacyFilePort = {
  read(key: string): Promise<string | null>
  write(key: string, text: string): Promise<void>
  remove?(key: string): Promise<void>
}

export type LegacyCatalogFiles = ReturnType<typeof legacyCatalogFiles>

const INDEX = 'catalog-index'
const PIECE_ITEMS = 2000

export function legacyCatalogFiles(files: LegacyFilePort) {
  // A port without `remove` leaves an empty text behind, so readers here must take an empty file
  // for a missing one.
  const removeFile = (key: string) => (files.remove ? files.remove(key) : files.write(key, ''))

  // An index that is missing or no array gives no keys, and entries that are not strings are
  // dropped.
  async function indexedKeys(): Promise<string[]> {
    const keys = parsed(await files.read(INDEX))
    return Array.isArray(keys) ? keys.filter(key => typeof key === 'string') : []
  }

  async function forget(key: string): Promise<void> {
    const count = await pieceCount(key)
    // With a known count exactly that many pieces go. Without one, the loop stops at the first
    // piece that has no text.
    for (let piece = 0; count === null ? await hasText(`${key}#${piece}`) : piece < count; piece++) {
      await removeFile(`${key}#${piece}`)
    }
    await removeFile(`${key}:at`)
    // The header goes last: while it stands, a removal that was cut short can still learn the
    // number of pieces from it.
    await removeFile(`${key}:header`)
  }

  /** null when the header does not tell, and the pieces must be looked for. */
  async function pieceCount(key: string): Promise<number | null> {
    // A failed read must not look like a missing header, which means 0 pieces. The word is no
    // JSON, so it ends as null and the pieces are looked for.
    const text = await files.read(`${key}:header`).catch(() => 'unreadable')
    if (!text) return 0
    const pieces = (parsed(text) as { pieces?: unknown } | null)?.pieces
    return isCount(pieces) ? pieces : null
  }

  async function hasText(key: string): Promise<boolean> {
    return !!(await files.read(key).catch(() => null))
  }

  return {
    /** Writes the key's catalogue and answers when it was loaded. null, perhaps halfway, when its files are unusable. */
    async readInto(key: string, writer: Pick<CatalogWriter, 'write'>): Promise<number | null> {
      const found = await readHeader(files, key).catch(() => null)
      if (!found) return null
      const { loadedAtMs, shelves, total } = found
      const items = createItemReader(files, key, total)
      // Items can only be taken forwards, so this order must be the one in which the shelves lie.
      // `readHeader` has made sure of it.
      for (const kind of CATALOG_KINDS) {
        const categories: Category[] = []
        // `kind` and the number of items are taken off. Whatever else a shelf says, such as
        // `adult`, goes into the category.
        for (const { kind: _, items: count, ...category } of shelves.filter(shelf => shelf.kind === kind)) {
          const taken = await items.take(count, kind)
          if (!taken) return null
          categories.push({ ...category, items: taken })
        }
        // A failing writer rejects the whole call, while unusable files answer null.
        await writer.write(kind, categories)
      }
      return loadedAtMs
    },

    async remove(key: string): Promise<void> {
      const keys = await indexedKeys()
      if (!keys.includes(key)) return
      await forget(key)
      // The index changes only after the files are gone, so a removal that fails midway can be
      // asked for again.
      const rest = keys.filter(other => other !== key)
      await (rest.length > 0 ? files.write(INDEX, JSON.stringify(rest)) : removeFile(INDEX))
    },

    async removeAll(): Promise<void> {
      for (const key of await indexedKeys()) await forget(key)
      await removeFile(INDEX)
    },
  }
}

type Shelf = { name: string; kind: CatalogKind; items: number }

async function readHeader(
  files: LegacyFilePort,
  key: string,
): Promise<{ loadedAtMs: number; shelves: Shelf[]; total: number } | null> {
  const at = await files.read(`${key}:at`)
  const header = parsed(await files.read(`${key}:header`)) as Record<string, unknown> | null
  // An empty time is refused by itself, as `Number('')` would be 0 and pass for a time.
  if (!at || !Number.isFinite(Number(at)) || header?.version !== 2) return null
  const { pieces, shelves } = header
  if (!isCount(pieces) || !Array.isArray(shelves) || !shelves.every(isShelf)) return null
  // Neighbours may be of the same kind, but none may go back to an earlier one in `CATALOG_KINDS`.
  const inOrder = shelves.every((shelf, i) => {
    const next = shelves[i + 1]
    return !next || CATALOG_KINDS.indexOf(shelf.kind) <= CATALOG_KINDS.indexOf(next.kind)
  })
  const total = shelves.reduce((sum, { items }) => sum + items, 0)
  // 2002 items need 2 pieces, 2000 need 1 and none need 0.
  if (!inOrder || pieces !== Math.ceil(total / PIECE_ITEMS)) return null
  return { loadedAtMs: Number(at), shelves, total }
}

/** Takes the items one after another, reading each piece when the one before is used up. */
function createItemReader(files: LegacyFilePort, key: string, total: number) {
  let piece: unknown[] = []
  let used = 0
  let nextPiece = 0

  async function readNext(): Promise<boolean> {
    const items = parsed(await files.read(`${key}#${nextPiece}`).catch(() => null))
    // Each piece must have exactly its share: of 2002 items the first has 2000 and the second 2.
    // One that is too short would shift all items after it into the wrong shelves.
    if (!Array.isArray(items) || items.length !== Math.min(PIECE_ITEMS, total - nextPiece * PIECE_ITEMS)) return false
    // Lets the remote through between pieces.
    if (nextPiece > 0) await new Promise<void>(resolve => setTimeout(resolve, 0))
    piece = items
    used = 0
    nextPiece += 1
    return true
  }

  return {
    // A shelf may reach over pieces. With 1999 used of 2000, taking 2 gets one item here and one
    // from the next piece. A count of 0 reads nothing and answers an empty list.
    async take(count: number, kind: CatalogKind): Promise<CatalogItem[] | null> {
      const taken: CatalogItem[] = []
      while (taken.length < count) {
        if (used === piece.length && !(await readNext())) return null
        const more = piece.slice(used, used + count - taken.length)
        // One item of the wrong shape makes the whole take fail, and with it the import.
        if (!more.every(item => isItem(item, kind))) return null
        used += more.length
        for (const item of more) taken.push(item as CatalogItem)
      }
      return taken
    },
  }
}

function isShelf(value: unknown): value is Shelf {
  const { name, kind, items } = (value ?? {}) as Partial<Record<keyof Shelf, unknown>>
  return typeof name === 'string' && isOneOf(CATALOG_KINDS, kind) && isCount(items)
}

function isItem(value: unknown, kind: CatalogKind): boolean {
  const { name, seriesId, descriptor } = (value ?? {}) as { name?: unknown; seriesId?: unknown; descriptor?: unknown }
  if (typeof name !== 'string') return false
  if (kind === 'series') return typeof seriesId === 'string'
  return typeof (descriptor as { url?: unknown } | null | undefined)?.url === 'string'
}

function isCount(value: unknown): value is number {
  return Number.isInteger(value) && (value as number) >= 0
}

/**
 * Missing, empty and damaged texts all become null, so callers need only one check.
 */
function parsed(text: string | null): unknown {
  try {
    return text ? JSON.parse(text) : null
  } catch {
    return null
  }
}
