// Evenings with films and series: somebody looks for one, watches it, and finds the way back.

import { afterAll, beforeAll, describe, expect, onTestFinished, test } from 'vitest'
import { leaveSettings, openSettings } from '../driver/settings'
import { startTelevision, type Television } from '../driver/television'
import { type Viewer, viewerOf, walkControls } from '../driver/viewer'
import { goToCategory } from '../driver/viewers'

/**
 * Both blocks assign these anew in beforeAll, and the tests of a block share one television.
 * Favourites, history and focus carry over from test to test, so their order matters.
 */
let tv: Television
let viewer: Viewer

describe('a provider with films', () => {
  beforeAll(async () => {
    tv = await startTelevision({ servers: ['xtream'] })
    viewer = viewerOf(tv)
    await tv.watch('xtream')
    await tv.wait('Nothing here')
  })
  // If the television failed to start, there is nothing to stop, and the cleanup must not add an
  // error of its own.
  afterAll(() => tv?.stop())

  test('a thumb quicker than the shelves', async () => {
    await tv.walk('right', 'Series')
    // Both keys are sent from inside the page. Two calls from the test would put a round trip
    // between them, and the shelves could use that time to appear.
    await tv.page.evaluate(async () => {
      await globalThis.kavriRemote?.press('ok')
      await globalThis.kavriRemote?.press('down')
    })
    await viewer.expectFocus(/The Series$/, 'OK and Down at once')
  })

  test('a film far down a category, watched, and back the whole way', async () => {
    const { press, picture, focus } = viewer
    await tv.openTab('Movies')
    await tv.wait('Christmas')
    await press('down', /^The /)
    await press('down*3 right*9', /^Show more /)
    const shelf = await focus()
    // Pictures wait until the focus rests.
    await tv.page.waitForTimeout(1000)
    // The artwork's address is kept here and compared after the way back. That comparison polls,
    // since the picture follows the focus with a delay.
    const behind = await pictureBehind()
    await press('ok', /^The /)
    await press('down*6 right*3', /^The /)
    const film = await focus()
    await press('ok', 'Play')
    await press('ok', 'Pause')
    await picture('full')
    await viewer.leavePicture('Play')
    await picture('window')
    await press('stop', 'Play')
    await press('back', film ?? '')
    await expect.poll(pictureBehind).toBe(behind)
    await press('back', shelf ?? '')
    await press('back', 'Movies')
    expect(tv.errors).toEqual([])
  })

  test('a refresh that moves the categories while a film’s page is open', async () => {
    const { press, focus } = viewer
    await tv.openTab('Movies')
    await press('down', /^The /)
    // Past the shelves that the television composes: some have the names of the provider's own.
    while (!(await tv.texts()).includes('New Releases')) {
      await press('down', /^The /)
      // The loop reads the screen again after every step. While a shelf still glides, the texts
      // could belong to the place before, and the loop would go a row too far.
      await restsInPlace()
    }
    await press('down*2 right*3', /^The /)
    await tv.wait('Action')
    const film = await focus()
    await press('ok', 'Play')

    // The function that comes back tells whether the new order has been seen. If the server had no
    // rearrange, the poll below would get undefined and fail, instead of passing with nothing
    // moved.
    const isSeen = tv.servers.xtream?.server.rearrange?.()
    // Half a day later.
    await tv.page.evaluate(() => {
      // The real clock is kept under another name, as the replacement would otherwise call itself
      // without end. Time still runs, twelve hours ahead.
      const now = Date.now
      Date.now = () => now() + 12 * 3_600_000
    })
    await tv.home()
    await tv.wake()
    await expect.poll(() => isSeen?.()).toBe(true)
    // The poll speaks for the provider's side. These seconds leave the television time to bring
    // the new order to its shelves before Back is pressed.
    await tv.page.waitForTimeout(3000)
    await press('back', film ?? '')
    // Now its neighbour below is the one that was above.
    expect(await tv.texts()).toEqual(expect.arrayContaining(['Action', 'New Releases']))
    expect(tv.errors).toEqual([])
  })

  test('a list that stays open through two refreshes, and loses what is hidden', async () => {
    const { press, focus, picture } = viewer
    await tv.walk('up', 'Movies')
    await press('down*3 right*9', /^Show more /)
    // Three shelves down is where the search starts, so row counts from 3 and at most six more
    // shelves are tried. Each is followed to its end, where the button names its category.
    for (let row = 3; row < 9 && (await focus()) !== 'Show more Comedy'; row++) {
      await press('down right*9', /^Show more /)
    }
    await press('ok', /^The /)
    await press('right down', /^The /)
    const film = await focus()
    await press('ok', 'Play')
    // The film's page lies over the open list during both refreshes. Back must then find the same
    // film with the focus, although the categories moved twice beneath it.
    for (let refreshes = 0; refreshes < 2; refreshes++) {
      const isSeen = tv.servers.xtream?.server.rearrange?.()
      await tv.home()
      await tv.wake(12 * 3_600_000)
      await expect.poll(() => isSeen?.()).toBe(true)
      await tv.page.waitForTimeout(3000)
    }
    await press('back', film ?? '')
    // Far beyond what had been read.
    const further = () => tv.press('down').then(focus)
    // Every poll presses Down once and reads the focus, so it walks the list row by row and stops
    // at this title.
    await expect.poll(further).toBe('The Silent Orchard 5 (1978)')
    await press('back', 'Show more Comedy')
    await press('ok', /^The /)
    const loved = 'The Hidden Witness 5 (2025)'
    const ofComedy = tv.page.getByLabel(loved)
    // Finding the tile once here gives the later count of 0 its meaning: the same locator did
    // match before Comedy was hidden.
    await expect.poll(() => ofComedy.count()).toBe(1)
    await press('ok', 'Play')
    await press('right ok', 'In Favorites')
    await press('back', loved)
    await tv.walk('up', 'Movies')
    await openSettings(tv)
    await tv.press('right')
    await tv.walk('down', /^Edit categories/)
    await tv.press('ok')
    await tv.focusOn('Live')
    await press('right ok', 'Movies')
    await tv.walk('down', 'Comedy, Shown')
    await press('ok', 'Comedy, Hidden')
    await press('back', /^Edit categories/)
    await leaveSettings(tv)
    await expect.poll(() => ofComedy.count()).toBe(0)
    await tv.walk('down', /^The /)
    await press('back', 'Show more Comedy')

    // In no list any more, the film still plays from its heart. That is taken away over the picture.
    await tv.openTab('Favorites')
    await press('down*2', loved)
    await press('ok', 'Pause')
    await picture('full')
    await walkControls(tv, 'right', 'In Favorites')
    await press('ok', 'Add to Favorites')
    await tv.press('stop')
    await tv.wait('No favorites yet')
    // The tile that had the focus is gone with the last favourite, so the focus has to find a new
    // place. It may take a moment, hence the poll.
    await expect.poll(focus).toBe('Channels')
    expect(tv.errors).toEqual([])
  })

  test('a favourite with the focus, whose provider numbers its channels anew overnight', async () => {
    const { press, picture, expectFocus } = viewer
    await goToCategory(tv, 'UK | Kids')
    await press('right ok', 'Pause')
    await picture('full')
    await walkControls(tv, 'right', 'Add to Favorites')
    await press('ok', 'In Favorites')
    await press('stop', 'Orbit Kids HD')
    await tv.openTab('Favorites')
    await press('down*2', 'Orbit Kids HD')
    // The favourite was saved under the old numbering. After the refresh its tile must keep the
    // focus and still open a picture that plays.
    const isSeen = tv.servers.xtream?.server.rearrange?.()
    await tv.home()
    await tv.wake(12 * 3_600_000)
    await expect.poll(() => isSeen?.()).toBe(true)
    await tv.page.waitForTimeout(3000)
    await expectFocus('Orbit Kids HD')
    await press('ok', 'Pause')
    await picture('full')
    await press('stop', 'Orbit Kids HD')
    expect(tv.errors).toEqual([])
  })

  test('a series whose episodes come at the second try, and one that goes on by itself', async () => {
    const { press, picture, expectFocus } = viewer
    await search('distant witness series', /Distant Witness/)
    await press('ok', /Distant Witness/)
    await tv.wait('Couldn’t load this series.')
    // The first request for the episodes fails. OK on the page that reports it asks again, and
    // this time Play appears.
    await press('ok', 'Play')
    await tv.wait('3 seasons')
    await press('back', /Distant Witness/)

    await search('hidden summer series', /Hidden Summer/)
    await press('ok', 'Play')
    await tv.wait('26 seasons')
    await press('down', 'Season 0')
    // The row begins with Season 0, so 23 steps to the right end on Season 23.
    await press('right*23', 'Season 23')
    await press('ok', /^S23E01/)
    await press('right*2', /^S23E03/)
    await press('ok', 'Pause')
    await picture('full')
    // The end of the pattern is fixed, so E3 can't be mistaken for E30 or later.
    await tv.wait(/· E3$/)
    await viewer.skipToEnd()
    await tv.wait(/· E4$/)
    await picture('full')
    // E4 is playing by now, but the focus returns to E03, the episode that was chosen by hand.
    await viewer.leavePicture(/^S23E03/)
    await press('stop back', 'Season 23')
    await press('back', /Hidden Summer/)

    // The 30th of its results is still there after a look at its page.
    await search('christmas', /Christmas/)
    // The first result has the focus already, so 29 steps reach the 30th.
    await press('right*29', /Christmas/)
    await leadsBackToItsPlace()
    await press('up', 'New search')
    // So is one of the shelf below, which was scrolled to.
    await press('down*2', /Christmas.*Series$/)
    await leadsBackToItsPlace()

    await search('little empire series', /Little Empire/)
    await press('ok', 'Add to Favorites')
    // This series has nothing to play, which is why its page opened on Add to Favorites and not on
    // Play.
    await tv.wait('Nothing here')
    await press('back', /Little Empire/)
    await expectFocus(/Little Empire/)
    expect(tv.errors).toEqual([])
  })
})

