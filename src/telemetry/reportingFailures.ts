// Services that talk to the outside fail in ordinary ways all the time. This decides which failures are worth a report,
// and reports one that keeps repeating only once. The caller sees the service as it is.

import { isAborted } from '../platform/aborted'
import { elapsedAwake } from '../platform/elapsed'
import type { FailureKind } from './crashReports'
import type { Facts } from './facts'
import { telemetry as appTelemetry, type Telemetry } from './telemetry'

export type Reporter = Pick<Telemetry, 'failure' | 'note'>

/** What a failed call is worth. */
export type Classification = {
  kind: FailureKind
  facts: Facts
  /** Reported only once the operation has gone on failing for `ms`; the beginning is noted. */
  outlast?: { ms: number; note: string }
}

export type FailedCall = {
  operation: string
  args: readonly unknown[]
  error: unknown
  /** The app was just back from the background when the call began or ended. */
  away: boolean
}

export type FailureRule = (call: FailedCall) => Classification | null

type Operation = (...args: unknown[]) => unknown

export type ReportingOptions = {
  /** What to note before a call, by operation. */
  notes?: Record<string, (args: readonly unknown[]) => [message: string, facts: Facts] | null>
  away?(): boolean
  now?(): number
  telemetry?: Reporter
}

export function reportingFailures<Service extends object>(
  service: Service,
  rule: FailureRule,
  { notes = {}, away = () => false, now = elapsedAwake, telemetry = appTelemetry }: ReportingOptions = {},
): Service {
  const reported = new Map<string, string>()
  const failingSince = new Map<string, number>()

  function judge(call: FailedCall): void {
    const { operation, error } = call
    if (isAborted(error)) return
    const verdict = rule(call)
    if (!verdict) return
    const { kind, outlast } = verdict
    const facts: Facts = { ...verdict.facts, step: operation }
    if (outlast) {
      const since = failingSince.get(operation)
      if (since === undefined) {
        failingSince.set(operation, now())
        telemetry.note(outlast.note, facts)
        return
      }
      const lastedMs = now() - since
      if (lastedMs < outlast.ms) return
      facts.forS = Math.round(lastedMs / 1000)
    } else {
      failingSince.delete(operation)
    }
    const key = `${kind}:${facts.code}`
    if (reported.get(operation) === key) return
    reported.set(operation, key)
    telemetry.failure(kind, error, facts)
  }

  function watched(operation: string, run: Operation) {
    return (...args: unknown[]): unknown => {
      const note = Object.hasOwn(notes, operation) ? notes[operation]?.(args) : null
      if (note) telemetry.note(...note)
      const wasAway = away()
      const result = run.apply(service, args)
      if (isThenable(result)) {
        result.then(
          () => {
            reported.delete(operation)
            failingSince.delete(operation)
          },
          (error: unknown) => judge({ operation, args, error, away: wasAway || away() }),
        )
      }
      return result
    }
  }

  return new Proxy(service, {
    get(target, name) {
      const member: unknown = Reflect.get(target, name)
      return typeof member === 'function' && typeof name === 'string' ? watched(name, member as Operation) : member
    },
  })
}

// Async functions on the TV may give promises of another make than the global one.
function isThenable(value: unknown): value is PromiseLike<unknown> {
  return typeof (value as PromiseLike<unknown> | null | undefined)?.then === 'function'
}
