// Conditions on rows, and how they join.

import { normalizeSearchText } from '../search'
import type { GameQuery } from '../view'
import type { Condition } from './schema'

/** The search words hold the phrase as whole words. */
export function holdsPhrase(phrase: string): Condition {
  return {
    sql: `(instr(words, ?) > 0 AND instr(' ' || words || ' ', ?) > 0)`,
    params: [phrase, ` ${phrase} `],
  }
}

export function anyOf(conditions: readonly Condition[]): Condition {
  return joined(conditions, ' OR ', '0')
}

function allOf(conditions: readonly Condition[]): Condition {
  return joined(conditions, ' AND ', '1')
}

function joined(conditions: readonly Condition[], by: string, none: string): Condition {
  return {
    sql: `(${conditions.map(({ sql }) => sql).join(by) || none})`,
    params: conditions.flatMap(({ params }) => params),
  }
}

/** Channels that may show a game, by the names of both sides or of a network. null where neither is known. */
export function gameCondition([away, home]: GameQuery['names'], networks: readonly string[]): Condition | null {
  const holds = (name: string): Condition => ({ sql: 'instr(words, ?) > 0', params: [normalizeSearchText(name)] })
  const ways: Condition[] = []
  if (away.length > 0 && home.length > 0) ways.push(allOf([anyOf(away.map(holds)), anyOf(home.map(holds))]))
  if (networks.length > 0) {
    ways.push(anyOf(networks.map(name => allOf(normalizeSearchText(name).split(' ').filter(Boolean).map(holdsPhrase)))))
  }
  return ways.length > 0 ? anyOf(ways) : null
}