describe('the demo source', () => {
  beforeAll(async () => {
    tv = await startTelevision()
    viewer = viewerOf(tv)
    await tv.demo()
  })
  afterAll(() => tv?.stop())

  test('Home after an evening: goes on, keeps what is loved, and forgets on request', async () => {
    const { press, picture } = viewer
    await tv.wait('Nothing here')
    await tv.openTab('Series')
    await tv.wait('Popular Series')
    await press('down', 'Harbor Lights')
    await press('ok', 'Play')
    await press('right ok', 'In Favorites')
    await press('left ok', 'Pause')
    await picture('full')
    await viewer.leavePicture('Play')
    await press('stop back', 'Harbor Lights')
    await press('back*2', 'Home')
    await tv.wait('LAST WATCHED · SERIES')
    await press('down', 'Play')
    await press('down', 'Favorites')
    await press('down', 'Harbor Lights')
    await leadsBackToItsPlace()
    await press('up right', 'Continue Watching')
    await press('right', 'Recently Watched')
    // The first OK doesn't clear anything yet: it turns the button into a question.
    await press('ok', 'Clear History?')
    await press('left right ok ok', 'Home')
    await tv.gone('LAST WATCHED')

    // The last favourite, taken away on its own page.
    await tv.openTab('Favorites')
    await tv.wait('Channels')
    await press('down', 'Channels')
    // Series show already: there are no other favourites.
    await press('down', 'Harbor Lights')
    await press('ok', 'Play')
    await press('right ok', 'Add to Favorites')
    // Harbor Lights is no longer a favourite, so Back can't return to its tile and the focus goes
    // to Channels.
    await press('back', 'Channels')
    await tv.wait('No favorites yet')
    await tv.openTab('Home')
    await tv.gone('Favorites')
    expect(tv.errors).toEqual([])
  })

  test('a search from a film’s page', async () => {
    const { press } = viewer
    await tv.openTab('Movies')
    await tv.wait('Random Pick')
    await press('down ok', 'Play')
    await search('zzzz', 'New search')
    await tv.wait('No results for “zzzz”')
    await tv.press('ok')
    await tv.wait('What would you like to watch?')
    // The entry still holds the words of the last search. Selecting them lets the new text replace
    // them, where plain typing would give "zzzzglass".
    await tv.page.keyboard.press('Control+A')
    await tv.page.keyboard.insertText('glass')
    await tv.wait(/^\d+ matches$/)
    await tv.page.keyboard.press('Enter')
    await tv.wait('Movies')
    expect(tv.errors).toEqual([])
  })

  test('a film’s page is still whole after a night', async () => {
    const { press } = viewer
    await openFilm('Saltwind Run')
    await tv.wait('Ada Aldermoor')
    // What it shows is known by now, and known for an hour.
    await press('back', 'Saltwind Run')
    await press('ok', 'Play')
    await tv.wait('Ada Aldermoor')
    await tv.home()
    // Eight hours are well past the hour for which the details are known, and the page stays open
    // throughout. Trailer and cast must still be reachable.
    await tv.wake(8 * 3_600_000)
    await press('right*2', 'Trailer')
    await press('down', /^Ada Aldermoor/)
    expect(tv.errors).toEqual([])
  })

  test('trailers: one plays, one fails, one never comes', async () => {
    const { press, picture } = viewer
    await openFilm('Saltwind Run')
    await press('right*2', 'Trailer')
    await press('ok', 'Pause')
    await picture('full')
    await viewer.skipToEnd()
    await viewer.expectFocus('Trailer', 'the end of the trailer')

    await openFilm('Plan B Wedding')
    await press('right*2 ok', 'Try again')
    await press('back', 'Trailer')

    await openFilm('The Extra Door')
    await press('right*2', 'Trailer')
    // No label is expected here, since this trailer never starts. The page's own button
    // disappearing shows that the player has opened, and Back must still lead out of it.
    await tv.press('ok')
    await tv.gone('Add to Favorites')
    await press('back', 'Trailer')
    // Nobody has watched anything since the history was cleared.
    await tv.openTab('Home')
    await tv.wait('Nothing here')
    expect(tv.errors).toEqual([])
  })

  test('without the control plane every page still stands', async () => {
    await tv.controlPlane.unplug()
    // The tests share the control plane, so it is plugged in again even when this one fails.
    onTestFinished(() => tv.controlPlane.plug())
    await openFilm('The Glass Moon')
    await tv.wait('1987 · Science Fiction')
    expect(tv.errors).toEqual([])
  })
})

