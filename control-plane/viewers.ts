// Who watches in this household, and the one place that counts wrong PINs.

import { randomUUID } from 'node:crypto'
import { PROFILE_COLOURS, type Profile } from '../src/device/client'
import type { Household, Viewer } from './household'
import { isPin, pinMatches, storedPin } from './pins'
import { Refusal } from './refusal'
import { createTries, type Tries } from './tries'

/** A viewer as a television or a form describes it: outside input, read field by field. */
export type ViewerWish = { name?: unknown; colour?: unknown; kids?: unknown; pinAsk?: unknown; pin?: unknown }

export type Viewers = ReturnType<typeof createViewers>

export function createViewers({ state, save, now }: Household) {
  const wrongPins = new Map<string, Tries>()

  function byId(id: string): Viewer {
    const viewer = state.viewers.find(one => one.id === id)
    if (!viewer) throw new Refusal('rejected')
    return viewer
  }

  return {
    list(): Profile[] {
      return state.viewers.map(profileOf)
    },

    add(wish: ViewerWish): Profile {
      if (wish.pin !== undefined && !isPin(wish.pin)) throw new Refusal('rejected')
      const viewer: Viewer = {
        id: randomUUID(),
        name: '',
        colour: null,
        kids: wish.kids === true,
        ...soundFields(wish),
      }
      if (!viewer.name) throw new Refusal('rejected')
      if (wish.pin !== undefined) viewer.pin = storedPin(wish.pin)
      state.viewers.push(viewer)
      save()
      return profileOf(viewer)
    },

    edit(id: string, wish: ViewerWish): Profile {
      const viewer = byId(id)
      Object.assign(viewer, soundFields(wish))
      save()
      return profileOf(viewer)
    },

    /** At the site only: a child holds the remote. */
    setKids(id: string, kids: boolean): void {
      byId(id).kids = kids
      save()
    },

    /** From a television, where a child may hold the remote: a PIN that is set changes only at the site. */
    setFirstPin(id: string, pin: unknown): void {
      if (byId(id).pin) throw new Refusal('pin-set')
      this.setPin(id, pin)
    },

    /** null takes the PIN away. */
    setPin(id: string, pin: unknown): void {
      const viewer = byId(id)
      if (pin === null) delete viewer.pin
      else if (isPin(pin)) viewer.pin = storedPin(pin)
      else throw new Refusal('rejected')
      wrongPins.delete(id)
      save()
    },

    checkPin(id: string, pin: unknown): boolean {
      const { pin: stored } = byId(id)
      const tries = wrongPins.get(id) ?? createTries(5, 60_000, now)
      wrongPins.set(id, tries)
      tries.check()
      const matches = stored !== undefined && isPin(pin) && pinMatches(pin, stored)
      if (matches) wrongPins.delete(id)
      else tries.note()
      return matches
    },

    remove(id: string): void {
      // Without any viewer a television would have nobody to keep favourites for.
      if (state.viewers.length === 1) throw new Refusal('rejected')
      state.viewers = state.viewers.filter(viewer => viewer.id !== id)
      save()
    },
  }
}

export function profileOf({ pin, ...viewer }: Viewer): Profile {
  return { ...viewer, pinSet: pin !== undefined }
}

/** One unsound field refuses the whole wish, before anything has changed. */
function soundFields({ name, colour, pinAsk }: ViewerWish): Partial<Viewer> {
  const fields: Partial<Viewer> = {}
  if (name !== undefined) {
    if (typeof name !== 'string' || !name.trim() || name.trim().length > 40) throw new Refusal('rejected')
    fields.name = name.trim()
  }
  if (colour !== undefined && colour !== null) {
    fields.colour = PROFILE_COLOURS.find(one => one === colour)
    if (!fields.colour) throw new Refusal('rejected')
  }
  if (pinAsk !== undefined) {
    if (pinAsk !== 'open' && pinAsk !== 'locked') throw new Refusal('rejected')
    fields.pinAsk = pinAsk
  }
  return fields
}
