/*
 * Lets the viewer search the movies and shows of the catalog and add them to a content or take
 * them out. Typing filters the titles, the matches are cut into rows, and a list draws each row as
 * posters. The content handed in decides which are checked; a press sends one change out through
 * `onChange`, and the check mark follows when the new content arrives. While there are no titles
 * to show, a single row says why.
 */
import { useCallback, useDeferredValue, useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { normalizeSearchText } from '../../catalog/search'
import { FixedList } from '../../ui/FixedList'
import { useFocusScroll } from '../../ui/glass/focusScroll'
import { GlassField } from '../../ui/glass/GlassField'
import { keyWords } from '../../ui/keyWords'
import { ActionRow } from '../../ui/rows/ActionRow'
import { Panel } from '../../ui/rows/Panel'
import { PaneText } from '../../ui/rows/PaneText'
import { u } from '../../ui/theme/layout'
import { useStableCallbacks } from '../../ui/useStableCallbacks'
import { type TitleChoice, takenBy, titleChoices } from '../choices'
import type { ContentProps } from './ContentPane'
import { FIRST } from './panes'
import { Line } from './Rows'
import { rowsOf } from './rowsOf'
import { type PosterOf, TitlePoster } from './TitlePoster'
import { matching } from './titleSearch'

/**
 * A poster of 264, the name with 10 + 26 and the facts with 24 make 324. The remaining 36 match
 * the gap between posters in a row.
 */
const ROW_HEIGHT = u(360)

/** Every film and show of the libraries, to be added or taken out. */
export function TitlesPane({ catalog, views, ...props }: ContentProps & { posterOf?: PosterOf | undefined }) {
  // Null while loading and a catalog without titles both give an empty list; only the text below
  // tells them apart.
  const choices = useMemo(() => (catalog ? titleChoices(catalog) : []), [catalog])
  if (choices.length > 0) return <Titles choices={choices} views={views} {...props} />
  const [text, label] = catalog
    ? ['Your libraries have no movies or shows to play yet', 'No titles']
    : ['Your libraries are still loading', 'Libraries loading']
  return (
    <Panel>
      <ActionRow ref={views.ref(FIRST)} title={text} accessibilityLabel={label} />
    </Panel>
  )
}

type TitlesProps = Omit<ContentProps, 'catalog'> & { choices: TitleChoice[]; posterOf?: PosterOf | undefined }

/**
 * Mounted only once there are titles, so the search text starts out empty then.
 */
function Titles({ choices, content, views, posterOf, onChange }: TitlesProps) {
  const [query, setQuery] = useState('')
  // Names are normalised once per set of choices and not again at each key press.
  const searched = useMemo(
    () => choices.map(choice => ({ choice, words: normalizeSearchText(choice.name) })),
    [choices],
  )
  const found = useMemo(() => matching(searched, query), [searched, query])
  const rows = useMemo(() => rowsOf(found), [found])
  // A new test function for each content. It makes the list draw its rows again, but posters whose
  // own `isOn` stays the same are skipped by their `memo`.
  const isOn = useMemo(() => takenBy(content), [content])
  const { scrollToIndex, ...scrolls } = useFocusScroll<TitleChoice[]>()
  // Both go to every poster, so they have to stay the same functions from render to render.
  const { flip, show } = useStableCallbacks({
    // By itself the list moves just as far as the poster reaches, and cuts off the name under it.
    show: (index: number) => scrollToIndex({ index, viewPosition: 0.5, animated: true }),
    // The direction is decided at the press: a title that is on is removed, any other added.
    flip: (choice: TitleChoice) => onChange(isOn(choice) ? 'remove' : 'add', { kind: 'title', ref: choice.ref }),
  })
  const renderRow = useCallback(
    ({ item, index }: { item: TitleChoice[]; index: number }) => (
      <View style={styles.row}>
        {item.map(choice => (
          <TitlePoster
            key={choice.key}
            choice={choice}
            isOn={isOn(choice)}
            posterOf={posterOf}
            row={index}
            onFocus={show}
            onPress={flip}
          />
        ))}
      </View>
    ),
    [isOn, posterOf, show, flip],
  )
  // The search field carries the key `FIRST`, so it gets the focus when the pane opens. The line
  // below it gets a deferred `isOn`: counting goes through all titles, and the pressed poster need
  // not wait for it.
  return (
    <>
      <Line label="Search">
        <GlassField
          ref={views.ref(FIRST)}
          label="Search titles"
          value={query}
          style={styles.field}
          onChangeText={setQuery}
        />
      </Line>
      <FoundLine query={query.trim()} found={found.length} choices={choices} isOn={useDeferredValue(isOn)} />
      <FixedList
        {...scrolls}
        data={rows}
        renderItem={renderRow}
        keyExtractor={row => row[0]?.key ?? ''}
        pitch={ROW_HEIGHT}
        initialNumToRender={3}
        maxToRenderPerBatch={2}
        windowSize={5}
        style={styles.list}
        contentContainerStyle={styles.content}
      />
    </>
  )
}

type FoundProps = { query: string; found: number; choices: TitleChoice[]; isOn(choice: TitleChoice): boolean }

/**
 * Without a query it tells the totals, with one the number of matches. The query arrives trimmed,
 * so one of spaces alone counts as none.
 */
function FoundLine({ query, found, choices, isOn }: FoundProps) {
  // Counted over all titles and not over the matches, and only again when the titles or the
  // content change.
  const on = useMemo(() => choices.filter(isOn).length, [choices, isOn])
  if (!query) {
    return (
      <PaneText>
        {`${choices.length} movies and shows · ${on} on this channel. ${keyWords.select} adds or removes one.`}
      </PaneText>
    )
  }
  if (found === 0) return <PaneText>{`Nothing matches “${query}”.`}</PaneText>
  return <PaneText>{found === 1 ? '1 match' : `${found} matches`}</PaneText>
}

/** The list cuts off what reaches out of it: the focused poster's shadow does. */
const EDGE = u(44)

/**
 * The negative margin and the padding cancel out for the posters, and leave the shadow room on the
 * left.
 */
const styles = StyleSheet.create({
  field: { flex: 1 },
  list: { flex: 1, marginLeft: -EDGE },
  content: { paddingLeft: EDGE },
  row: { flexDirection: 'row', gap: u(36), height: ROW_HEIGHT },
})
