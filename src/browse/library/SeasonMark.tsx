import { HolidayIcon } from '../../ui/brand/HolidayIcon'
import { type HolidayKey, holidayArt } from '../../ui/brand/holidayArt'

/** The icon of the season that a shelf is for. */
export function SeasonMark({ season, height }: { season: string | undefined; height: number }) {
  return season && Object.hasOwn(holidayArt, season) ? (
    <HolidayIcon icon={season as HolidayKey} height={height} />
  ) : null
}
