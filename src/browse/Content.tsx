// What the content area draws, and on which ground: in both lists the first that fits.

import type { ReactNode } from 'react'
import { LiveBackdrop } from './backdrop/Backdrops'
import { LiveDestination } from './live/LiveDestination'
import { MyChannelsDestination } from './live/MyChannelsDestination'
import type { BrowseNav } from './nav/state'
import type { CatalogBrowseProps } from './types'

export type ContentInputs = {
  props: CatalogBrowseProps
  nav: BrowseNav
  /** The channel that the root placed here last. */
  synced: string | null
  /** The key that focus is being brought to. */
  armed: string | null
  /** Answers whether the focused item is one of ours. */
  focusItem(key: string): boolean
  selectCategory(category: number): void
}

type FirstMatch = readonly [when: (inputs: ContentInputs) => boolean, draw: (inputs: ContentInputs) => ReactNode][]

const CONTENTS: FirstMatch = [
  [
    ({ nav }) => nav.shown === 'live',
    ({ props, nav, synced, armed, focusItem, selectCategory }) => (
      <LiveDestination
        {...props}
        category={nav.category}
        onSelectCategory={selectCategory}
        synced={synced}
        armed={armed}
        focusItem={focusItem}
      />
    ),
  ],
  [
    ({ nav }) => nav.shown === 'my-channels',
    ({ props, synced, armed, focusItem }) => (
      <MyChannelsDestination {...props} synced={synced} armed={armed} focusItem={focusItem} />
    ),
  ],
]

const BACKDROPS: FirstMatch = [[() => true, ({ props }) => <LiveBackdrop previewing={props.preview !== null} />]]

export const Content = (inputs: ContentInputs) => firstMatch(CONTENTS, inputs)
export const Backdrop = (inputs: ContentInputs) => firstMatch(BACKDROPS, inputs)

function firstMatch(table: FirstMatch, inputs: ContentInputs): ReactNode {
  return table.find(([when]) => when(inputs))?.[1](inputs)
}
