// Sends reports through Sentry. The workstation's build puts its browser client in the place of this one.

import * as Sentry from '@sentry/react-native'
import { type CrashReportClient, clean, cleanBreadcrumb, cleanEvent } from './crashReports'

export function createSentryClient(address: string, channel: string): CrashReportClient {
  return {
    start: () => Sentry.init(sentryOptions(address, channel)),

    wrap: component =>
      // The client asks for props with an index, which no component's own props have.
      Sentry.wrap(component as never, {
        touchEventBoundaryProps: { extractTextFromChildren: false, enableRageTapDetection: false },
      }) as typeof component,

    capture({ error, tags, context, fingerprint }) {
      Sentry.withScope(scope => {
        scope.setTags(tags)
        scope.setContext('failure', context)
        scope.setFingerprint(fingerprint)
        Sentry.captureException(error)
      })
    },

    breadcrumb: (message, data) => Sentry.addBreadcrumb({ category: 'kavri', level: 'info', message, data }),
    log: (message, facts) => Sentry.logger.info(message, facts),
    context: (name, facts) => Sentry.setContext(name, facts),
  }
}

export function sentryOptions(address: string, channel: string): Sentry.ReactNativeOptions {
  const isStore = channel === 'store'
  return {
    dsn: address,
    environment: isStore ? 'production' : 'development',
    ...(channel === 'demo' && { dist: 'demo' }),
    tracesSampleRate: isStore ? 0.1 : 1,
    // Providers and media servers must not learn of our traces.
    tracePropagationTargets: [],
    enableLogs: true,
    logsOrigin: 'js',
    enableAutoConsoleLogs: false,
    enableNetworkBreadcrumbs: false,
    enableUserInteractionBreadcrumbs: false,
    attachScreenshot: false,
    attachViewHierarchy: false,
    enableTombstone: false,
    integrations: [Sentry.breadcrumbsIntegration({ console: false, dom: false, fetch: false, xhr: false })],
    beforeSend: cleanEvent,
    beforeSendTransaction: cleanEvent,
    beforeSendSpan: clean,
    beforeSendLog: clean,
    beforeSendMetric: clean,
    beforeBreadcrumb: breadcrumb => cleanBreadcrumb(breadcrumb),
  }
}
