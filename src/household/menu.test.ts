import { expect, test } from 'vitest'
import { type Menu, type MenuSettings, type MenuTab, parseBrandingMenu, resolveMenu } from './menu'

const all: MenuTab[] = ['home', 'live', 'movies', 'series', 'favorites']

type Case = { why: string; branding?: unknown; viewer?: MenuSettings; menu: Partial<Menu> }

test.each<Case>([
  { why: 'nothing is set', menu: { tabs: all, start: 'home', hidden: false, canChange: true } },
  {
    why: 'the viewer hides every tab',
    viewer: { hiddenTabs: all },
    menu: { tabs: ['home'], start: 'home', hidden: false },
  },
  {
    why: 'the operator forbids changes',
    branding: { viewersCanChange: false, hiddenTabs: ['live'], start: 'movies' },
    viewer: { hiddenTabs: [], start: 'series' },
    menu: { tabs: ['home', 'movies', 'series', 'favorites'], start: 'movies', canChange: false },
  },
  {
    why: 'the viewer shows again what the operator hid',
    branding: { hiddenTabs: ['live'], start: 'movies' },
    viewer: { hiddenTabs: [] },
    menu: { tabs: all, start: 'movies' },
  },
  { why: 'the start tab is not available', viewer: { start: 'recordings' }, menu: { start: 'home' } },
  { why: 'the menu would hide on home', viewer: { hideMenu: true }, menu: { start: 'home', hidden: false } },
  {
    why: 'the menu hides elsewhere',
    viewer: { hideMenu: true, start: 'live' },
    menu: { start: 'live', hidden: true },
  },
  { why: 'the branding is damaged', branding: ['live'], menu: { tabs: all, canChange: true } },
])('resolves the menu when $why', ({ branding, viewer, menu }) => {
  expect(resolveMenu(parseBrandingMenu(branding), viewer ?? {})).toMatchObject(menu)
})
