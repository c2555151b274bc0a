/*
 * Draws one channel as a pressable row, either as a plain line of logo and name or, in the guide,
 * as a channel cell with a timeline beside it. The list hands in the row and its stable handlers,
 * while hours, width and programmes reach the timeline through the shown guide's context. The cell
 * and the timeline read the scrubbed programme for themselves, so stepping through programmes
 * needs no new props here.
 */
import { memo, type ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import type { DvrSchedule } from '../../dvr/records'
import { GlassPressable } from '../../ui/glass/GlassPressable'
import { GlassWash } from '../../ui/glass/GlassWash'
import { LogoTile } from '../../ui/LogoTile'
import { useBrand } from '../../ui/theme/BrandContext'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { useRegistered } from '../focus/context'
import { contentKey } from '../keys'
import { CHANNEL_ROW_HEIGHT, GUIDE_CELL_WIDTH, LIVE_GAP, ROW_PADDING } from '../sizes'
import type { ChannelRow } from './channelRows'
import { GuideTimeline } from './guide/GuideTimeline'
import { useGuidePlace } from './guide/place'
import { useShownGuide } from './guide/shown'

type Props = {
  row: ChannelRow
  /**
   * Index in the list. It goes back through `focus`, so the list can scroll there without looking
   * the row up.
   */
  place: number
  /** Whether the list shows the guide. */
  isGrid: boolean
  /** Whether the viewer sees the row at this place now. */
  isInSight(place: number): boolean
  /** The household's timers on this channel. */
  timers?: readonly DvrSchedule[] | undefined
  focus(row: ChannelRow, place: number): void
  play(row: ChannelRow): void
  /**
   * Without it the row gets no long press handler at all.
   */
  edit?(row: ChannelRow): void
}

/**
 * The comparison goes by identity, so a row object, `isInSight` or timers array built anew redraws
 * the row even with equal contents. `play` isn't compared: a new `play` alone leaves the row with
 * the one it had, which holds because the list takes it from the same stable set as `focus`.
 */
export const ChannelRowView = memo(
  function ChannelRowView({ row, place, isGrid, isInSight, timers, focus, play, edit }: Props) {
    const styles = useStyles()
    const name = (
      <>
        <LogoTile label={row.name} uri={row.artworkUrl} image={row.logo} size="row" />
        <BrandText numberOfLines={1} style={styles.name}>
          {row.name}
        </BrandText>
      </>
    )
    // In the guide the child is a function, since the cell and the timeline need to know about
    // focus. The plain list passes the name as it is.
    return (
      <GlassPressable
        ref={useRegistered(contentKey(row.key))}
        accessibilityLabel={row.name}
        tone={isGrid ? 'plain' : 'wash'}
        restWash={!isGrid}
        style={styles.row}
        onFocus={() => focus(row, place)}
        onPress={() => play(row)}
        {...(edit && { onLongPress: () => edit(row) })}
      >
        {isGrid
          ? ({ focused }) => (
              <>
                <ChannelCell row={row} focused={focused}>
                  {name}
                </ChannelCell>
                <Timeline row={row} place={place} isInSight={isInSight} focused={focused} timers={timers} />
              </>
            )
          : name}
      </GlassPressable>
    )
  },
  (a, b) =>
    a.row === b.row &&
    a.place === b.place &&
    a.isGrid === b.isGrid &&
    a.isInSight === b.isInSight &&
    a.timers === b.timers &&
    a.focus === b.focus &&
    a.edit === b.edit,
)

/** Steps through the programmes redraw these two and nothing round them. */
const useScrubbed = ({ key }: ChannelRow) =>
  useGuidePlace(({ scrubbed }) => (scrubbed?.row === key ? scrubbed.startMs : null))

type TimelineProps = Pick<Props, 'row' | 'place' | 'isInSight' | 'timers'> & { focused: boolean }

function Timeline({ row, place, isInSight, focused, timers }: TimelineProps) {
  const { entryFor, hours, width } = useShownGuide(isInSight(place))
  // A row with an empty id has no guide entry to ask for, so its timeline gets undefined
  // programmes.
  const programmes = row.id ? entryFor(row.id)?.programmes : undefined
  return (
    <GuideTimeline
      focused={focused}
      programmes={programmes}
      hours={hours}
      width={width}
      timers={timers}
      scrubbedMs={useScrubbed(row)}
    />
  )
}

function ChannelCell({ row, focused, children }: { row: ChannelRow; focused: boolean; children: ReactNode }) {
  const styles = useStyles()
  const { accent, color } = useBrand()
  // Compared with null and not by truth, because a programme's start is a number and 0 would count
  // as none. While a programme is scrubbed, the focused cell swaps its accent border for a
  // hairline and its wash from focused to held.
  const isScrubbed = useScrubbed(row) !== null
  return (
    <View style={[styles.cell, focused && { borderColor: isScrubbed ? color.hairline : accent }]}>
      <GlassWash focused={focused && !isScrubbed} held={focused && isScrubbed} rest radius={u(12)} />
      {children}
    </View>
  )
}

/**
 * Height and bottom margin of a row add up to CHANNEL_ROW_HEIGHT, which the list uses as its pitch
 * and to work out which rows are in sight. Changing one `u(8)` without the other would shift every
 * later row from its computed place.
 */
const useStyles = themedStyles(palette =>
  StyleSheet.create({
    row: {
      height: CHANNEL_ROW_HEIGHT - u(8),
      marginBottom: u(8),
      paddingHorizontal: ROW_PADDING,
      borderRadius: u(14),
      flexDirection: 'row',
      alignItems: 'center',
      gap: LIVE_GAP,
    },
    cell: {
      width: GUIDE_CELL_WIDTH,
      height: '100%',
      flexDirection: 'row',
      alignItems: 'center',
      gap: u(18),
      paddingHorizontal: u(14),
      borderRadius: u(14),
      borderWidth: u(2),
      borderColor: 'transparent',
    },
    name: { flexShrink: 1, color: palette.ivory, fontFamily: font.medium, fontSize: u(28), lineHeight: u(36) },
  }),
)
