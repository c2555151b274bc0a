// The way to a folder for recordings: find a server, sign in, choose a share and a folder, check it and keep it. Answers
// that come after the viewer went elsewhere are dropped: a check that passes then would still turn recording on.

import { createStore } from 'zustand/vanilla'
import type { DvrEngine } from '../engine'
import type { DvrSettings, DvrStorage, DvrStorageKind, FoundDevice } from '../records'
import { formatBytes } from '../words'
import {
  formOf,
  formProblem,
  joinSubpath,
  NOT_SAVED,
  newFolderName,
  parentSubpath,
  type StorageForm,
  targetOf,
} from './target'

export type WizardStep = 'devices' | 'auth' | 'shares' | 'folder' | 'manual'

/**
 * The wizard tests for scanNetwork, listShares, listFolders and createFolder before it calls them,
 * so an engine may come without them. supportedStorageKinds and testStorage are used without such
 * a test and have to be there.
 */
export type WizardPorts = Pick<
  DvrEngine,
  'supportedStorageKinds' | 'testStorage' | 'scanNetwork' | 'listShares' | 'listFolders' | 'createFolder'
> & {
  settings: DvrSettings
  saveSettings(settings: DvrSettings): Promise<void>
  onComplete(): void
  onClose(): void
}

export type WizardStatus = { text: string; tone: 'neutral' | 'error' | 'success' }

export type WizardState = {
  step: WizardStep
  form: StorageForm
  /** How the chosen server is called. */
  server: string
  devices: readonly FoundDevice[]
  isScanning: boolean
  /** The last scan has ended. */
  isScanned: boolean
  shares: readonly string[]
  folders: readonly string[]
  isBusy: boolean
  newFolder: { isOpen: boolean; name: string }
  status: WizardStatus | null
}

/** What the folder step's main button is called; two texts name it. */
export const USE_FOLDER = 'Use this folder'
const NEW_FOLDER = { isOpen: false, name: 'Kavri DVR' }
/**
 * Looked for in the lower-cased error message, inside longer words too: “Authentication failed”
 * holds 'auth', so listFolders sends the viewer to sign in, while “Host not found” holds none of
 * them and is shown as it is on the current step.
 */
const REFUSED = ['permission', 'denied', 'auth', 'logon', 'access']

export type StorageWizard = ReturnType<typeof createStorageWizard>

/**
 * Keeps the state in a store and returns the moves a screen can make on it. Nothing runs at
 * creation: devices appear after scan is called. isClosed isn't reset, so once the wizard has
 * ended, no answer gets through wait any more and a new wizard is needed.
 */
