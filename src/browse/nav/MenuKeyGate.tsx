import { useEffect, useSyncExternalStore } from 'react'
import { TVEventControl } from 'react-native'
import type { MenuTab } from '../../household/menu'
import { useBrowseFocus, useFocusAt } from '../focus/context'
import { isContentKey, isRailKey, railKey } from '../keys'

/** Leaves the remote's menu key to the system where Back would leave the app too; everywhere else it is the app's. */
export function MenuKeyGate({ atStart, start }: { atStart: boolean; start: MenuTab }) {
  const { model } = useBrowseFocus()
  const armed = useSyncExternalStore(model.subscribe, model.armed)
  const leaves = useFocusAt(
    key => atStart && !isContentKey(armed ?? key) && (!isRailKey(key) || key === railKey(start)),
  )
  useEffect(() => {
    if (leaves) return undefined
    TVEventControl.enableTVMenuKey()
    return () => TVEventControl.disableTVMenuKey()
  }, [leaves])
  return null
}
