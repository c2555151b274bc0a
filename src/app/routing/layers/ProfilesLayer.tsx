/*
 * Draws the choice of who is watching while the panel is 'profiles'. One slice of the store feeds
 * it, and choosing, adding and editing go to the root's profiles. Coverable gives the focus back
 * after something has lain over it.
 */
import { useStore } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import WhosWatching from '../../../device/profiles/WhosWatching'
import type { Root } from '../../root'
import { profilesOf } from '../../state/derived/device'
import { settingsCovered } from '../../state/derived/screen'
import { currentProfile } from '../../state/derived/viewer'
import { Coverable } from './Coverable'
import { usePanelBack } from './panelBack'

export function ProfilesLayer({ root }: { root: Root }) {
  const { store, profiles } = root
  const { open, covered, ...shown } = useStore(
    store,
    useShallow(state => ({
      open: state.panel === 'profiles',
      covered: settingsCovered(state),
      profiles: profilesOf(state),
      currentProfileId: currentProfile(state)?.id ?? null,
      notice: state.notice,
    })),
  )
  // Being a hook, this has to run before the early return, also while the panel is closed.
  const registerBack = usePanelBack(root)
  if (!open) return null
  return (
    <Coverable covered={covered}>
      <WhosWatching
        {...shown}
        covered={covered}
        onSelect={profiles.select}
        onAdd={profiles.add}
        onEdit={profiles.edit}
        registerBack={registerBack}
      />
    </Coverable>
  )
}