export function createStorageWizard(ports: WizardPorts) {
  const form = formOf(ports.settings.storage, ports.supportedStorageKinds[0] ?? 'local')
  const store = createStore<WizardState>(() => ({
    step: ports.scanNetwork ? 'devices' : 'manual',
    form,
    server: form.host,
    devices: [],
    isScanning: false,
    isScanned: false,
    shares: [],
    folders: [],
    isBusy: false,
    newFolder: NEW_FOLDER,
    status: null,
  }))
  const current = () => store.getState()
  const set = (change: Partial<WizardState>) => store.setState(change)
  const say = (text: string, tone: WizardStatus['tone']) => set({ status: { text, tone } })
  // Adds to the form as it stands now. The store merges one level deep, so handing a partial form
  // to set would lose its other fields.
  const fill = (fields: Partial<StorageForm>) => set({ form: { ...current().form, ...fields } })

  let isClosed = false
  // Number of the newest wait; leave raises it too, which makes a running one stale. Scans are
  // counted apart, so moving between steps doesn't lose a scan's result.
  let latest = 0
  let scans = 0

  /** Ends whatever runs without effect. */
  function leave(): void {
    latest += 1
    set({ isBusy: false })
  }

  /** Does something that takes a while. `then` gets the answer only if the viewer still waits for it. */
  async function wait<Answer>(answer: Promise<Answer>, then: (answer: Answer) => unknown): Promise<void> {
    latest += 1
    const of = latest
    set({ isBusy: true })
    const value = await answer
    // With calls 4 and 5 under way, the answer to 4 finds latest at 5 and stops here, leaving
    // isBusy to call 5.
    if (isClosed || of !== latest) return
    // Cleared before `then` runs, because `then` may start a wait of its own, as the save after a
    // passed check does, and that sets it again.
    set({ isBusy: false })
    await then(value)
  }

  function goTo(step: WizardStep): void {
    leave()
    set({ step, status: null })
  }

  function close(): void {
    // Set first, so whatever onClose sets off already finds the wizard closed.
    isClosed = true
    ports.onClose()
  }

  async function scan(): Promise<void> {
    scans += 1
    const of = scans
    set({ isScanning: true, isScanned: false, status: null })
    const devices = (await ports.scanNetwork?.()) ?? []
    // If a second scan began meanwhile, the first one's list is dropped and isScanning stays on
    // for the second.
    if (of === scans) set({ devices, isScanning: false, isScanned: true })
  }

  /** The login as the calls take it: blanks round a name are typing slips, in a password they may be meant. */
  function login(): [username: string, password: string] {
    const { username, password } = current().form
    return [username.trim(), password]
  }

  /** A first try without asking for a login, or the viewer's own `isSignIn`. */
  async function connect(isSignIn: boolean): Promise<void> {
    const { server, form } = current()
    if (!ports.listShares) return goTo('manual')
    say(`Connecting to ${server}…`, 'neutral')
    // The login goes along on a first try too, with whatever the form already holds.
    await wait(ports.listShares(form.host.trim(), ...login()), answer => {
      // An answer without shares counts as a failure even when it is ok: a first try then leads to
      // the auth step, a sign-in to an error with the step unchanged.
      if (answer.ok && answer.shares.length > 0) {
        set({ shares: answer.shares, status: null, step: 'shares' })
      } else if (isSignIn) {
        say(answer.message || `Could not sign in to ${server}. Check your username and password.`, 'error')
      } else {
        set({ step: 'auth' })
        const asks = answer.authRequired
          ? `${server} requires a username and password.`
          : `Sign in to ${server} to see its shared folders.`
        say(asks, 'neutral')
      }
    })
  }

  // Moves the form to the subpath before asking, so it stays there if the listing fails. After a
  // listing that works, the status passed in is still on show.
  async function listFolders(subpath: string, status: WizardStatus | null = null): Promise<void> {
    fill({ subpath })
    set({ status })
    const { host, share } = current().form
    if (!ports.listFolders) return set({ folders: [] })
    await wait(ports.listFolders(host, share, subpath, ...login()), answer => {
      if (answer.ok) return set({ folders: answer.folders })
      const message = answer.message || 'Could not open this shared folder.'
      if (REFUSED.some(word => message.toLowerCase().includes(word))) {
        set({ step: 'auth' })
        say(`${share} requires a username and password.`, 'error')
      } else {
        set({ folders: [] })
        say(message, 'error')
      }
    })
  }

  /** Only a target that passed its check is ever kept. */
  async function checkAndSave(storage: DvrStorage): Promise<void> {
    say('Checking write access…', 'neutral')
    await wait(ports.testStorage(storage), async check => {
      if (!check.ok) {
        const advice = 'Could not write to this folder. Pick a writable folder or sign in with write permissions.'
        return say(check.message || advice, 'error')
      }
      const free = formatBytes(check.freeBytes)
      say(free ? `Connected · ${free} free` : 'Connected and ready to record', 'success')
      // One save carries the folder and `enabled` together, so recording is switched on along with
      // a target that passed its check.
      const saving = ports.saveSettings({ ...ports.settings, enabled: true, storage })
      // A rejected save is turned into false, so wait gets past its await, clears isBusy and can
      // report NOT_SAVED.
      await wait(
        saving.then(
          () => true,
          () => false,
        ),
        isSaved => (isSaved ? ports.onComplete() : say(NOT_SAVED, 'error')),
      )
    })
  }

  return {
    store,
    scan,
    fill,
    goTo,
    close,
    signIn: () => connect(true),

    /** Whoever shows the wizard has taken it away. */
    end(): void {
      isClosed = true
    },

    tryAsGuest(): Promise<void> {
      // The login is emptied in the form itself, so the folder calls that follow go out as guest
      // too.
      fill({ username: '', password: '' })
      return connect(true)
    },

    async chooseDevice(device: FoundDevice): Promise<void> {
      // Drops what belonged to the server chosen before. Username and password stay in the form
      // and are tried on the new one.
      set({ status: null, shares: [], folders: [], newFolder: NEW_FOLDER, server: device.name })
      fill({ share: '', subpath: '', kind: device.kind })
      if (device.kind === 'local') {
        if (!device.path) return goTo('manual')
        fill({ localPath: device.path })
        return checkAndSave({ kind: 'local', path: device.path, label: device.name })
      }
      if (device.kind === 'webdav') {
        const port = device.port && device.port !== 80 ? `:${device.port}` : ''
        fill({ url: `http://${device.host}${port}/` })
        return goTo('manual')
      }
      fill({ host: device.host })
      return connect(false)
    },

    chooseShare(share: string): Promise<void> {
      // Has to come before listFolders, which reads the share from the form. The step is set
      // before it as well, so that a refusal can still change it to auth.
      fill({ share })
      set({ step: 'folder', newFolder: NEW_FOLDER })
      return listFolders('')
    },

    changeShare(): void {
      // Drops a folder list still on its way; a refusal in it would switch the step to auth. The
      // shares found by connect are still held, so they aren't asked for again.
      leave()
      set({ step: 'shares' })
    },

    openFolder(name: string): Promise<void> {
      set({ newFolder: NEW_FOLDER })
      return listFolders(joinSubpath(current().form.subpath, name))
    },

    upAFolder: () => listFolders(parentSubpath(current().form.subpath)),

    toggleNewFolder(): void {
      const { newFolder } = current()
      set({ newFolder: { ...newFolder, isOpen: !newFolder.isOpen }, status: null })
    },

    nameNewFolder: (name: string) => set({ newFolder: { isOpen: true, name } }),

    async createFolder(): Promise<void> {
      const { form, newFolder } = current()
      const { name, problem } = newFolderName(newFolder.name)
      if (problem) return say(problem, 'error')
      if (!ports.createFolder) return
      const path = joinSubpath(form.subpath, name)
      say(`Creating “${name}”…`, 'neutral')
      await wait(ports.createFolder(form.host, form.share, path, ...login()), async answer => {
        if (!answer.ok) {
          const advice = `Could not create “${name}”. Check write permissions on ${form.share}.`
          return say(answer.message || advice, 'error')
        }
        set({ newFolder: NEW_FOLDER })
        // Opens the new folder, so that keepFolder would take it next. The text is passed along
        // because listFolders sets the status itself and would clear one said before.
        await listFolders(path, { text: `Created “${name}” — press ${USE_FOLDER} to save.`, tone: 'success' })
      })
    },

    keepFolder(): Promise<void> {
      const { server, form } = current()
      // Empty parts drop out: server “NAS” and share “media” with no subpath give “NAS / media”.
      const label = [server, form.share, form.subpath].filter(Boolean).join(' / ')
      // The folder step works on a host and a share, so the target is built as smb whatever kind
      // the form holds.
      const target = targetOf({ ...form, kind: 'smb' }, server ? label : undefined)
      return target ? checkAndSave(target) : Promise.resolve()
    },

    chooseKind(kind: DvrStorageKind): void {
      fill({ kind })
      set({ status: null })
    },

    browseTypedHost(): Promise<void> {
      const host = current().form.host.trim()
      // A blank behind it would keep its folders from being listed.
      fill({ host })
      set({ server: host })
      return connect(false)
    },

    async saveTyped(): Promise<void> {
      const { form } = current()
      const problem = formProblem(form)
      const target = targetOf(form)
      if (problem || !target) return say(problem ?? '', 'error')
      await checkAndSave(target)
    },

    /** One step back, as the remote's Back key does it; from the first step out of the wizard. */
    back(): void {
      // The order decides what one press undoes: an open new-folder entry first, then one folder
      // up, then the shares, then the devices. Without scanNetwork there is no device step to
      // return to, so auth, shares and manual close the wizard.
      const { step, form, newFolder } = current()
      leave()
      set({ status: null })
      if (newFolder.isOpen) set({ newFolder: NEW_FOLDER })
      else if (step === 'folder' && form.subpath !== '') void listFolders(parentSubpath(form.subpath))
      else if (step === 'folder') set({ step: 'shares' })
      else if (step !== 'devices' && ports.scanNetwork) set({ step: 'devices' })
      else close()
    },
  }
}
