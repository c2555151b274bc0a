/*
 * Offers the three kinds of media server as tiles, and tells the session which one was chosen.
 * Pressing a tile sends a provider event with that tile's id; this step keeps no state and doesn't
 * decide what follows. The step's own provider says which tile gets the landing ref, and so where
 * the focus starts.
 */
import type { Ref } from 'react'
import { StyleSheet, View } from 'react-native'
import { deviceWords } from '../../household/deviceWords'
import { GlassPressable } from '../../ui/glass/GlassPressable'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { Block, Head } from './layout'
import { MediaLogo } from './MediaLogo'
import { MEDIA_LOGOS, type MediaProvider } from './mediaMarks'
import type { StepProps } from './step'
import { PLEX_LINK_LABEL, providerName } from './texts'

/**
 * The tiles stand in this order from left to right. An id is at once the React key, the provider
 * sent to the session and the value compared with step.provider.
 */
const PROVIDER_TILES: readonly { id: MediaProvider; how: string }[] = [
  { id: 'plex', how: `Sign in with a code at ${PLEX_LINK_LABEL}` },
  { id: 'jellyfin', how: 'Quick Connect, or your username and password' },
  { id: 'emby', how: 'Your server’s address, username and password' },
]

/**
 * With a step.provider of 'emby', the third tile gets the landing ref and the other two get
 * undefined, so the ref has a single owner.
 */
export function ChooseStep({ session, step, landing }: StepProps<'choose'>) {
  const styles = useStyles()
  return (
    <Block>
      <Head
        kicker="ADD A MEDIA SERVER"
        title="Your own movies and shows"
        lede={`Connect a Plex, Jellyfin or Emby server. Its libraries appear in Movies and Series on ${deviceWords.everyDevice} on your account.`}
      />
      <View style={styles.tiles}>
        {PROVIDER_TILES.map(tile => (
          <ProviderTile
            key={tile.id}
            tile={tile}
            landing={tile.id === step.provider ? landing : undefined}
            onChoose={() => session.send({ type: 'provider', provider: tile.id })}
          />
        ))}
      </View>
      <BrandText style={styles.foot}>
        {`Plex finds your server. Jellyfin and Emby need the address ${deviceWords.thisDevice} can reach.`}
      </BrandText>
    </Block>
  )
}

/**
 * onChoose takes no argument, because the caller has already bound the tile's id into it.
 */
type TileProps = { tile: (typeof PROVIDER_TILES)[number]; landing?: Ref<View>; onChoose(): void }

/**
 * The name is always the accessibility label, but it is drawn as text only beside a logo that
 * isn't marked as a wordmark, so that it doesn't appear twice.
 */
function ProviderTile({ tile: { id, how }, landing, onChoose }: TileProps) {
  const styles = useStyles()
  const name = providerName(id)
  return (
    <GlassPressable ref={landing} pane accessibilityLabel={name} style={styles.tile} onPress={onChoose}>
      {({ focused }) => (
        <>
          <View style={styles.top}>
            <MediaLogo provider={id} lit={focused} size={u(72)} />
            {!MEDIA_LOGOS[id].isWordmark && <BrandText style={styles.name}>{name}</BrandText>}
          </View>
          <BrandText style={styles.how}>{how}</BrandText>
        </>
      )}
    </GlassPressable>
  )
}

/**
 * The tiles share the row equally through flex: 1. Their transparent border takes up its width
 * from the start, so giving it a colour wouldn't shift what is inside.
 */
const useStyles = themedStyles(color =>
  StyleSheet.create({
    tiles: { flexDirection: 'row', gap: u(32), marginTop: u(52) },
    tile: {
      flex: 1,
      minHeight: u(300),
      justifyContent: 'space-between',
      padding: u(40),
      borderRadius: u(28),
      borderWidth: u(3),
      borderColor: 'transparent',
    },
    top: { flexDirection: 'row', alignItems: 'center', gap: u(24) },
    name: { color: color.ivory, fontFamily: font.semi, fontSize: u(44), lineHeight: u(56) },
    how: { color: color.text, fontFamily: font.body, fontSize: u(28), lineHeight: u(38) },
    foot: { marginTop: u(36), color: color.muted, fontFamily: font.body, fontSize: u(24), lineHeight: u(34) },
  }),
)
