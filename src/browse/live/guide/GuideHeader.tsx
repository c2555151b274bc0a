/*
 * Draws the head of the guide: the day at the left, then the clock times of the half hours and an
 * outlined chip with the time now. Window and width come in as props, and one mapping from time to
 * distance places marks and chip alike. The chip is worked out first, because the marks are
 * filtered against it before anything is drawn. When the guide is moved ahead, the day also gets a
 * line that says by how much.
 */
import { memo } from 'react'
import { StyleSheet, View } from 'react-native'
import { clockTime } from '../../../ui/clock'
import { useBrand } from '../../../ui/theme/BrandContext'
import { BrandText } from '../../../ui/theme/BrandText'
import { font } from '../../../ui/theme/fonts'
import { u } from '../../../ui/theme/layout'
import { themedStyles } from '../../../ui/theme/themedStyles'
import { GUIDE_CELL_WIDTH, GUIDE_HEADER_HEIGHT, LIST_MARGIN, LIVE_GAP, ROW_PADDING } from '../../sizes'
import { along, GUIDE_WINDOW_MS, type GuideWindowState, guideDayLabel, HALF_HOUR_MS } from './window'

const CHIP = u(64)
/** How long a time is in the marks' letters. */
const MARK = u(84)
/**
 * Marks stand where a half hour begins, so the end of the window gets none.
 */
const MARKS = GUIDE_WINDOW_MS / HALF_HOUR_MS

/** The day and the half hours, standing over the timelines of the rows below. */
export const GuideHeader = memo(function GuideHeader({ width, window }: { width: number; window: GuideWindowState }) {
  const styles = useStyles()
  const { accent } = useBrand()
  const { startMs, endMs, nowMs, offsetHalfHours } = window
  // Half its width comes off so that the chip's middle stands at now. Outside the window it is
  // null, and then all marks stay.
  const chip = startMs <= nowMs && nowMs <= endMs ? along(nowMs, window, width) - CHIP / 2 : null
  // A time that the chip would half hide goes altogether; the chip says nearly the same.
  const marks = Array.from({ length: MARKS }, (_, index) => startMs + index * HALF_HOUR_MS).filter(time => {
    const left = along(time, window, width)
    // With the chip from 100 to 164 units, a mark at 170 stays. One at 150 goes, and so does one
    // at 20, whose letters reach to 104.
    return chip === null || chip + CHIP < left || chip > left + MARK
  })
  // An offset of 3 half hours reads "+1.5h". The chip shows "8:10" where the clock gives "8:10
  // PM".
  return (
    <View style={styles.header}>
      <View style={styles.day}>
        <BrandText numberOfLines={1} style={styles.dayText}>
          {guideDayLabel(window)}
        </BrandText>
        {offsetHalfHours > 0 && (
          <BrandText numberOfLines={1} style={styles.moved}>{`+${offsetHalfHours / 2}h · Back for Now`}</BrandText>
        )}
      </View>
      <View style={{ width }}>
        {marks.map(time => (
          <BrandText key={time} style={[styles.mark, { left: along(time, window, width) }]}>
            {clockTime(time)}
          </BrandText>
        ))}
        {chip !== null && (
          <View style={[styles.now, { borderColor: accent, left: chip }]}>
            <BrandText style={styles.nowText}>{clockTime(nowMs).replace(/ [AP]M$/, '')}</BrandText>
          </View>
        )}
      </View>
    </View>
  )
})

const useStyles = themedStyles(palette =>
  StyleSheet.create({
    header: {
      height: GUIDE_HEADER_HEIGHT,
      flexDirection: 'row',
      alignItems: 'center',
      gap: LIVE_GAP,
      paddingHorizontal: LIST_MARGIN + ROW_PADDING,
    },
    // One below the other: beside "Tomorrow · Wed 30 Dec" no room is left for the way back.
    day: { width: GUIDE_CELL_WIDTH },
    dayText: { color: palette.ivory, fontFamily: font.semi, fontSize: u(22), lineHeight: u(26) },
    moved: {
      marginBottom: u(10),
      color: palette.notice,
      fontFamily: font.medium,
      fontSize: u(20),
      lineHeight: u(24),
    },
    mark: { position: 'absolute', top: -u(13), color: palette.muted, fontFamily: font.medium, fontSize: u(20) },
    now: {
      position: 'absolute',
      top: -u(18),
      width: CHIP,
      height: u(34),
      alignItems: 'center',
      justifyContent: 'center',
      borderRadius: u(17),
      borderWidth: u(2),
      backgroundColor: palette.raised,
    },
    nowText: { color: palette.ivory, fontFamily: font.semi, fontSize: u(18) },
  }),
)
