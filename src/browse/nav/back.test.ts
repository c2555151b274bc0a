import { expect, test } from 'vitest'
import type { MenuTab } from '../../household/menu'
import { backFrom } from './back'
import { firstNav, navAfter } from './state'

const menu = { tabs: ['home', 'live'] as MenuTab[], start: 'home' as const, hidden: false, canChange: true }
const onLive = { selectedTab: 'live', shown: 'live', railShown: true, category: 3 } as const

test.each([
  {
    from: 'a channel',
    focused: 'item:live-3-9',
    inChannels: true,
    move: { type: 'focus', key: 'item:live-category-3' },
  },
  {
    from: 'a category',
    focused: 'item:live-category-3',
    move: { type: 'focus', key: 'rail:live', showRail: true },
  },
  { from: 'another tab than the first', focused: 'rail:live', move: { type: 'go-to-start' } },
  { from: 'the first tab', focused: 'rail:home', nav: firstNav(menu, 0), move: { type: 'leave' } },
  {
    from: 'a screen whose rail is hidden',
    focused: 'rail:live',
    nav: { ...onLive, railShown: false },
    move: { type: 'focus', key: 'rail:live', showRail: true },
  },
])('Back from $from', ({ focused, inChannels = false, nav = onLive, move }) => {
  expect(backFrom({ nav, start: 'home', focused, inChannels })).toEqual(move)
})

test('a tab pressed later overtakes the one whose content is still being drawn', () => {
  let nav = firstNav(menu, 0)
  nav = navAfter(nav, { type: 'select-tab', tab: 'live' })
  nav = navAfter(nav, { type: 'select-tab', tab: 'home' })
  nav = navAfter(nav, { type: 'show-tab', tab: 'live' })
  expect(nav).toMatchObject({ selectedTab: 'home', shown: 'home' })
})

test('a menu that loses the shown tab goes to its start, and any other change stays', () => {
  const change = { type: 'menu-changed', startChanged: false, focusInContent: false } as const
  expect(navAfter(onLive, { ...change, menu })).toEqual(onLive)
  expect(navAfter(onLive, { ...change, menu: { ...menu, tabs: ['home'] } })).toMatchObject({ shown: 'home' })
})
