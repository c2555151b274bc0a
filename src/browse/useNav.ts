// Joins the rules of where the viewer is to React: a pressed tab is marked at once, its content follows when there is
// time for it.

import { startTransition, useCallback, useReducer } from 'react'
import type { Menu, MenuTab } from '../household/menu'
import { firstNav, navAfter } from './nav/state'

export function useNav(menu: Menu, firstCategory: number) {
  const [nav, dispatch] = useReducer(navAfter, undefined, () => firstNav(menu, firstCategory))
  const openTab = useCallback((tab: MenuTab) => {
    dispatch({ type: 'select-tab', tab })
    startTransition(() => dispatch({ type: 'show-tab', tab }))
  }, [])
  return { nav, dispatch, openTab }
}
