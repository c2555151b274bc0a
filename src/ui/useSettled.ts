import { useEffect, useRef, useState } from 'react'

const SETTLE_MS = 400

/** Keeps the category before this one for the moment that reading takes, so that the list doesn't blink on every step. */
export function useSettled<Row>(category: number, rows: readonly Row[], isRead: boolean) {
  const [givenUp, setGivenUp] = useState<number | null>(null)
  const last = useRef({ category, rows })
  if (isRead || givenUp === category) last.current = { category, rows }
  useEffect(() => {
    setGivenUp(null)
    if (isRead) return undefined
    const timer = setTimeout(() => setGivenUp(category), SETTLE_MS)
    return () => clearTimeout(timer)
  }, [category, isRead])
  return last.current
}
