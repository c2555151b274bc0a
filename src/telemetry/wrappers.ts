// What the failures of the three outward services are worth.

import { ControlPlaneError, type ControlPlaneErrorKind } from '../device/errors'
import { SourceError } from '../live/records'
import { MediaServerError } from '../media/errors'
import { errorFacts, errorName, type Facts, mediaOrErrorFacts, providerOf } from './facts'
import { type Reporter, reportingFailures } from './reportingFailures'
import { telemetry as appTelemetry } from './telemetry'

export { WAKE_GRACE_MS, wakeWindow } from './wakeWindow'

/** How long the control plane may be out of reach before that is a fault and not a bad connection. */
export const CONTROL_PLANE_OUTAGE_MS = 120_000

/** Refusals that belong to pairing and to PINs: the viewer reads them, and nothing is broken. */
const ORDINARY_REFUSALS: ReadonlySet<ControlPlaneErrorKind> = new Set<ControlPlaneErrorKind>([
  'slow-down',
  'unknown-code',
  'expired',
  'used',
  'unknown-device',
  'already-claimed',
  'stale',
  'no-account',
  'pin-set',
])

export function reportingDeviceClient<Client extends object>(
  client: Client,
  { justBack, now, telemetry = appTelemetry }: { justBack?(): boolean; now?(): number; telemetry?: Reporter } = {},
): Client {
  const outlast = { ms: CONTROL_PLANE_OUTAGE_MS, note: 'Control plane did not answer' }
  return reportingFailures(
    client,
    ({ operation, error, away }) => {
      if (error instanceof ControlPlaneError) {
        const { kind, status } = error
        if (ORDINARY_REFUSALS.has(kind)) return null
        const facts = { code: kind, ...(status !== undefined && { status }) }
        return { kind: 'control-plane', facts, ...(kind === 'unavailable' && { outlast }) }
      }
      const facts = { code: 'unreachable', error: errorName(error) }
      if (!away) return { kind: 'control-plane', facts, outlast }
      telemetry.note('Control plane request failed just after waking', { ...facts, step: operation })
      return null
    },
    { away: justBack, now, telemetry },
  )
}

const ORDINARY_MEDIA_ENDS = ['stopped', 'slow-down', 'authorization-expired']

export type MediaReportingOptions = {
  /** Whether the caller of this call reports its failure itself. */
  callerReports?(operation: string, args: readonly unknown[]): boolean
  telemetry?: Reporter
}

export function reportingMediaClient<Client extends object>(
  client: Client,
  { callerReports = () => false, telemetry = appTelemetry }: MediaReportingOptions = {},
): Client {
  return reportingFailures(
    client,
    ({ operation, args, error }) => {
      const failure = error instanceof MediaServerError ? error : null
      if (failure && ORDINARY_MEDIA_ENDS.includes(failure.code)) return null
      const facts = { ...mediaOrErrorFacts(error), provider: providerOf(args) }
      const noted = (message: string) => {
        telemetry.note(message, { ...facts, step: operation })
        return null
      }
      if (failure && isUnanswered(failure)) return noted('Media server didn’t answer')
      if (operation === 'previewFrames') return noted('Preview thumbnails didn’t load')
      if (callerReports(operation, args)) return null
      if (failure?.code === 'provider-not-found') return noted('Media server title gone')
      return { kind: 'media-server', facts }
    },
    { telemetry },
  )
}

export function isUnanswered(error: MediaServerError): boolean {
  return error.network !== undefined && error.status === undefined
}

const LOADING_SOURCES = ['validate', 'loadCatalog', 'loadSeries']

export function reportingSourceLoader<Loader extends { loadGuide: GuideLoading }>(
  loader: Loader,
  { telemetry = appTelemetry }: { telemetry?: Reporter } = {},
): Loader {
  return reportingFailures(
    notingGuideLoads(loader, telemetry),
    ({ operation, args, error }) => {
      const isGuide = operation === 'loadGuide'
      if (!isGuide && !LOADING_SOURCES.includes(operation)) return null
      const source = sourceKindOf(args)
      if (error instanceof SourceError) {
        const { kind, reason } = error
        const facts: Facts = { code: kind, ...(reason && { reason }), source, step: operation }
        telemetry.note(isGuide ? 'Guide did not load' : 'Source did not load', facts)
        return null
      }
      return { kind: isGuide ? 'guide' : 'source-load', facts: { ...errorFacts(error), source } }
    },
    { notes: { loadCatalog: args => ['Source load started', { source: sourceKindOf(args) }] }, telemetry },
  )
}

function sourceKindOf([source]: readonly unknown[]): string | null {
  const kind = (source as { kind?: unknown } | null | undefined)?.kind
  return typeof kind === 'string' ? kind : null
}

type Progress = { phase: string; chars?: number; fraction?: number }
type OnProgress = (progress: Progress) => void
// biome-ignore lint/suspicious/noExplicitAny: whatever the loader takes is passed on as it came
type GuideLoading = (...args: any[]) => Promise<unknown>

const PROGRESS_ARGUMENT = 3

function notingGuideLoads<Loader extends { loadGuide: GuideLoading }>(loader: Loader, telemetry: Reporter): Loader {
  let loads = 0
  const loadGuide: GuideLoading = (...args) => {
    loads += 1
    const facts = { source: sourceKindOf(args), load: loads }
    telemetry.note('Guide load started', facts)
    const noting = [...args]
    noting[PROGRESS_ARGUMENT] = notingProgress(telemetry, facts, args[PROGRESS_ARGUMENT])
    return loader.loadGuide(...noting)
  }
  return new Proxy(loader, {
    get: (target, name) => (name === 'loadGuide' ? loadGuide : Reflect.get(target, name)),
  })
}

/** Notes a download once, each quarter of the reading once, and its end. */
function notingProgress(
  telemetry: Reporter,
  { source, load }: { source: string | null; load: number },
  onProgress?: OnProgress,
): OnProgress {
  let isDownloadNoted = false
  let quarters = 0
  return progress => {
    const { phase, chars, fraction = 0 } = progress
    if (!isDownloadNoted && typeof chars === 'number') {
      isDownloadNoted = true
      telemetry.note('Guide downloaded', { source, load, mb: Math.round(chars / 100_000) / 10 })
    }
    if (phase === 'reading' && quarters < 4) {
      if (fraction >= 1) {
        quarters = 4
        telemetry.note('Guide read', { source, load })
      }
      while (quarters < 3 && fraction >= (quarters + 1) / 4) {
        quarters += 1
        telemetry.note('Guide reading', { load, percent: quarters * 25 })
      }
    }
    onProgress?.(progress)
  }
}
