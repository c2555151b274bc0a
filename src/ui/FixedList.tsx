import { type Ref, useMemo } from 'react'
import { FlatList, type FlatListProps } from 'react-native'

type Props<Item> = Omit<FlatListProps<Item>, 'getItemLayout'> & {
  ref?: Ref<FlatList<Item>>
  /** From one row to the next. In a horizontal list the rows are its tiles. */
  pitch: number
}

/** A list whose rows are all of one length: they are placed without being measured, and focus can be sent to any. */
export function FixedList<Item>({ pitch, ...list }: Props<Item>) {
  const layout = useMemo(
    () => (_: unknown, index: number) => ({ index, length: pitch, offset: pitch * index }),
    [pitch],
  )
  return (
    <FlatList
      onScrollToIndexFailed={nothing}
      // A detached row can't take the focus.
      removeClippedSubviews={false}
      showsHorizontalScrollIndicator={false}
      showsVerticalScrollIndicator={false}
      {...list}
      getItemLayout={layout}
    />
  )
}

function nothing(): void {}
