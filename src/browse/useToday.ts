import { useEffect, useState } from 'react'

/** The start of the local day. Televisions run over midnight. */
export function useToday(): number {
  const [day, setDay] = useState(today)
  useEffect(() => {
    const timer = setInterval(() => setDay(today()), 60_000)
    return () => clearInterval(timer)
  }, [])
  return day
}

function today(): number {
  return new Date().setHours(0, 0, 0, 0)
}
