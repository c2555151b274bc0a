// Real servers ignore what they don't know. These refuse it, so that a misspelt path or key shows up in a test.

import type { IncomingMessage } from 'node:http'

export type Asked = {
  method: string
  path: string
  query: Record<string, string>
  headers: IncomingMessage['headers']
  body: unknown
}

/** A path with `:names` and the query keys it may carry. */
export type CallRule = { method: string; path: RegExp; keys: readonly string[] }

export function callRule(line: string, ...keys: string[]): CallRule {
  const [method = '', pattern = ''] = line.split(' ')
  const path = new RegExp(`^${pattern.replace(/[.$]/g, '\\$&').replace(/:\w+/g, '([^/]+)')}$`)
  return { method, path, keys }
}

/** What the path's names stand for, or undefined when the rule is for another call. */
export function valuesOf(rule: CallRule, method: string, path: string): string[] | undefined {
  if (rule.method !== method) return undefined
  return rule.path.exec(path)?.slice(1).map(decodeURIComponent)
}

export const unknownKeys = (rule: CallRule, query: URLSearchParams) =>
  [...query.keys()].filter(key => !rule.keys.includes(key))

export async function bodyOf(request: IncomingMessage): Promise<unknown> {
  const chunks: Buffer[] = []
  for await (const chunk of request) chunks.push(chunk)
  const text = Buffer.concat(chunks).toString('utf8')
  return text ? JSON.parse(text) : undefined
}
