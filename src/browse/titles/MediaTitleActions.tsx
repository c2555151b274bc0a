/*
 * Lays out the actions of a media server title: progress, Play, restart, watched mark, heart and
 * trailer. A film and a series share this code, and the presence of episodes tells them apart: a
 * film is judged by its own watch record, a series by the marks of its episodes. Each button
 * reports its focus to the page under the 'actions' row. useLastAction is also used by the season
 * page, to keep its restart button in place.
 */
import { type ReactNode, useContext, useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { MediaTitles } from '../../media/records'
import { Icon } from '../../ui/Icon'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { KeyGuide, useFocusAt } from '../focus/context'
import { contentKeyOf, isContentKey } from '../keys'
import type { TitleActionsProps } from './actions'
import { ButtonRow, TitleButton } from './TitleButton'
import { useTitleFocus } from './TitleScroll'
import { TrailerButton } from './TrailerButton'
import { WatchedButton } from './WatchedButton'
import { useTitleWatch, type Watch, WatchMarksContext, watchedIn, watchedPercent, watchWords } from './watch'

type Props = TitleActionsProps & {
  titles: MediaTitles
  url: string
  heart: ReactNode
  onOutsideTrailer: (() => void) | undefined
}

/** The buttons of a film or series of a media server, which remembers how far it was watched. */
export function MediaTitleActions(props: Props) {
  const { titles, url, episodes, onPlay, runtimeMinutes } = props
  const focus = useTitleFocus()
  const marks = useContext(WatchMarksContext)
  const watch = useTitleWatch(url, props.watch)
  // A series counts as watched by its episodes and the shared marks; a film by its own record,
  // where a missing record means unwatched.
  const watched = episodes ? watchedIn(episodes, marks) : watch?.watched === true
  // A film resumes only while unwatched and begun: progress above 0 gives Resume, but the same
  // progress on a watched film gives Play. For a series the caller has decided already.
  const resumes = episodes ? props.resumes === true : !watched && (watch?.progress ?? 0) > 0
  const hasTrailer = useServerTrailer(titles, url)
  const restartKept = useLastAction('title-restart')
  // Returns a handler for one button, so that the page remembers which action of the row had the
  // focus.
  const take = (key: string) => () => focus('actions', key)
  // The server's own trailer goes first; the outside one is the fallback, and with neither the
  // button is left out.
  const playTrailer = hasTrailer ? props.onTrailer : props.onOutsideTrailer
  // Stays undefined for a film, whose watched button is then still shown, since undefined?.length
  // is not 0. A series without episodes gives an empty list and loses the button, having nothing
  // to mark.
  const covers = episodes?.map(({ descriptor }) => descriptor.url)
  return (
    <View style={styles.actions}>
      {!episodes && <TitleProgress watch={watch} runtimeMinutes={runtimeMinutes} />}
      {onPlay && (
        // As wide as the row below, whose last buttons lie under nothing here: Up would pass by and leave the page.
        <KeyGuide to="title-play">
          <ButtonRow>
            <TitleButton
              primary
              itemKey="title-play"
              icon="play"
              label={resumes ? 'Resume' : 'Play'}
              detail={props.playDetail}
              onFocus={take('title-play')}
              onPress={() => onPlay(false)}
            />
            {!episodes && (resumes || restartKept) && (
              <TitleButton
                itemKey="title-restart"
                icon="skip-back"
                label="Start from the beginning"
                onFocus={take('title-restart')}
                onPress={() => onPlay(true)}
              />
            )}
          </ButtonRow>
        </KeyGuide>
      )}
      <ButtonRow>
        {covers?.length !== 0 && (
          <WatchedButton
            itemKey="title-watched"
            url={url}
            watched={watched}
            titles={titles}
            {...(covers && { covers, episodes: covers.length })}
            onFocus={take('title-watched')}
          />
        )}
        {props.heart}
        {playTrailer && <TrailerButton onPress={playTrailer} />}
      </ButtonRow>
    </View>
  )
}

/** Whether this was the action focused last: it must not vanish under the viewer's hand once it has worked. */
export function useLastAction(key: string): boolean {
  const [last, setLast] = useState<string | null>(null)
  const focused = useFocusAt(at => (isContentKey(at) ? contentKeyOf(at) : null))
  // State is set during render, so the comparison with last is what keeps this from looping. Focus
  // on nothing, or on a key that starts with neither title- nor watch-, leaves the earlier action
  // remembered.
  if (focused !== null && focused !== last && /^(title|watch)-/.test(focused)) setLast(focused)
  return last === key
}

function useServerTrailer(titles: MediaTitles, url: string): boolean {
  // Keeps the url that has a trailer and not a plain boolean: when the page moves to another url,
  // the old answer stops matching at once, with no reset needed.
  const [found, setFound] = useState<string>()
  useEffect(() => {
    // Cleared by the cleanup, so an answer that arrives after unmount or a change of url is
    // dropped. A failed request is swallowed and counts as no trailer.
    let current = true
    titles.hasTrailer(url).then(
      has => current && has && setFound(url),
      () => {},
    )
    return () => {
      current = false
    }
  }, [titles, url])
  return found === url
}

type ProgressProps = { watch: Watch | undefined; runtimeMinutes: number | undefined }

function TitleProgress({ watch, runtimeMinutes }: ProgressProps) {
  const sheet = useStyles()
  if (watch?.watched) {
    return (
      <View testID="title-watched" style={styles.progress}>
        <Icon name="check" size={u(26)} />
        <BrandText style={sheet.words}>Watched</BrandText>
      </View>
    )
  }
  const percent = watchedPercent(watch)
  // Nothing is drawn for a film not begun, so there is no empty bar.
  if (percent <= 0) return null
  const words = watchWords(watch, runtimeMinutes)
  return (
    <View style={styles.progress}>
      <View
        testID="title-progress"
        accessibilityRole="progressbar"
        accessibilityValue={{ min: 0, max: 100, now: percent }}
        style={sheet.track}
      >
        <View style={[sheet.seen, { width: `${percent}%` }]} />
      </View>
      {words !== null && <BrandText style={sheet.words}>{words}</BrandText>}
    </View>
  )
}

const styles = StyleSheet.create({
  actions: { gap: u(20) },
  progress: { flexDirection: 'row', alignItems: 'center', gap: u(16), minHeight: u(32) },
})

const useStyles = themedStyles(palette =>
  StyleSheet.create({
    track: { width: u(360), height: u(8), borderRadius: u(4), backgroundColor: palette.outline, overflow: 'hidden' },
    seen: { height: '100%', backgroundColor: palette.ivory },
    words: { color: palette.text, fontFamily: font.medium, fontSize: u(22) },
  }),
)
