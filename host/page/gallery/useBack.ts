import { useCallback, useRef } from 'react'
import { BackHandler } from 'react-native'

/** Hands the remote's Back to whichever handler a screen registered last. */
export function useBack() {
  const subscription = useRef<{ remove(): void }>(null)
  return useCallback((handler: (() => unknown) | null) => {
    subscription.current?.remove()
    subscription.current =
      handler &&
      BackHandler.addEventListener('hardwareBackPress', () => {
        handler()
        return true
      })
  }, [])
}
