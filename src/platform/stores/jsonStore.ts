// The one store under all that the television remembers. It never writes over a value that it could not read: a secure
// store that fails once would otherwise cost a household its sources, favourites and logins.

import { keepStored } from './changes'
import { createExclusive } from './exclusive'
import type { TextPort } from './ports'

export type ValueStore<Value> = {
  /** The stored value, or the default when it cannot be read. */
  get(): Promise<Value>
  /** The stored value. Fails when it cannot be read. */
  load(): Promise<Value>
  /** Writes a whole value. After a `get` that failed, only what the caller changed since reaches the stored value. */
  set(value: Value): Promise<void>
  /** Edits the stored value and answers the new one. An edit that answers the value it was given writes nothing. */
  change(edit: (stored: Value) => Value): Promise<Value>
}

export type TextCodec<Value> = {
  /** Reads outside input: an older version or a broken write may have made it. An empty text gives the default. */
  decode(text: string): Value
  encode(value: Value): string
}

/** Keeps a value as JSON. `decode` gets undefined when nothing usable is stored; null is stored as nothing. */
export function createJsonStore<Value>(
  port: TextPort,
  decode: (stored: unknown) => Value,
  encode: (value: Value) => unknown = value => value,
): ValueStore<Value> {
  return createTextStore(port, {
    decode: text => decode(parsed(text)),
    encode: value => (value === null ? '' : JSON.stringify(encode(value))),
  })
}

export function createTextStore<Value>(port: TextPort, { decode, encode }: TextCodec<Value>): ValueStore<Value> {
  const exclusive = createExclusive()
  // Set while the last reading failed. `known` is what the caller builds on since: the default it was answered, then
  // whatever it set.
  let unread: { known?: Value } | undefined

  const stored = async () => decode((await port.read()) ?? '')

  async function load(): Promise<Value> {
    try {
      const value = await stored()
      unread = undefined
      return value
    } catch (error) {
      unread ??= {}
      throw error
    }
  }

  return {
    load: () => exclusive(load),

    get: () =>
      exclusive(() =>
        load().catch(() => {
          unread = { known: decode('') }
          return decode('')
        }),
      ),

    set: value =>
      exclusive(async () => {
        if (!unread) return port.write(encode(value))
        const kept = await stored()
        if (unread.known === undefined) {
          await port.write(encode(value))
          unread = undefined
        } else {
          await port.write(encode(keepStored(kept, unread.known, value)))
          unread = { known: decode(encode(value)) }
        }
      }),

    change: edit =>
      exclusive(async () => {
        const old = await load()
        const next = edit(old)
        if (next !== old) await port.write(encode(next))
        return next
      }),
  }
}

function parsed(text: string): unknown {
  if (text === '') return undefined
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}
