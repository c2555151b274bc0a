import { expect, test } from 'vitest'
import { entriesFor } from './entries'

const live = { shown: 'live', selectedCategory: 2, lastContent: null } as const

test.each([
  {
    when: 'a channel was watched before',
    registered: ['item:live-category-2', 'item:live-2-0', 'item:live-2-7'],
    lastChannel: 'live-2-7',
    entries: { content: 'item:live-category-2', categories: 'item:live-category-2', channels: 'item:live-2-7' },
  },
  {
    when: 'that channel is not drawn',
    registered: ['item:live-category-2', 'item:live-2-0'],
    lastChannel: 'live-2-7',
    entries: { content: 'item:live-category-2', categories: 'item:live-category-2', channels: 'item:live-2-0' },
  },
  {
    when: 'the selected category is not drawn',
    registered: ['rail:live', 'item:live-category-0'],
    lastChannel: undefined,
    entries: { content: 'item:live-category-0', categories: null, channels: null },
  },
  {
    when: 'nothing is drawn',
    registered: ['rail:live'],
    lastChannel: undefined,
    entries: { content: null, categories: null, channels: null },
  },
])('$when', ({ registered, lastChannel, entries }) => {
  expect(entriesFor({ ...live, registered: new Set(registered), lastChannel, firstChannel: 'live-2-0' })).toEqual(
    entries,
  )
})
