// The crash-report client of the TV, as the browser has it. Both are of one make and take the same calls.

import type { ComponentType } from 'react'

export {
  addBreadcrumb,
  breadcrumbsIntegration,
  captureException,
  init,
  logger,
  setContext,
  withScope,
} from '@sentry/browser'

/** The browser's client needs no root of its own. */
export const wrap = (component: ComponentType) => component
