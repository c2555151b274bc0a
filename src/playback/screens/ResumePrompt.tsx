/*
 * Lays a dimmed layer with a panel over the screen and asks whether to resume a title or start it
 * over. The resume button takes the first focus, so a plain OK resumes. Each choice, closing
 * included, goes straight to its own callback; the prompt doesn't hide itself, so the caller has
 * to remove it.
 */
import { StyleSheet, View } from 'react-native'
import { GlassBar } from '../../ui/glass/GlassBar'
import { GlassButton } from '../../ui/glass/GlassButton'
import { SheetClose } from '../../ui/SheetClose'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { resumeTime } from '../resumeQuestion'

type Props = { name: string; resumeMs: number; onResume(): void; onStartOver(): void; onClose(): void }

/** Asks where a title goes on. OK goes on where the viewer stopped. */
export function ResumePrompt({ name, resumeMs, onResume, onStartOver, onClose }: Props) {
  const styles = useStyles()
  // One string serves as both the visible text and the accessibility label, so the two can't drift
  // apart.
  const resume = `Resume from ${resumeTime(resumeMs)}`
  const startOver = 'Start from the beginning'
  return (
    <View style={styles.layer}>
      <GlassBar glass style={styles.panel}>
        <SheetClose onPress={onClose} />
        <BrandText numberOfLines={2} style={styles.name}>
          {name}
        </BrandText>
        <View style={styles.buttons}>
          <GlassButton primary hasTVPreferredFocus accessibilityLabel={resume} onPress={onResume}>
            <BrandText style={styles.primary}>{resume}</BrandText>
          </GlassButton>
          <GlassButton accessibilityLabel={startOver} onPress={onStartOver}>
            <BrandText style={styles.label}>{startOver}</BrandText>
          </GlassButton>
        </View>
      </GlassBar>
    </View>
  )
}

/**
 * Built from the palette handed in, so the colours follow the theme. The layer appends B3 to
 * carbon as a hex alpha, 179 of 255 or about 70 percent, which works only while carbon is written
 * as six hex digits.
 */
const useStyles = themedStyles(palette =>
  StyleSheet.create({
    layer: {
      ...StyleSheet.absoluteFill,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: `${palette.carbon}B3`,
    },
    panel: {
      maxWidth: u(1200),
      padding: u(48),
      gap: u(32),
      borderRadius: u(28),
      backgroundColor: palette.surface,
    },
    name: { color: palette.ivory, fontFamily: font.display, fontSize: u(48), lineHeight: u(58) },
    buttons: { flexDirection: 'row', gap: u(24) },
    primary: { color: palette.ink, fontFamily: font.semi, fontSize: u(26) },
    label: { color: palette.ivory, fontFamily: font.medium, fontSize: u(26) },
  }),
)
