/*
 * Lists the server and address pairs that an approved Plex account offers, and hands the pressed
 * one to `session.pick`, which completes the link with it. A failure comes back through
 * `state.error` and is shown below the list.
 */
import { ScrollView, StyleSheet, View } from 'react-native'
import { GlassPressable } from '../../ui/glass/GlassPressable'
import { Monogram } from '../../ui/rows/Monogram'
import { Panel } from '../../ui/rows/Panel'
import { BrandText } from '../../ui/theme/BrandText'
import { u } from '../../ui/theme/layout'
import { Block, ErrorLine, Head } from './layout'
import { useRowStyles } from './rowStyles'
import type { StepProps } from './step'

/**
 * A server with two addresses makes two rows of the same name, so both the key and the spoken
 * label include the address. Only the first row takes `landing`.
 */
export function PlexPickStep({ session, state, step, landing }: StepProps<'plex-pick'>) {
  const rows = useRowStyles()
  return (
    <Block>
      <Head kicker="PLEX" title="Which server?" lede="Plex found more than one. Pick the server and address to use." />
      <View style={styles.list}>
        <Panel>
          <ScrollView style={styles.scroll}>
            {step.choices.map((choice, index) => (
              <GlassPressable
                key={`${choice.serverId} ${choice.baseUrl}`}
                ref={index === 0 ? landing : undefined}
                tone="wash"
                accessibilityLabel={`${choice.name} ${choice.baseUrl}`}
                style={rows.row}
                onPress={() => session.pick(choice)}
              >
                <Monogram name={choice.name} />
                <View style={rows.words}>
                  <BrandText numberOfLines={1} style={rows.title}>
                    {choice.name}
                  </BrandText>
                  <BrandText numberOfLines={1} style={rows.line}>
                    {choice.baseUrl}
                  </BrandText>
                </View>
              </GlassPressable>
            ))}
          </ScrollView>
        </Panel>
      </View>
      <ErrorLine apart>{state.error}</ErrorLine>
    </Block>
  )
}

/**
 * The limit is a maximum, so a short list keeps its own height. With rows at their least height of
 * 96, 432 shows four and a half of them before the list scrolls.
 */
const styles = StyleSheet.create({
  list: { marginTop: u(40) },
  // Friends share their servers, and one that doesn't answer stands here with each of its addresses.
  scroll: { maxHeight: u(432) },
})
