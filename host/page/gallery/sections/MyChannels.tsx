/*
 * Shows one of three channel screens, picked from the page's query string: a channel card, the
 * lineup editor or the build progress screen. All of them run on sample data made here or by the
 * demo helpers. Edits made in the editor are applied to local state, so it responds as in use, but
 * nothing is saved.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { ChannelBuildScreen } from '../../../../src/channels/BuildScreen'
import { demoLineup } from '../../../../src/channels/demoLineup'
import { LineupEditor } from '../../../../src/channels/editor/LineupEditor'
import { editLineup } from '../../../../src/channels/edits'
import { CHANNEL_LOGOS } from '../../../../src/channels/logos'
import type { ChannelBuildState } from '../../../../src/channels/progress'
import { demoMediaCatalog } from '../../../../src/media/demoServer'
import { ChannelCard, type ChannelCardInfo } from '../../../../src/playback/screens/ChannelCard'
import { u } from '../../../../src/ui/theme/layout'
import { useBack } from '../useBack'

const LONG = 'The film whose name went on and on until nobody in the house could remember how it had begun'

/**
 * What lies over the television while channels are made, changed or missing. The address says what to show:
 * /gallery?whole&tiles=200&phase=schedule#MyChannels, ?whole&card=failed or ?whole&edit.
 */
export function MyChannels() {
  const asked = new URLSearchParams(location.search)
  // A known card name wins over `edit`. A missing or unknown one falls through, and without `edit`
  // the build screen is shown.
  const card = CARDS[asked.get('card') ?? '']
  if (card) return <Card card={card} />
  return asked.has('edit') ? <Editor /> : <Build asked={asked} />
}

/**
 * The times count from when the module loads, not from when a card is mounted. `next` starts 75
 * minutes ahead, and `failed` 59.5 seconds ahead, already under a minute.
 */
const CARDS: Record<string, ChannelCardInfo> = {
  next: { untilMs: Date.now() + 75 * 60_000, title: 'The Extra Door' },
  failed: { untilMs: Date.now() + 59_500, title: LONG, failed: LONG },
  loading: { loading: true },
  nothing: { cantTune: 'nothing-scheduled' },
  away: { cantTune: 'not-linked' },
}

/**
 * The same card at both sizes: full over the whole area, and as a small window in the bottom right
 * corner.
 */
function Card({ card }: { card: ChannelCardInfo }) {
  return (
    <View style={styles.screen}>
      <ChannelCard card={card} size="full" />
      <View style={styles.window}>
        <ChannelCard card={card} size="window" />
      </View>
    </View>
  )
}

function Build({ asked }: { asked: URLSearchParams }) {
  const count = Number(asked.get('tiles') ?? 20)
  // The phase is cast, not checked, so the word in the address must be one of the build state's
  // phases.
  const phase = (asked.get('phase') ?? 'schedule') as ChannelBuildState['phase']
  // Nine tenths of the channels count as built and a third as scheduled: `tiles=200` gives 180
  // built and 67 scheduled, and the default of 20 gives 18 and 7. Logos are taken seven apart,
  // wrapping round at the end of the list.
  const built = Array.from({ length: Math.round(count * 0.9) }, (_, index) => ({
    id: String(index),
    name: `Channel ${index}`,
    logo: CHANNEL_LOGOS[(index * 7) % CHANNEL_LOGOS.length] ?? '',
  }))
  return (
    <View style={styles.screen}>
      <ChannelBuildScreen
        state={{ phase, count, channels: built, scheduled: Math.round(count / 3) }}
        onClose={() => {}}
      />
    </View>
  )
}

function Editor() {
  // Made once, on mount, so edits aren't lost on the next render. The first channel gets the very
  // long name to try the layout; a lineup without channels is left as it is.
  const [lineup, setLineup] = useState(() => {
    const made = demoLineup(new Date())
    const [first, ...others] = made.channels
    return first ? { ...made, channels: [{ ...first, name: LONG }, ...others] } : made
  })
  const registerBack = useBack()
  return (
    <View style={styles.screen}>
      <LineupEditor
        lineup={lineup}
        catalog={demoMediaCatalog()}
        onEdit={edit => setLineup(old => editLineup(old, edit, Date.now()))}
        onClose={() => {}}
        registerBack={registerBack}
      />
    </View>
  )
}

/**
 * The screens get a fixed height of 1080 units because here they sit in a gallery section, not in
 * a full window. The small card is 480 by 270, which keeps to 16:9.
 */
const styles = StyleSheet.create({
  screen: { height: u(1080) },
  window: { position: 'absolute', right: u(48), bottom: u(40), width: u(480), height: u(270) },
})
