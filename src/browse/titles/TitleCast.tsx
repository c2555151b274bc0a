/*
 * Shows the cast as a row of round portraits that can be reached by focus and scrolls along with
 * it. While the metadata is pending, a skeleton of the same measures holds the place; then the row
 * is revealed, or nothing is drawn if there is no cast. Each portrait reports its index on focus,
 * and the parent first moves the page's focus and then scrolls.
 */
import { memo, useRef } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import type { CastMember } from '../../media/metadata'
import { GlassPressable } from '../../ui/glass/GlassPressable'
import { Bone } from '../../ui/motion/Bone'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { initials } from '../../ui/theme/initials'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { useStableCallbacks } from '../../ui/useStableCallbacks'
import { useRegistered } from '../focus/context'
import { castKey, contentKey } from '../keys'
import { Artwork } from '../tiles/Artwork'
import { type PageTitle, Reveal, useWaited } from './detail'
import { TitleRow, useTitleFocus } from './TitleScroll'
import { useTitleMetadataState } from './titleMetadata'

/**
 * The distance from one person to the next: a width of 196 plus a gap of 28 makes 224. It must
 * change together with those two styles, or the scrolling drifts further off with every portrait.
 */
const CAST_PITCH = u(224)
const BONES = [0, 1, 2, 3, 4, 5, 6, 7]
/**
 * Kept outside the component so that the fallback is the same array on every render.
 */
const FIRST = [castKey(0)]

/** Who plays in it. */
export function TitleCast({ title }: { title: PageTitle }) {
  const styles = useStyles()
  const focus = useTitleFocus()
  const { status, data } = useTitleMetadataState(title.query)
  const waited = useWaited(status)
  const row = useRef<ScrollView>(null)
  // The callback keeps its identity between renders; a new one each time would defeat the memo
  // around Person and draw the whole row again.
  const calls = useStableCallbacks({
    focus(index: number) {
      // Keeps two portraits in view before the focused one: index 5 scrolls to 3 pitches, while 0,
      // 1 and 2 all stay at the start because Math.max stops the value at 0. Nothing scrolls if
      // the focus was refused.
      if (focus('cast', castKey(index)))
        row.current?.scrollTo({ x: Math.max(0, index - 2) * CAST_PITCH, animated: true })
    },
  })
  if (status === 'pending') {
    return (
      <View>
        <BrandText style={styles.heading}>Cast</BrandText>
        <View style={styles.row}>
          {BONES.map(bone => (
            <View key={bone} style={styles.person}>
              <Bone style={styles.portraitBone} />
              <Bone style={styles.nameBone} />
              <Bone style={styles.roleBone} />
            </View>
          ))}
        </View>
      </View>
    )
  }
  // Covers both a lookup that ended without data and a title whose cast is empty; the heading goes
  // away too.
  if (!data || data.cast.length === 0) return null
  return (
    <Reveal when={waited}>
      <BrandText style={styles.heading}>Cast</BrandText>
      <TitleRow row="cast" fallback={FIRST}>
        <ScrollView
          horizontal
          ref={row}
          showsHorizontalScrollIndicator={false}
          style={styles.scroller}
          contentContainerStyle={styles.row}
        >
          {data.cast.map((person, index) => (
            <Person key={castKey(index)} index={index} person={person} onFocus={calls.focus} />
          ))}
        </ScrollView>
      </TitleRow>
    </Reveal>
  )
}

type PersonProps = { index: number; person: CastMember; onFocus(index: number): void }

/**
 * The initials lie under the picture, which is stretched over them, so a person without an image
 * still has something in the circle. A missing role drops the second line and the "as" part of the
 * spoken label.
 */
const Person = memo(function Person({ index, person: { name, role, imageUrl }, onFocus }: PersonProps) {
  const styles = useStyles()
  return (
    <View style={styles.person}>
      <GlassPressable
        ref={useRegistered(contentKey(castKey(index)))}
        accessibilityRole="image"
        accessibilityLabel={role ? `${name} as ${role}` : name}
        style={styles.frame}
        onFocus={() => onFocus(index)}
      >
        <View style={styles.portrait}>
          <BrandText style={styles.initials}>{initials(name)}</BrandText>
          <Artwork fade uri={imageUrl} style={styles.picture} />
        </View>
      </GlassPressable>
      <BrandText numberOfLines={1} style={styles.name}>
        {name}
      </BrandText>
      {role && (
        <BrandText numberOfLines={1} style={styles.role}>
          {role}
        </BrandText>
      )}
    </View>
  )
})

/**
 * The bones repeat the frame's 176 with radius 88, so the circles keep their size when the
 * portraits arrive. Inside the frame, 176 less twice the padding of 6 and twice the border of 3
 * leaves 158, so a radius of 80 is enough to round the portrait fully.
 */
const useStyles = themedStyles(palette =>
  StyleSheet.create({
    heading: { color: palette.ivory, fontFamily: font.semi, fontSize: u(31), lineHeight: u(40), marginTop: u(20) },
    scroller: { marginLeft: -u(12) },
    row: { flexDirection: 'row', gap: u(28), paddingVertical: u(16), paddingHorizontal: u(12) },
    person: { width: u(196), alignItems: 'center' },
    frame: {
      width: u(176),
      height: u(176),
      padding: u(6),
      borderRadius: u(88),
      borderWidth: u(3),
      borderColor: 'transparent',
    },
    portrait: {
      flex: 1,
      borderRadius: u(80),
      overflow: 'hidden',
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: palette.raised,
    },
    initials: { color: palette.muted, fontFamily: font.display, fontSize: u(52) },
    picture: { position: 'absolute', top: 0, right: 0, bottom: 0, left: 0 },
    name: { color: palette.ivory, fontFamily: font.semi, fontSize: u(22), lineHeight: u(30), marginTop: u(12) },
    role: { color: palette.muted, fontFamily: font.body, fontSize: u(20), lineHeight: u(28) },
    portraitBone: { width: u(176), height: u(176), borderRadius: u(88) },
    nameBone: { width: u(140), height: u(18), borderRadius: u(6), marginTop: u(18) },
    roleBone: { width: u(104), height: u(16), borderRadius: u(6), marginTop: u(12) },
  }),
)
