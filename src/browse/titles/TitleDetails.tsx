/*
 * Draws the top of a title page: poster, kind, name, one line of facts, overview and the buttons
 * passed in as children. The title given as a prop supplies a name at once, while useTitleDetail
 * asks for outside facts and lays the title's own facts over them. Bones stand in for facts and
 * overview only while that answer is pending and nothing is known yet. What arrives after such a
 * wait fades in through Reveal; what was there from the start is simply drawn.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { artworkUri } from '../../ui/artworkUri'
import { useFailedPicture } from '../../ui/failedPicture'
import { Bone } from '../../ui/motion/Bone'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { Artwork } from '../tiles/Artwork'
import { type PageTitle, Reveal, useTitleDetail, useWaited } from './detail'
import { detailTitleSize, titleFacts } from './facts'
import { TitleRow } from './TitleScroll'

type Props = {
  title: PageTitle
  posterUrl: string | undefined
  extraFacts?: readonly (string | null)[]
  /** The buttons. */
  children: ReactNode
}

/**
 * Widths of the overview's placeholder bars, as many as the lines the overview may fill. Each
 * width also serves as its bar's React key, so no two may be equal.
 */
const OVERVIEW_LINES = ['100%', '96%', '91%', '62%'] as const

/** The head of a title page: what it is, what is known about it, and what can be done with it. */
export function TitleDetails({ title, posterUrl, extraFacts, children }: Props) {
  const styles = useStyles()
  const { found, status, detail } = useTitleDetail(title)
  // Stays true for as long as this component is mounted once the status has been pending, so the
  // fade is still chosen after the answer is in.
  const waited = useWaited(status)
  // Holds the address that failed rather than a flag, so a different posterUrl is tried afresh.
  const [failedPoster, setFailedPoster] = useFailedPicture()
  const own = artworkUri(posterUrl)
  // A name found outside replaces the given one, and the text size follows the name actually
  // shown: 20 characters give u(84), 18 give u(104).
  const name = found?.title ?? title.name
  const size = detailTitleSize(name)
  const line = titleFacts(detail, extraFacts)
  const pending = status === 'pending'
  return (
    <TitleRow row="actions">
      <View style={styles.details}>
        <Artwork
          placeholder
          fade
          uri={own !== undefined && own !== failedPoster ? own : found?.posterUrl}
          style={styles.poster}
          onUnavailable={() => setFailedPoster(own)}
        />
        <View style={styles.words}>
          <BrandText style={styles.kicker}>{title.kind === 'movie' ? 'FILM' : 'SERIES'}</BrandText>
          <Reveal key={name} when={waited && name !== title.name}>
            <BrandText
              numberOfLines={2}
              style={[styles.name, { fontSize: size, lineHeight: size * 1.04, paddingBottom: size * 0.09 }]}
            >
              {name}
            </BrandText>
          </Reveal>
          {line !== '' ? (
            <Reveal when={waited}>
              <BrandText numberOfLines={1} style={styles.facts}>
                {line}
              </BrandText>
            </Reveal>
          ) : (
            pending && <Bone style={styles.factsBone} />
          )}
          <View style={waited && styles.overviewSlot}>
            {detail.overview ? (
              <Reveal when={waited}>
                <BrandText numberOfLines={4} style={styles.overview}>
                  {detail.overview}
                </BrandText>
              </Reveal>
            ) : (
              pending && OVERVIEW_LINES.map(width => <Bone key={width} style={[styles.overviewBone, { width }]} />)
            )}
          </View>
          <View style={styles.actions}>{children}</View>
        </View>
      </View>
    </TitleRow>
  )
}

/**
 * Placeholder and text heights must agree, or the buttons jump when facts arrive. The facts bone
 * takes 22 + 2 × 7 = 36, one facts line. Four overview lines take 4 × 38 = 152 plus the margin of
 * 14, which overviewSlot reserves; four bars take 4 × (22 + 16) = 152 within it.
 */
const useStyles = themedStyles(palette =>
  StyleSheet.create({
    details: { flexDirection: 'row', gap: u(56), paddingTop: u(8), paddingBottom: u(8) },
    poster: { width: u(320), height: u(480), borderRadius: u(18), backgroundColor: palette.raised },
    words: { flex: 1, maxWidth: u(1100) },
    kicker: { color: palette.text, fontFamily: font.semi, fontSize: u(20), letterSpacing: u(4.8) },
    name: { color: palette.ivory, fontFamily: font.display, marginTop: u(6) },
    facts: { color: palette.text, fontFamily: font.medium, fontSize: u(25), lineHeight: u(36) },
    factsBone: { width: u(380), height: u(22), borderRadius: u(8), marginVertical: u(7) },
    overviewSlot: { minHeight: u(152) + u(14) },
    overview: { color: palette.text, fontFamily: font.body, fontSize: u(26), lineHeight: u(38), marginTop: u(14) },
    overviewBone: { height: u(22), borderRadius: u(8), marginTop: u(16) },
    actions: { marginTop: u(28) },
  }),
)
