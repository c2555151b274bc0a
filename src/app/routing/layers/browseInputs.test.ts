/*
 * Checks that browseInputs holds its lists still while the editor of categories is open and
 * catches up once it closes. A root with a made-up household and a clock moved by hand runs the
 * real path from controls to state.
 */
import { expect, test } from 'vitest'
import { shallow } from 'zustand/shallow'
import { settled } from '../../../../test/handClock'
import { createStorage, HOUSEHOLD, rootAtHand, xtream } from '../../../../test/rootAtHand'
import { browseInputs } from './browseInputs'

const source = xtream('tv')
const film = (name: string) => ({ id: name, name, descriptor: { url: `http://tv.example/${name}` } })

test('the screen behind the editor of categories stays as it is drawn until the editor closes', async () => {
  const tv = rootAtHand(createStorage({ 'device-id': '"tv"', 'chosen-source': JSON.stringify(source) }))
  tv.world.bootstrap = () => ({
    ...HOUSEHOLD,
    account: { id: 'household' },
    profiles: [{ id: 'ann', name: 'Ann', kids: false, pinSet: false }],
    assignedSources: [source],
  })
  const vod = ['Drama', 'Comedy'].map(name => ({ name, items: [film(name)] }))
  tv.world.catalog = () => ({ live: [], vod, series: [] })
  await tv.clock.forward(2000)
  const { controls, player } = tv.root
  const inputs = () => browseInputs(tv.store.getState())
  // Playing and stopping the film leaves one entry in the recents, which hiding its category must
  // later remove.
  player.play({ ...film('Comedy'), kind: 'vod', adult: false })
  await settled()
  player.stop()
  await settled()
  controls.openEditor()
  const before = inputs()
  expect(before.recents).toHaveLength(1)
  controls.change('vod', { name: 'Comedy', size: 1 }, 'shown', 'hidden')
  await settled()
  // The comparison is shallow, so the lists must be the very same objects; equal copies would
  // fail.
  expect(shallow(inputs(), before)).toBe(true)
  controls.closeSheet()
  // With the sheet closed the lists are made afresh: Comedy is gone, and its film with it.
  expect(inputs().catalog?.categories('vod')).toMatchObject([{ name: 'Drama' }])
  expect(inputs().recents).toEqual([])
})
