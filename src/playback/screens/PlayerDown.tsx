/*
 * Fills the screen with a message and a single button when something can't be played. The two
 * exported components choose the words and the button's action, and hand both to one shared
 * layout, PlayerDown. A failed stream takes its title and body from unavailableWords and offers a
 * retry; an unsupported title takes its body from the caller and offers the way back. No state is
 * kept here, so what happens after the press is up to the caller's callback.
 */
import { StyleSheet, View } from 'react-native'
import { GlassButton } from '../../ui/glass/GlassButton'
import { MediaBrandProvider } from '../../ui/theme/BrandContext'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { color } from '../../ui/theme/palette'
import { type UnavailableCause, unavailableWords } from './unavailableWords'

/**
 * Without a kind the words are those for a channel, so a caller showing a film or episode has to
 * pass 'title'.
 */
type UnavailableProps = { name: string; kind?: 'channel' | 'title'; cause?: UnavailableCause; onRetry(): void }

/** A stream that failed, and the way to try it again. */
export function StreamUnavailable({ name, kind = 'channel', cause, onRetry }: UnavailableProps) {
  // The spread supplies title and body. The action comes after it, so the words can't replace the
  // button's label.
  return <PlayerDown name={name} {...unavailableWords(kind, cause)} action="Try again" onAction={onRetry} />
}

type UnsupportedProps = { name: string; message: string; onBack(): void }

/** A title that this TV can't play, and the way back. */
export function TitleUnsupported({ name, message, onBack }: UnsupportedProps) {
  return <PlayerDown name={name} title="Can’t play this title" body={message} action="Back" onAction={onBack} />
}

type DownProps = { name: string; title: string; body: string; action: string; onAction(): void }

/**
 * The button asks for focus when it mounts, so OK works without moving first.
 */
function PlayerDown({ name, title, body, action, onAction }: DownProps) {
  return (
    <MediaBrandProvider>
      <View style={styles.layer}>
        <BrandText numberOfLines={1} style={styles.name}>
          {name}
        </BrandText>
        <BrandText style={styles.title}>{title}</BrandText>
        <BrandText style={styles.body}>{body}</BrandText>
        <GlassButton primary hasTVPreferredFocus accessibilityLabel={action} style={styles.button} onPress={onAction}>
          <BrandText style={styles.action}>{action}</BrandText>
        </GlassButton>
      </View>
    </MediaBrandProvider>
  )
}

const styles = StyleSheet.create({
  layer: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: u(160),
    backgroundColor: color.carbon,
  },
  name: { color: color.muted, fontFamily: font.medium, fontSize: u(28), marginBottom: u(12) },
  title: { color: color.ivory, fontFamily: font.display, fontSize: u(72), lineHeight: u(84), textAlign: 'center' },
  body: {
    marginTop: u(12),
    color: color.muted,
    fontFamily: font.body,
    fontSize: u(28),
    lineHeight: u(40),
    textAlign: 'center',
  },
  button: { marginTop: u(48) },
  action: { color: color.ink, fontFamily: font.semi, fontSize: u(28) },
})
