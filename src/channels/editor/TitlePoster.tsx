/*
 * Draws one title as a pressable poster with its name and facts below, and a check mark while it
 * is on. The picture comes from the title's own artwork address or, if it has none, from an
 * asynchronous lookup through `posterOf`. Until a picture is there, or when it fails, the name
 * stands in its place on a tint derived from the name.
 */
import { memo, useEffect, useMemo, useState } from 'react'
import { Image, StyleSheet, View } from 'react-native'
import { isDemoArtwork } from '../../live/demo/address'
import type { MediaItemRef } from '../../media/itemRef'
import { useArtworkSource } from '../../ui/artworkHeaders'
import { artworkUri } from '../../ui/artworkUri'
import { GlassPressable } from '../../ui/glass/GlassPressable'
import { Icon } from '../../ui/Icon'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { color as dark, tintFor } from '../../ui/theme/palette'
import { themedStyles } from '../../ui/theme/themedStyles'
import type { TitleChoice } from '../choices'

/**
 * Undefined means that no poster was found; a rejected promise is treated the same way.
 */
export type PosterOf = (ref: MediaItemRef) => Promise<string | undefined>

type Props = {
  choice: TitleChoice
  isOn: boolean
  posterOf: PosterOf | undefined
  /** Its row's place in the list. */
  row: number
  /**
   * Gets the row and not the title, since the list scrolls by rows.
   */
  onFocus(row: number): void
  onPress(choice: TitleChoice): void
}

/**
 * `memo` spares a poster whose props are unchanged. That works only if the list passes the same
 * callbacks each time, which is why they take the row and the choice as arguments.
 */
export const TitlePoster = memo(function TitlePoster({ choice, isOn, posterOf, row, onFocus, onPress }: Props) {
  const { name, kind, year } = choice
  const themed = useStyles()
  const art = usePoster(choice, posterOf)
  return (
    <View style={styles.slot}>
      <GlassPressable
        accessibilityLabel={name}
        accessibilityState={{ checked: isOn }}
        style={[styles.poster, { backgroundColor: tintFor(name) }]}
        onFocus={() => onFocus(row)}
        onPress={() => onPress(choice)}
      >
        {art.source ? (
          <Image source={art.source} fadeDuration={0} resizeMethod="resize" style={styles.picture} onError={art.fail} />
        ) : (
          <BrandText numberOfLines={4} style={styles.title}>
            {name}
          </BrandText>
        )}
        {isOn && (
          <View style={styles.badge}>
            <Icon name="check" size={u(22)} color={dark.carbon} />
          </View>
        )}
      </GlassPressable>
      <BrandText numberOfLines={1} style={themed.name}>
        {name}
      </BrandText>
      <BrandText numberOfLines={1} style={themed.facts}>
        {[kind === 'movie' ? 'Movie' : 'Show', year].filter(Boolean).join(' · ')}
      </BrandText>
    </View>
  )
})

function usePoster({ key, ref, artworkUrl }: TitleChoice, posterOf: PosterOf | undefined) {
  // Kept with the key of its title, so that a component given another title does not show the
  // poster of the one before.
  const [found, setFound] = useState<{ key: string; url: string }>()
  // The address that failed, not a mere flag: a different address still gets its try.
  const [failed, setFailed] = useState<string>()
  const isWanted = artworkUrl === undefined
  useEffect(() => {
    // No lookup if the title has an address itself, or if there is nothing to look it up with.
    if (!isWanted || !posterOf) return undefined
    // Set when the title changes or the poster is unmounted; an answer that comes later is
    // dropped.
    let isGone = false
    posterOf(ref).then(
      url => !isGone && url !== undefined && setFound({ key, url }),
      () => {},
    )
    return () => {
      isGone = true
    }
  }, [isWanted, posterOf, key, ref])
  // The title's own address goes first. A found one counts only while its key matches: found for
  // `a`, it gives undefined once the title is `b`.
  const uri = artworkUri(artworkUrl ?? (found?.key === key ? found.url : undefined))
  const sourceOf = useArtworkSource()
  // Demo artwork and a failed address give no source, so the name is drawn instead.
  const source = useMemo(
    () => (uri === undefined || uri === failed || isDemoArtwork(uri) ? undefined : sourceOf(uri)),
    [uri, failed, sourceOf],
  )
  // Remembering the address takes the source away in the next render, and the name replaces the
  // broken picture.
  return { source, fail: () => setFailed(uri) }
}

// Over a picture the dark palette's colours hold, whatever the screen's.
const styles = StyleSheet.create({
  slot: { width: u(176) },
  poster: {
    width: u(176),
    height: u(264),
    justifyContent: 'flex-end',
    borderRadius: u(14),
    borderWidth: u(3),
    borderColor: 'transparent',
    overflow: 'hidden',
  },
  picture: { ...StyleSheet.absoluteFill, width: '100%', height: '100%' },
  title: { padding: u(14), color: dark.ivory, fontFamily: font.display, fontSize: u(26), lineHeight: u(30) },
  badge: {
    position: 'absolute',
    top: u(10),
    right: u(10),
    width: u(38),
    height: u(38),
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: u(19),
    backgroundColor: dark.ivory,
  },
})

/**
 * These texts stand below the poster on the screen's own ground, so they follow its palette.
 */
const useStyles = themedStyles(color =>
  StyleSheet.create({
    name: { marginTop: u(10), color: color.ivory, fontFamily: font.medium, fontSize: u(20), lineHeight: u(26) },
    facts: { color: color.muted, fontFamily: font.body, fontSize: u(18), lineHeight: u(24) },
  }),
)
