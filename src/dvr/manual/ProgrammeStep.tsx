import { dayHeading } from '../controls/choices'
import { DvrButton } from '../controls/DvrButton'
import { DvrListRow } from '../controls/DvrListRow'
import { SheetActions, SheetBody, SheetHeader, SheetRows, SheetText } from '../sheets/SheetFrame'
import { airingBadge, lengthOf, timesOf } from './airings'
import { channelCount, counted, type ShowAiring, type ShowGroup } from './shows'
import { firstOf, type StepProps } from './stepProps'

/** All coming airings of one show. */
export function ProgrammeStep({
  state,
  move,
  first,
  nowMs,
  schedules,
  show,
  onClose,
}: StepProps & { show: ShowGroup }) {
  const { airings, title, description } = show
  const channels = counted(channelCount(show), 'channel')
  const preferred = firstOf(state, airings.map(rowKey), airings[0] && rowKey(airings[0]))
  return (
    <>
      <SheetHeader
        kicker="PROGRAMME AIRINGS"
        title={title}
        titleLines={2}
        meta={`${counted(airings.length, 'upcoming airing')} across ${channels} — pick an airing to record or set a series pass.`}
      />
      {description ? <SheetText kind="description">{description}</SheetText> : null}
      <SheetBody>
        <SheetRows>
          {airings.map(airing => {
            const { channel, programme } = airing
            const row = rowKey(airing)
            return (
              <DvrListRow
                key={row}
                ref={row === preferred ? first : undefined}
                title={channel.channelName}
                logoLabel={channel.channelName}
                logoUrl={channel.channelLogo}
                subtitle={`${dayHeading(programme.startMs, nowMs)}  ·  ${timesOf(programme)}  (${lengthOf(programme)})`}
                meta={programme.description}
                {...airingBadge(channel.channelId, programme, schedules, nowMs)}
                chevron
                onPress={() => move({ to: 'airing', channel, programme, row })}
              />
            )
          })}
        </SheetRows>
      </SheetBody>
      <SheetActions>
        <DvrButton label="Back to search" onPress={() => move({ to: 'back' })} />
        <DvrButton label="Close" onPress={onClose} />
      </SheetActions>
    </>
  )
}

function rowKey({ channel, programme }: ShowAiring): string {
  return `${channel.channelId}-${programme.startMs}`
}
