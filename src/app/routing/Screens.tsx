/*
 * Turns the screen it is told to show into components and feeds them from the store. Startup is
 * drawn by itself; the other screens sit inside the brand's look. The choice of screen is made by
 * the caller: the pieces here only write state, such as startupDone or connected, or call a
 * concern. Pieces whose data isn't there yet draw nothing.
 */
import { useMemo } from 'react'
import { useStore } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { PairScreen } from '../../device/PairScreen'
import { CONTROL_PLANE_URL } from '../../platform/build'
import { ChooseSource } from '../../settings/onboarding/ChooseSource'
import { GettingReady } from '../../settings/onboarding/GettingReady'
import { installedVersionName } from '../../settings/updates/installed'
import { BrandProvider } from '../../ui/theme/BrandContext'
import { brandLook } from '../../ui/theme/brandLook'
import type { Root } from '../root'
import { startupProgress } from '../startup/progress'
import { StartupScreen } from '../startup/StartupScreen'
import { branding } from '../state/derived/device'
import { AddServerLayer } from './layers/AddServerLayer'
import { PinLayer } from './layers/PinLayer'
import { Stage } from './Stage'
import { opensLastSource, type Screen } from './screen'

export function Screens({ root, screen }: { root: Root; screen: Screen }) {
  const operator = useStore(root.store, branding)
  // Until the household's own screens show, the TV speaks for itself and not for an operator.
  const isOwnLook = screen === 'pairing' || screen === 'connected'
  // Memoised so that the provider's value stays the same object until the operator or the kind of
  // screen changes. On 'connected', for instance, the look is built from null even when an
  // operator is already known.
  const look = useMemo(() => brandLook(isOwnLook ? null : operator), [isOwnLook, operator])
  if (screen === 'startup') return <Startup root={root} />
  return (
    <BrandProvider look={look}>
      {screen === 'stage' && <Stage root={root} />}
      {screen === 'pin' && <PinLayer root={root} />}
      {isOwnLook && <Pairing root={root} connected={screen === 'connected'} />}
      {screen === 'getting-ready' && <Preparing root={root} />}
      {screen === 'media-setup' && <AddServerLayer root={root} />}
      {screen === 'choose-source' && <Choosing root={root} />}
    </BrandProvider>
  )
}

/**
 * Read once, when the module loads. A null answer becomes undefined, which leaves the version prop
 * unset.
 */
const VERSION = installedVersionName() ?? undefined

/**
 * Two conditions must meet before the screen may end: the steps are done and nothing is still
 * opening. With progress at 1 and loading still true, ready stays false.
 */
function Startup({ root: { store } }: { root: Root }) {
  // Left earlier, it would give way to nothing.
  const busy = useStore(store, state => state.loading || opensLastSource(state))
  const { progress, caption } = startupProgress(useStore(store, state => state.doneSteps))
  return (
    <StartupScreen
      ready={!busy && progress >= 1}
      progress={progress}
      caption={caption}
      version={VERSION}
      onDone={() => store.setState({ startupDone: true })}
    />
  )
}

/**
 * Serves both 'pairing' and 'connected'. Once connected, the notice is withheld and no setup code
 * can be redeemed; before that, redeeming also waits for a pairing to exist. Leaving the connected
 * screen is a matter of clearing the flag.
 */
function Pairing({ root, connected }: { root: Root; connected: boolean }) {
  const { pairing, notice } = useStore(
    root.store,
    useShallow(({ pairing, notice }) => ({ pairing, notice })),
  )
  // Code and expiry are null until a pairing is there, so the screen has to stand without them.
  return (
    <PairScreen
      connected={connected}
      code={pairing?.code ?? null}
      expiresAt={pairing?.expiresAt ?? null}
      notice={connected ? null : notice}
      pairUrl={CONTROL_PLANE_URL}
      {...(pairing && !connected && { redeemSetupCode: root.pairing.redeemSetupCode })}
      registerBack={root.layerBacks.register('setup-code')}
      onConnected={() => root.store.setState({ connected: false })}
    />
  )
}

/**
 * Follows one source through its preparation. The guide's status is a separate part of the state,
 * so it can move on while the source's own state stays put.
 */
function Preparing({ root: { store, sourceChoice } }: { root: Root }) {
  const gettingReady = useStore(store, state => state.gettingReady)
  const guide = useStore(store, state => state.guideStatus)
  if (!gettingReady) return null
  return (
    <GettingReady
      name={gettingReady.name}
      state={gettingReady.state}
      guide={guide}
      onBack={sourceChoice.backToChoices}
      onStart={sourceChoice.startWatching}
    />
  )
}

/**
 * Only an active bootstrap holds the sources and branding used below, so any other status draws
 * nothing. A missing operator name is passed on as an empty one.
 */
function Choosing({ root: { store, sourceChoice, mediaSetup } }: { root: Root }) {
  const { bootstrap, notice } = useStore(
    store,
    useShallow(({ bootstrap, notice }) => ({ bootstrap, notice })),
  )
  if (bootstrap?.status !== 'active') return null
  return (
    <ChooseSource
      notice={notice}
      providerSources={bootstrap.assignedSources}
      onChoose={source => void sourceChoice.prepare(bootstrap.branding.name ?? '', source)}
      onConnect={sourceChoice.connectOwn}
      onMediaServers={() => void mediaSetup.chooseAsSource()}
    />
  )
}
