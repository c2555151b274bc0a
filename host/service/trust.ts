// Whom the television believes behind https: everyone whom this computer does, and whom it was told of at its start.

import { createSecureContext, rootCertificates, type SecureContext } from 'node:tls'

const more = new Set<string>()
let context: SecureContext | undefined

export function trustAlso(certificate: string): void {
  if (more.has(certificate)) return
  more.add(certificate)
  context = createSecureContext({ ca: [...rootCertificates, ...more] })
}

/** Nothing to add to the system's own rules as long as nobody was added. */
export const trustedContext = (): { secureContext?: SecureContext } => (context ? { secureContext: context } : {})
