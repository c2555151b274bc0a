/*
 * Asks how to sign in to a Jellyfin server, with two tiles side by side. Pressing a tile only
 * sends a `method` event; the session's state then decides which step follows. The heading names
 * the host of the address held in that state.
 */
import type { ReactNode, Ref } from 'react'
import { StyleSheet, View } from 'react-native'
import { deviceWords } from '../../household/deviceWords'
import { GlassPressable } from '../../ui/glass/GlassPressable'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { serverHost } from '../jellyfin/address'
import { Block, Head } from './layout'
import type { StepProps } from './step'

/**
 * Only the Quick Connect tile is given `landing`, as one ref can hold one view. Where `serverHost`
 * answers null, the lede becomes an empty string.
 */
export function MethodStep({ session, state, landing }: StepProps<'method'>) {
  const styles = useStyles()
  return (
    <Block>
      <Head kicker="JELLYFIN" title="How do you want to sign in?" lede={serverHost(state.address) ?? ''} />
      <View style={styles.tiles}>
        <Tile
          landing={landing}
          name="Quick Connect"
          line="Approve a code in any signed-in Jellyfin app. No typing."
          onPress={() => session.send({ type: 'method', method: 'quick' })}
        >
          <BrandText style={styles.badge}>Recommended</BrandText>
        </Tile>
        <Tile
          name="Username and password"
          line={deviceWords.typeLogin}
          onPress={() => session.send({ type: 'method', method: 'username' })}
        />
      </View>
    </Block>
  )
}

type TileProps = { landing?: Ref<View>; name: string; line: string; onPress(): void; children?: ReactNode }

/**
 * The children come first, yet the badge passed in is positioned absolutely, so it takes no room
 * in the column and the two texts still settle at the bottom. The label set for accessibility is
 * the name alone, without the line.
 */
function Tile({ landing, name, line, onPress, children }: TileProps) {
  const styles = useStyles()
  return (
    <GlassPressable ref={landing} pane accessibilityLabel={name} style={styles.tile} onPress={onPress}>
      {children}
      <BrandText style={styles.name}>{name}</BrandText>
      <BrandText style={styles.line}>{line}</BrandText>
    </GlassPressable>
  )
}

/**
 * Both tiles have `flex: 1` and so share the row equally. Their border is transparent but still
 * takes up its width, so giving it a colour would not move what is inside.
 */
const useStyles = themedStyles(color =>
  StyleSheet.create({
    tiles: { flexDirection: 'row', gap: u(32), marginTop: u(52) },
    tile: {
      flex: 1,
      minHeight: u(260),
      justifyContent: 'flex-end',
      gap: u(12),
      padding: u(40),
      borderRadius: u(28),
      borderWidth: u(3),
      borderColor: 'transparent',
    },
    badge: {
      position: 'absolute',
      top: u(36),
      left: u(40),
      paddingHorizontal: u(18),
      paddingVertical: u(6),
      color: color.text,
      fontFamily: font.medium,
      fontSize: u(20),
      lineHeight: u(26),
      borderWidth: 1,
      borderColor: color.outline,
      borderRadius: u(20),
    },
    name: { color: color.ivory, fontFamily: font.semi, fontSize: u(40), lineHeight: u(52) },
    line: { color: color.text, fontFamily: font.body, fontSize: u(28), lineHeight: u(38) },
  }),
)
