/*
 * Asks a viewer for a source, either from a row of cards or through the form for a playlist of
 * their own. One flag in ChooseSource decides which of the two is mounted; the brand mark stays
 * over both. A provider card hands its source straight to onChoose, the playlist card only raises
 * the flag, and the media server card leaves everything to the caller. Nothing here closes the
 * screen after a choice or a successful connection, so the caller has to replace it.
 */
import { useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { deviceWords } from '../../household/deviceWords'
import { favoriteSourceKey } from '../../household/favorites'
import type { Source } from '../../live/records'
import { BrandMark } from '../../ui/brand/BrandMark'
import { keyWords } from '../../ui/keyWords'
import { useBrand } from '../../ui/theme/BrandContext'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { OwnPlaylist } from './OwnPlaylist'
import { PersonalCard, ProviderCard } from './SourceCard'

export type ChooseSourceProps = {
  /**
   * Shown between the introduction and the cards; null leaves the line out and the cards move up.
   */
  notice: string | null
  /** What the operator assigned to this TV. */
  providerSources: readonly Source[]
  /**
   * Gets the very object from providerSources whose card was pressed.
   */
  onChoose(source: Source): void
  /** Rejects with the reason why the source can't be opened. */
  onConnect(source: Source): Promise<unknown>
  /**
   * Unlike the playlist form, media servers have no view in here, so the caller must show one.
   */
  onMediaServers(): void
}

/** The first screen of a paired TV without a source: what would you like to watch? */
export function ChooseSource({ notice, providerSources, onChoose, onConnect, onMediaServers }: ChooseSourceProps) {
  const styles = useStyles()
  // Only one of the two views is mounted at a time. Going back from the form therefore discards
  // what was typed there, and the cards mount anew with their preferred focus.
  const [typing, setTyping] = useState(false)
  return (
    <View style={styles.screen}>
      <View style={styles.brand}>
        <BrandMark />
      </View>
      {typing ? (
        <OwnPlaylist onBack={() => setTyping(false)} onConnect={onConnect} />
      ) : (
        <Choices
          notice={notice}
          sources={providerSources}
          onChoose={onChoose}
          onOwnPlaylist={() => setTyping(true)}
          onMediaServers={onMediaServers}
        />
      )}
    </View>
  )
}

/** As a letter. Many fonts would draw a colourful picture. */
const PLAY_MARK = '▶\uFE0E'

/**
 * The same callbacks as the screen's, but for onOwnPlaylist, which stays inside ChooseSource and
 * raises its flag.
 */
type ChoicesProps = {
  notice: string | null
  sources: readonly Source[]
  onChoose(source: Source): void
  onOwnPlaylist(): void
  onMediaServers(): void
}

/**
 * Just one card asks for the first focus. With two sources it is the one at index 0, and the
 * playlist card does not ask; with none, the playlist card does. Both personal cards turn narrow
 * as soon as there is one source, to leave room for the provider cards before them. Source keys
 * must differ within the list, since they are the cards' React keys.
 */
function Choices({ notice, sources, onChoose, onOwnPlaylist, onMediaServers }: ChoicesProps) {
  const styles = useStyles()
  // The name can be blank: one made of spaces trims away to nothing, and the footer then says
  // "your provider". The accent colours only the tick and its ring.
  const { name, accent } = useBrand()
  return (
    <>
      <View style={styles.content}>
        <View style={styles.connected}>
          <View style={[styles.tick, { borderColor: accent }]}>
            <BrandText style={[styles.tickText, { color: accent }]}>✓</BrandText>
          </View>
          <BrandText style={styles.connectedText}>{`${deviceWords.ThisDevice} is connected.`}</BrandText>
        </View>
        <BrandText style={styles.title}>What would you like to watch?</BrandText>
        <BrandText style={styles.lede}>Pick one to start. You can add more sources any time in Settings.</BrandText>
        {notice !== null && <BrandText style={styles.notice}>{notice}</BrandText>}
      </View>
      {/* Several assigned sources need more than the screen's width. */}
      <ScrollView
        horizontal
        showsHorizontalScrollIndicator={false}
        style={styles.scroller}
        contentContainerStyle={styles.cards}
      >
        {sources.map((source, index) => (
          <ProviderCard
            key={favoriteSourceKey(source)}
            hasTVPreferredFocus={index === 0}
            onPress={() => onChoose(source)}
          />
        ))}
        <PersonalCard
          narrow={sources.length > 0}
          hasTVPreferredFocus={sources.length === 0}
          kicker="Personal"
          mark="+"
          title="Your own playlist"
          text="Bring your own source and sign in with an Xtream login or add an M3U link."
          chips={['Xtream login', 'M3U link']}
          onPress={onOwnPlaylist}
        />
        <PersonalCard
          narrow={sources.length > 0}
          kicker="Your library"
          mark={PLAY_MARK}
          title="Your media servers"
          text="No playlist needed. Watch your own movies and shows, and turn them into 24/7 channels."
          chips={['Plex', 'Jellyfin', 'Emby']}
          onPress={onMediaServers}
        />
      </ScrollView>
      <View style={styles.footer}>
        <BrandText style={[styles.hint, styles.managed]}>
          {`Provider sources are managed by ${name.trim() || 'your provider'} and update on their own. Personal playlists and media server logins never leave ${deviceWords.thisDevice}.`}
        </BrandText>
        <View style={styles.legend}>
          <View style={styles.keyCap}>
            <BrandText style={styles.key}>{keyWords.select}</BrandText>
          </View>
          <BrandText style={styles.hint}>Continue</BrandText>
        </View>
      </View>
    </>
  )
}

// Room for a focused card's shadow inside the scroller, taken back around it.
const SHADOW_ROOM = u(60)

/**
 * The scroller's top margin subtracts the same SHADOW_ROOM that the cards add as padding, so the
 * cards still stand u(56) below the text. Change one and the other must follow. The footer is
 * placed from the bottom edge with the height of one line of its hint, so a second line runs over
 * downwards and does not push the first one up. The left inset of u(128) is shared by brand,
 * content, cards and footer, which keeps them on one edge.
 */
const useStyles = themedStyles(color =>
  StyleSheet.create({
    screen: { flex: 1, backgroundColor: color.stage },
    brand: { position: 'absolute', left: u(128), top: u(72) },
    content: { marginTop: u(196), marginLeft: u(128), marginRight: u(72) },
    connected: { flexDirection: 'row', alignItems: 'center', gap: u(14) },
    tick: {
      width: u(36),
      height: u(36),
      alignItems: 'center',
      justifyContent: 'center',
      borderWidth: u(2),
      borderRadius: u(18),
    },
    tickText: { fontFamily: font.semi, fontSize: u(22), lineHeight: u(24) },
    connectedText: { color: color.text, fontFamily: font.medium, fontSize: u(26), lineHeight: u(36) },
    title: { color: color.ivory, fontFamily: font.display, fontSize: u(100), lineHeight: u(112) },
    lede: { marginTop: u(8), color: color.text, fontFamily: font.body, fontSize: u(28), lineHeight: u(36) },
    notice: { marginTop: u(8), color: color.notice, fontFamily: font.medium, fontSize: u(26), lineHeight: u(34) },
    scroller: { flexGrow: 0, marginTop: u(56) - SHADOW_ROOM },
    cards: { gap: u(36), paddingLeft: u(128), paddingRight: u(72), paddingVertical: SHADOW_ROOM },
    footer: {
      position: 'absolute',
      left: u(128),
      right: u(72),
      bottom: u(72),
      height: u(30),
      flexDirection: 'row',
      justifyContent: 'space-between',
      gap: u(48),
    },
    // A long name of an operator takes a second line: below the first one, since a notice moves the cards close above it.
    managed: { flexShrink: 1 },
    hint: { color: color.muted, fontFamily: font.body, fontSize: u(22), lineHeight: u(30) },
    legend: { flexDirection: 'row', alignItems: 'center', gap: u(12) },
    keyCap: {
      paddingHorizontal: u(12),
      borderWidth: 1,
      borderColor: color.outline,
      borderRadius: u(8),
    },
    key: { color: color.ivory, fontFamily: font.semi, fontSize: u(18), lineHeight: u(28) },
  }),
)