/** Looks at the title's page, and finds its tile where it was. */
async function leadsBackToItsPlace(): Promise<void> {
  // The position is part of what is compared, so it may be read only once the shelf stands still.
  await restsInPlace()
  const before = await tv.focused()
  await viewer.press('ok', 'Play')
  await viewer.press('back', before?.label ?? '')
  // Label and frame must both match: the right title at another height or further along the shelf
  // would not do.
  await expect.poll(tv.focused).toEqual(before)
}

/** The address of the artwork that fills the screen behind the shelves. */
const pictureBehind = () =>
  tv.page.evaluate(() => {
    const pictures = [...document.querySelectorAll('img')].filter(({ src }) => src.includes('/backdrop/'))
    // When several backdrops are in the document, the last one counts. With none, the result is
    // undefined.
    return pictures.at(-1)?.src
  })

/** Until the shelf has glided to where it stays. */
async function restsInPlace(): Promise<void> {
  let before: number | undefined
  await expect
    .poll(
      async () => {
        // The earlier reading has to be saved before the new one replaces it. Heights of 412, 380
        // and 380 end the wait at the third reading, 100 ms after the second.
        const last = before
        before = (await tv.focused())?.frame.y
        return before === last
      },
      { interval: 100 },
    )
    .toBe(true)
}

/** From wherever the focus is, through the button beside the clock. */
async function search(words: string, first: string | RegExp): Promise<void> {
  for (let tries = 0; tries < 8 && (await viewer.focus()) !== 'Search'; tries++) {
    const { frame } = (await tv.focused()) ?? {}
    // A focus lower than 60 pixels is among the shelves or on a page, and Back climbs out. At 60
    // or above it is in the top row, where Right leads towards Search. After eight steps the loop
    // gives up, and the wait below fails if Search wasn't reached.
    await viewer.press((frame?.y ?? 0) > 60 ? 'back' : 'right', /./)
  }
  await tv.press('ok')
  await tv.wait('What would you like to watch?')
  await tv.type(words)
  await viewer.expectFocus(first, `searching ${words}`)
}

async function openFilm(name: string): Promise<void> {
  // The name serves as both the words typed and the label of the first result, so a search that
  // puts another title first fails here.
  await search(name, name)
  // Channels show the same films, and stand first.
  if ((await tv.texts()).includes('On TV')) await viewer.press('down', name)
  await viewer.press('ok', 'Play')
}
