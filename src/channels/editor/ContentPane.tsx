/*
 * Shows the genres and decades of one content as switches, with a row above them that leads on to
 * its titles. Whether the content belongs to a channel or to a time block makes no difference
 * here: it comes in as `content`, and a press goes out through `onChange` as an addition or a
 * removal. The switches follow the content handed in, so they turn only when the owner passes a
 * changed one.
 */
import type { MediaCatalog } from '../../media/records'
import type { ViewsByKey } from '../../ui/glass/viewsByKey'
import { ActionRow } from '../../ui/rows/ActionRow'
import { Panel } from '../../ui/rows/Panel'
import { PaneText } from '../../ui/rows/PaneText'
import { SwitchRow } from '../../ui/rows/SwitchRow'
import { CHANNEL_GENRES, catalogDecades } from '../choices'
import type { ContentPart } from '../edits'
import type { ChannelContent } from '../lineup'
import { FIRST } from './panes'
import { decadeName } from './words'

export type ContentProps = {
  /** null while the libraries load. */
  catalog: MediaCatalog | null
  content: ChannelContent
  views: ViewsByKey
  onChange(kind: 'add' | 'remove', part: ContentPart): void
}

/** What a channel, or one of its time blocks, plays. */
export function ContentPane({ catalog, content, views, onChange, onTitles }: ContentProps & { onTitles(): void }) {
  // A content may leave out any of the three lists; a missing one counts as empty.
  const { genres = [], decades = [], include = [] } = content
  const known = catalog ? catalogDecades(catalog) : []
  // Decades already chosen stay on show even if no title in the catalog has them, or the catalog
  // is still null, so they can be switched off. Known 1980 and 1990 with 1990 and 1950 chosen give
  // 1950, 1980, 1990.
  const shown = [...new Set([...known, ...decades])].sort((a, b) => a - b)
  // Returns the press handler: a switch that was on when drawn removes its part, one that was off
  // adds it.
  const flip = (isOn: boolean, part: ContentPart) => () => onChange(isOn ? 'remove' : 'add', part)
  return (
    <>
      <PaneText>It plays the titles you add, and everything that matches its genres and decades.</PaneText>
      <Panel>
        <ActionRow ref={views.ref(FIRST)} title="Titles" line={titlesLine(include.length)} onPress={onTitles} />
      </Panel>
      <PaneText kind="heading">Genres</PaneText>
      <PaneText>{genres.join(' · ') || 'Any genre'}</PaneText>
      <Panel>
        {[...new Set([...CHANNEL_GENRES, ...genres])].map(genre => {
          // Genres of the content that are not among the standard ones come after those, each with
          // a switch of its own.
          const isOn = genres.includes(genre)
          return <SwitchRow key={genre} label={genre} on={isOn} onPress={flip(isOn, { kind: 'genre', genre })} />
        })}
      </Panel>
      <PaneText kind="heading">Decades</PaneText>
      <PaneText>
        {catalog ? decades.map(decadeName).join(' · ') || 'Any decade' : 'Your libraries are still loading'}
      </PaneText>
      {shown.length > 0 && (
        <Panel>
          {shown.map(decade => {
            const isOn = decades.includes(decade)
            return (
              <SwitchRow
                key={decade}
                label={decadeName(decade)}
                accessibilityLabel={`The ${decadeName(decade)}`}
                on={isOn}
                onPress={flip(isOn, { kind: 'decade', decade })}
              />
            )
          })}
        </Panel>
      )}
    </>
  )
}

function titlesLine(count: number): string {
  if (count === 0) return 'Add or remove movies and shows'
  return count === 1 ? '1 title added' : `${count} titles added`
}
