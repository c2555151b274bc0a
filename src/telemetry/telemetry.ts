import type { ComponentType } from 'react'
import type { Facts } from './facts'

export type FailureKind = 'control-plane' | 'media-server' | 'guide' | 'source-load' | 'channel-item'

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
