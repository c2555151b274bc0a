/*
 * Shows one full-size screen at a time out of SCENES, picked in the bar at the top or by the scene
 * parameter of the page's address. The scenes that need to react, such as the profile list, the
 * PIN prompt and the category editor, are small wrappers that hold in local state what a device
 * would store. Switching scenes remounts the screen, so each starts afresh.
 */
import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { CategorySummary } from '../../../../src/catalog/view'
import type { Profile } from '../../../../src/device/client'
import { CategoryMenu } from '../../../../src/device/controls/CategoryMenu'
import type { CategoryState } from '../../../../src/device/controls/categoryStates'
import { EditCategories } from '../../../../src/device/controls/EditCategories'
import { PinPrompt } from '../../../../src/device/profiles/PinPrompt'
import { ProfileSwitch } from '../../../../src/device/profiles/ProfileSwitch'
import WhosWatching from '../../../../src/device/profiles/WhosWatching'
import { elapsedAwake } from '../../../../src/platform/elapsed'
import { LensBar } from '../../../../src/ui/glass/LensBar'
import { u } from '../../../../src/ui/theme/layout'
import { useBack } from '../useBack'

const NAMES = [
  'Home',
  'Maximiliane-Katharina von und zu Hohenfels',
  'Ben',
  '🇫🇮 Aino',
  'Grandma',
  'Nobody in particular',
]
const COLOURS = ['sage', 'ocean', 'plum', 'sand', 'slate', 'rose', null] as const

/**
 * The remainders mix the cases in a fixed way. Place 2 is a child without a PIN; place 7 is the
 * first child with one (7 % 5 is 2, 7 % 3 is 1). Six names against seven colours means a repeated
 * name comes back in another colour, or in none.
 */
const people = (count: number): Profile[] =>
  Array.from({ length: count }, (_, place) => ({
    id: String(place),
    name: NAMES[place % NAMES.length] ?? '',
    colour: COLOURS[place % COLOURS.length],
    kids: place % 5 === 2,
    pinSet: place % 3 === 1,
  }))

const LONG = 'UK | Documentaries and everything else that did not fit anywhere in the provider’s own list'

/**
 * Built as the module loads, so the minute of the locked scene runs from then and not from its
 * opening. The wrappers and nothing can be used before their place in the text because function
 * declarations are hoisted; NAMES, a constant, has to stand above.
 */
const SCENES = {
  one: <Watching count={1} />,
  six: <Watching count={6} notice="Choose a viewing profile." />,
  fifteen: <Watching count={15} />,
  pin: <Prompt />,
  'new pin': <Prompt create />,
  locked: <PinPrompt notice={null} kicker="PROFILE PIN" lockedUntil={elapsedAwake() + 60_000} onSubmit={() => {}} />,
  menu: <CategoryMenu name={LONG} locked={false} canLock onHide={nothing} onLock={nothing} onEdit={nothing} />,
  editor: <Editor />,
  splash: (
    <ProfileSwitch name={NAMES[1] ?? ''} colour="plum" caption="Getting Home ready" ready={false} onDone={nothing} />
  ),
} satisfies Record<string, ReactNode>

type Scene = keyof typeof SCENES

/** The screens about who watches and what they may see, each as it fills a television. */
export function Viewers() {
  const asked = new URLSearchParams(location.search).get('scene')
  // Falls back to the six profiles when the address asks for no scene.
  const [scene, setScene] = useState<Scene>(asked && asked in SCENES ? (asked as Scene) : 'six')
  return (
    <View style={styles.section}>
      <LensBar
        choices={(Object.keys(SCENES) as Scene[]).map(id => ({ id, label: id }))}
        chosen={scene}
        onChoose={setScene}
      />
      <View key={scene} style={styles.screen}>
        {SCENES[scene]}
      </View>
    </View>
  )
}

function Watching({ count, notice = null }: { count: number; notice?: string | null }) {
  // The count is read at mount only. Three scenes share this component, and without the key on the
  // scene's View React would keep the old profiles when going from one to six.
  const [profiles, setProfiles] = useState(() => people(count))
  const [current, setCurrent] = useState('0')
  const registerBack = useBack()
  return (
    <WhosWatching
      profiles={profiles}
      currentProfileId={current}
      notice={notice}
      registerBack={registerBack}
      onSelect={setCurrent}
      onAdd={async ({ pin, ...values }) => {
        // Ids are places in the list, so the next is its length: with six profiles the new one is
        // 6. That stays unique because profiles are never removed here. The PIN itself is dropped
        // and just the fact of having one is kept.
        const added = { ...values, id: String(profiles.length), pinSet: pin !== undefined }
        setProfiles([...profiles, added])
        return added
      }}
      onEdit={async (id, changes) => {
        setProfiles(profiles.map(profile => (profile.id === id ? { ...profile, ...changes } : profile)))
      }}
    />
  )
}

/** Takes no PIN. */
function Prompt({ create = false }: { create?: boolean }) {
  const [notice, setNotice] = useState<string | null>(null)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  // Stops a pending answer when the prompt goes away, so that it does not set state after
  // unmounting.
  useEffect(() => () => clearTimeout(timer.current), [])
  return (
    <PinPrompt
      create={create}
      notice={notice}
      onSubmit={() => {
        // Cleared first, so the same message disappears and returns 300 ms later; otherwise a
        // second wrong PIN would change nothing on the screen.
        setNotice(null)
        timer.current = setTimeout(() => setNotice('PIN does not match.'), 300)
      }}
    />
  )
}

const CATEGORIES: CategorySummary[] = [
  { name: LONG, size: 12 },
  ...Array.from({ length: 300 }, (_, place) => ({ name: `Category ${place + 1}`, size: 40 })),
]

function Editor() {
  const [states, setStates] = useState<Record<string, CategoryState>>({
    'Category 1': 'hidden',
    'Category 2': 'locked',
  })
  // Categories without an entry count as shown. The kind is ignored, so a state applies to that
  // name under every kind. The function changes identity only when states does.
  const stateOf = useCallback((_: unknown, { name }: CategorySummary) => states[name] ?? 'shown', [states])
  return (
    <EditCategories
      sourceName="television.example:8080"
      canLock
      categories={kind => (kind === 'series' ? NONE : CATEGORIES)}
      stateOf={stateOf}
      onStep={(_, { name }, _state, next) => setStates(old => ({ ...old, [name]: next }))}
    />
  )
}

/**
 * One shared array, so the series list is the same object on each render.
 */
const NONE: CategorySummary[] = []
function nothing(): void {}

/**
 * Laid out at the full 1920 by 1080 units and then drawn at 0.78, about 1498 by 842, from the top
 * left corner. The transform leaves the layout size alone, so the screens inside still measure a
 * whole television.
 */
const styles = StyleSheet.create({
  section: { gap: u(16) },
  screen: {
    width: u(1920),
    height: u(1080),
    overflow: 'hidden',
    transform: [{ scale: 0.78 }],
    transformOrigin: 'top left',
  },
})
