/*
 * Checks an Xtream login and turns the answer into what the account may do. The request's status
 * and body go to assertXtreamAuth, which returns the account or throws.
 */
import { gatewayReason } from '../networkReason'
import { parsedJson } from '../parsedJson'
import { SourceError } from '../records'
import { type SourceRequests, unreachable } from '../sourceHttp'
import { apiAddress, type XtreamSource } from './addresses'
import { asRow, numberField } from './fields'
import { parseMaxConnections } from './maxConnections'

export type XtreamAccount = { liveExtension: 'ts' | 'm3u8'; maxConnections?: number }

export async function validateXtream({ request }: SourceRequests, source: XtreamSource): Promise<XtreamAccount> {
  return assertXtreamAuth(await request(apiAddress(source)))
}

/** What the account may do, as its login answer says. */
export function assertXtreamAuth({ status, body }: { status: number; body: string }): XtreamAccount {
  // The status is judged before the body, since a gateway's error page would otherwise be reported
  // as an answer that wasn't JSON.
  if (status === 502 || status === 503 || status === 504) throw unreachable(gatewayReason(body))
  if (status === 401 || status === 403) throw rejected()
  const answer = parsedJson(body)
  if (answer === undefined) throw new SourceError('parse', 'Xtream login response was not JSON.')
  const user = asRow(asRow(answer)?.user_info)
  // A missing user_info or any auth but 1 counts as a rejection, even under status 200.
  if (numberField(user?.auth) !== 1) throw rejected()
  const formats = user?.allowed_output_formats
  // Formats of ['m3u8', 'ts'] give 'ts'; no list, or one without 'ts', gives 'm3u8'.
  return {
    liveExtension: Array.isArray(formats) && formats.includes('ts') ? 'ts' : 'm3u8',
    maxConnections: parseMaxConnections(user?.max_connections),
  }
}

export const rejected = () => new SourceError('auth', 'Xtream login was rejected.')
