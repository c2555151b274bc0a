// The crash-report service, as much of it as the app uses. What a report holds is decided here; who sends it, elsewhere.

import type { ComponentType } from 'react'
import { scrubDeep } from '../platform/scrub'
import type { Facts } from './facts'

export type FailureKind =
  'control-plane' | 'media-server' | 'guide' | 'source-load' | 'channel-item' | 'my-channels' | 'recording'

export type FailureReport = {
  error: Error
  tags: Record<string, string>
  context: Facts
  /** Reports with the same texts are shown as one failure. */
  fingerprint: string[]
}

/** Any call may throw. */
export type CrashReportClient = {
  start(): void
  wrap<Props extends object>(component: ComponentType<Props>): ComponentType<Props>
  /** In a scope of its own, so that no other report gets its tags. */
  capture(report: FailureReport): void
  breadcrumb(message: string, facts: Facts): void
  log(message: string, facts: Facts): void
  context(name: string, facts: Facts): void
}

/** For builds without a crash-report address. */
export const silentClient: CrashReportClient = {
  start() {},
  wrap: component => component,
  capture() {},
  breadcrumb() {},
  log() {},
  context() {},
}

const HANDLED_FAILURE = 'HandledFailure'

export function failureReport(kind: FailureKind, error: unknown, facts: Facts = {}): FailureReport {
  const code = facts.code ?? undefined
  const known = Object.entries(facts).filter(([, value]) => value !== undefined && value !== null)
  return {
    error: error instanceof Error ? error : handledFailure(error, `${kind}: ${code ?? 'failed'}`),
    tags: { failure: kind, ...Object.fromEntries(known.map(([name, value]) => [`failure.${name}`, String(value)])) },
    context: { ...facts, kind },
    fingerprint: fingerprintOf(kind, error, code),
  }
}

function handledFailure(message: unknown, fallback: string): Error {
  const error = new Error(typeof message === 'string' && message !== '' ? message : fallback)
  error.name = HANDLED_FAILURE
  return error
}

function fingerprintOf(kind: FailureKind, error: unknown, code: Facts[string]): string[] {
  if (code !== undefined) return ['failure', kind, String(code)]
  // The service's own grouping, by the error's stack.
  return error instanceof Error ? ['{{ default }}'] : ['failure', kind, HANDLED_FAILURE]
}

const QUERY_LIKE = /(?:^|[._])(?:query|query_string|fragment|search|hash)$/i

/** The scrubbed copy that may be sent. Parts of an address that stand under keys of their own go, too. */
export function clean<Value>(value: Value): Value {
  return withoutQueries(scrubDeep(value)) as Value
}

function withoutQueries(value: unknown): unknown {
  if (typeof value !== 'object' || value === null) return value
  if (Array.isArray(value)) return value.map(withoutQueries)
  return Object.fromEntries(
    Object.entries(value)
      .filter(([key]) => !QUERY_LIKE.test(key))
      .map(([key, entry]) => [key, withoutQueries(entry)]),
  )
}

/** Whole events carry the client's own bookkeeping, which it needs back untouched and never sends. */
export function cleanEvent<Event extends { sdkProcessingMetadata?: unknown }>(event: Event): Event {
  const { sdkProcessingMetadata, ...sent } = event
  return { ...clean(sent), ...(sdkProcessingMetadata !== undefined && { sdkProcessingMetadata }) } as Event
}

/** Touches and console lines could tell what a household watches. */
export function cleanBreadcrumb<Breadcrumb extends { category?: string }>(breadcrumb: Breadcrumb): Breadcrumb | null {
  return breadcrumb.category === 'touch' || breadcrumb.category === 'console' ? null : clean(breadcrumb)
}
