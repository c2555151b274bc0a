import { useState } from 'react'
import type { MediaTitles } from '../../media/records'
import type { ContentKey } from '../keys'
import { TitleButton } from './TitleButton'

type Props = {
  itemKey: ContentKey
  url: string
  watched: boolean
  titles: MediaTitles
  /** Addresses that the mark covers too. */
  covers?: readonly string[]
  /** How many episodes a press marks. It asks first then. */
  episodes?: number
  season?: boolean
  onFocus(): void
}

/** Marks a title as watched, or as not. Its words turn over when the new mark comes back. */
export function WatchedButton({ itemKey, url, watched, titles, covers, episodes, season = false, onFocus }: Props) {
  const [asking, setAsking] = useState(false)
  const [failed, setFailed] = useState(false)
  const [marking, setMarking] = useState(false)

  async function mark(): Promise<void> {
    setAsking(false)
    setFailed(false)
    setMarking(true)
    try {
      await titles.setWatched(url, !watched, covers)
    } catch {
      setFailed(true)
    } finally {
      setMarking(false)
    }
  }

  return (
    <TitleButton
      itemKey={itemKey}
      icon="check"
      label={failed ? 'Not marked. Try again' : markWords({ watched, season, episodes: asking ? episodes : undefined })}
      onFocus={onFocus}
      onBlur={() => {
        setAsking(false)
        setFailed(false)
      }}
      onPress={() => {
        if (marking) return
        if (episodes !== undefined && !asking) setAsking(true)
        else void mark()
      }}
    />
  )
}

type Mark = { watched: boolean; season: boolean; episodes: number | undefined }

/** With `episodes` it is a question. */
function markWords({ watched, season, episodes }: Mark): string {
  const wanted = watched ? 'unwatched' : 'watched'
  if (episodes === undefined) return `Mark ${season ? 'season ' : ''}as ${wanted}`
  return `Mark ${episodes === 1 ? '1 episode' : `all ${episodes} episodes`} as ${wanted}?`
}
