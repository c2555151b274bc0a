import { useEffect, useState } from 'react'
import { followClock } from '../ui/useNow'

/** The start of the local day. Televisions run over midnight. */
export function useToday(): number {
  const [day, setDay] = useState(today)
  useEffect(() => followClock(60_000, () => setDay(today())), [])
  return day
}

function today(): number {
  return new Date().setHours(0, 0, 0, 0)
}
