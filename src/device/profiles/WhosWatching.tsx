/*
 * Shows the viewing profiles as tiles and switches between that list, a managing mode of it, and a
 * form for adding or editing one. `WhosWatching` holds which of these is shown and the id last
 * saved; `People` draws the tiles and asks for a change through `onShow`. Choosing a tile calls
 * `onSelect` in the list but opens the form while managing. Saving waits for the parent's `onAdd`
 * or `onEdit` and then returns to the list, where the saved profile is preferred for the focus.
 */
import { type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react'
import { ScrollView, StyleSheet, TVFocusGuideView, View } from 'react-native'
import { BrandMark } from '../../ui/brand/BrandMark'
import { TextButton } from '../../ui/glass/TextButton'
import { insistOnFocus } from '../../ui/insistOnFocus'
import { BrandText } from '../../ui/theme/BrandText'
import { font } from '../../ui/theme/fonts'
import { u } from '../../ui/theme/layout'
import { themedStyles } from '../../ui/theme/themedStyles'
import { useUncovered } from '../../ui/useUncovered'
import type { NewProfile, Profile, ProfileChanges } from '../client'
import { AddPerson, Person } from './Person'
import { ProfileForm } from './ProfileForm'

export type WhosWatchingProps = {
  profiles: readonly Profile[]
  currentProfileId: string | null
  notice: string | null
  /** Whether profiles can be added and edited here. */
  canChange?: boolean
  onSelect(profileId: string): void
  onAdd(values: NewProfile): Promise<{ id: string } | undefined>
  onEdit(profileId: string, changes: ProfileChanges): Promise<unknown>
  /** The question for a PIN lies over the screen. */
  covered?: boolean
  /** While it is set, Back belongs to this screen. */
  registerBack?(handler: (() => void) | null): void
}

/**
 * Only 'edit' carries a profile, so the form can't be opened for editing without one.
 */
type Shown = { kind: 'list' | 'manage' | 'add' } | { kind: 'edit'; profile: Profile }

const LIST: Shown = { kind: 'list' }

export default function WhosWatching(props: WhosWatchingProps) {
  const { registerBack, onAdd, onEdit } = props
  const styles = useStyles()
  const [shown, setShown] = useState(LIST)
  const [savedId, setSavedId] = useState<string>()
  // An effect event calls the newest `registerBack`, so a parent that passes a new function on
  // each render doesn't make the effects below register again.
  const register = useEffectEvent((handler: (() => void) | null) => registerBack?.(handler))
  useEffect(() => {
    // In the plain list Back is handed back with null. From managing, adding or editing, Back
    // leads straight to the list; an edit doesn't return to managing first.
    register(shown.kind === 'list' ? null : () => setShown(LIST))
  }, [shown])
  // Gives Back up on unmount too; otherwise the parent would keep a handler that sets the state of
  // a screen that is gone.
  useEffect(() => () => register(null), [])

  // If `onAdd` or `onEdit` rejects, the lines after it don't run: the form stays open with what
  // was typed, and the rejection goes to the form that called `onSave`.
  async function save(values: NewProfile): Promise<void> {
    if (shown.kind === 'edit') {
      const { id } = shown.profile
      // Only name and colour are passed on; whatever else the form's values hold is dropped for an
      // existing profile.
      await onEdit(id, { name: values.name, colour: values.colour })
      setSavedId(id)
    } else {
      // `onAdd` may resolve to undefined. The saved id is then cleared, the list still comes back,
      // and the focus falls to the current profile.
      setSavedId((await onAdd(values))?.id)
    }
    setShown(LIST)
  }

  const edited = shown.kind === 'edit' ? shown.profile : null
  return (
    <View style={styles.stage}>
      {edited || shown.kind === 'add' ? (
        <>
          <Brand />
          <ProfileForm key={edited?.id} profile={edited} onCancel={() => setShown(LIST)} onSave={save} />
        </>
      ) : (
        <People {...props} managing={shown.kind === 'manage'} savedId={savedId} onShow={setShown} />
      )}
    </View>
  )
}

function Brand() {
  return (
    <View style={useStyles().brand}>
      <BrandMark />
    </View>
  )
}

type PeopleProps = WhosWatchingProps & { managing: boolean; savedId?: string; onShow(shown: Shown): void }

function People({ managing, savedId, onShow, ...props }: PeopleProps) {
  const { profiles, currentProfileId, notice, canChange = true, covered = false, onSelect } = props
  const styles = useStyles()
  // Lost whenever the form replaces the list, since `People` is unmounted then. After an edit it
  // is therefore `savedId` that leads, not the tile pressed before.
  const [chosenId, setChosenId] = useState<string>()
  const first = useFirstFocus()
  useUncovered(covered, first)
  // The first id that still belongs to a listed profile wins: the one just pressed, then the one
  // just saved, then the current one. With 'b' saved, 'a' current and nothing pressed it is 'b';
  // if 'b' isn't in `profiles`, it is 'a'. If none is listed the first profile is taken, and with
  // no profiles it is undefined, which gives the ref to the add tile.
  const wanted =
    [chosenId, savedId, currentProfileId].find(id => profiles.some(profile => profile.id === id)) ?? profiles[0]?.id
  return (
    <ScrollView contentContainerStyle={styles.people} showsVerticalScrollIndicator={false}>
      <Brand />
      <BrandText style={styles.title}>Who’s watching?</BrandText>
      {managing && <BrandText style={styles.line}>Choose a profile to edit.</BrandText>}
      {profiles.length > 0 || canChange ? (
        <TVFocusGuideView style={styles.tiles}>
          {profiles.map(profile => (
            <Person
              key={profile.id}
              profile={profile}
              current={profile.id === currentProfileId}
              tileRef={profile.id === wanted ? first : undefined}
              onChoose={chosen => {
                // Moves the shared ref to the pressed tile before the parent hears of the choice,
                // so that `useUncovered` has this tile if a PIN question covers the screen.
                setChosenId(chosen.id)
                if (managing) onShow({ kind: 'edit', profile: chosen })
                else onSelect(chosen.id)
              }}
            />
          ))}
          {canChange && (
            <AddPerson tileRef={wanted === undefined ? first : undefined} onPress={() => onShow({ kind: 'add' })} />
          )}
        </TVFocusGuideView>
      ) : (
        <BrandText style={styles.line}>No viewing profiles yet. Add one on the website.</BrandText>
      )}
      {canChange && profiles.length > 0 && (
        <TextButton
          label={managing ? 'Done' : 'Manage profiles'}
          style={styles.manage}
          onPress={() => onShow(managing ? LIST : { kind: 'manage' })}
        />
      )}
      {notice !== null && <BrandText style={styles.notice}>{notice}</BrandText>}
    </ScrollView>
  )
}

/** The tile that the focus goes to when the people come into view, and not again while they stay. */
function useFirstFocus(): RefObject<View | null> {
  const tile = useRef<View>(null)
  // Takes the ref itself, not the tile in it, because the ref can move to another tile later. The
  // empty list runs this once per mount: again after the form closes, but not when managing is
  // switched on or off.
  useEffect(() => insistOnFocus(tile), [])
  return tile
}

const useStyles = themedStyles(color =>
  StyleSheet.create({
    stage: { ...StyleSheet.absoluteFill, backgroundColor: color.stage },
    brand: { position: 'absolute', left: u(120), top: u(72) },
    people: {
      flexGrow: 1,
      alignItems: 'center',
      justifyContent: 'center',
      paddingHorizontal: u(120),
      paddingTop: u(56),
      paddingBottom: u(48),
    },
    title: { color: color.ivory, fontFamily: font.display, fontSize: u(84), lineHeight: u(100) },
    line: { marginTop: u(8), color: color.text, fontFamily: font.body, fontSize: u(28), lineHeight: u(38) },
    tiles: {
      flexDirection: 'row',
      flexWrap: 'wrap',
      justifyContent: 'center',
      columnGap: u(12),
      rowGap: u(24),
      marginTop: u(36),
    },
    manage: { marginTop: u(36) },
    notice: { marginTop: u(20), color: color.notice, fontFamily: font.medium, fontSize: u(28), lineHeight: u(38) },
  }),
)
