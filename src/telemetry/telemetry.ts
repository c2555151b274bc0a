import type { ComponentType } from 'react'
import { BUILD_CHANNEL, CRASH_REPORT_URL } from '../platform/build'
import { type CrashReportClient, clean, type FailureKind, failureReport, silentClient } from './crashReports'
import type { Facts } from './facts'
import { createSentryClient } from './sentry'

/** The app's one diagnostics facade. No operation ever throws. */
export type Telemetry = {
  /** Starts the crash-report client. */
  init(): void
  /** The root component under the client's own root, or itself when that fails. */
  wrap<Props extends object>(component: ComponentType<Props>): ComponentType<Props>
  failure(kind: FailureKind, error: unknown, facts?: Facts): void
  note(message: string, facts?: Facts): void
  /** Named facts that go with every later report, in place of those set before. */
  state(name: string, facts: Facts): void
}

export function createTelemetry(client: CrashReportClient): Telemetry {
  return {
    init: () => quietly(() => client.start()),
    wrap: component => quietly(() => client.wrap(component)) ?? component,
    failure: (kind, error, facts) => quietly(() => client.capture(failureReport(kind, error, facts))),
    note: (message, facts = {}) =>
      quietly(() => {
        client.breadcrumb(message, facts)
        client.log(message, facts)
      }),
    state: (name, facts) => quietly(() => client.context(name, clean(facts))),
  }
}

export const telemetry: Telemetry = createTelemetry(
  CRASH_REPORT_URL === '' ? silentClient : createSentryClient(CRASH_REPORT_URL, BUILD_CHANNEL),
)

// A diagnosis that fails must never cost the viewer what it was about.
function quietly<T>(step: () => T): T | undefined {
  try {
    return step()
  } catch {
    return undefined
  }
}
