import { useEffect } from 'react'
import { useStableCallbacks } from '../../ui/useStableCallbacks'

/** How whoever shows a sheet learns what Back does in it. */
export type RegisterBack = (handler: (() => boolean) | null) => void

export function useBackStep(registerBack: RegisterBack, back: () => void): void {
  const calls = useStableCallbacks({ registerBack, back })
  useEffect(() => {
    calls.registerBack(() => {
      calls.back()
      return true
    })
    return () => calls.registerBack(null)
  }, [calls])
}
