/** Changes the entries of a list. Answers the same list where nothing changes, so that nobody writes or redraws it. */
export function mapped<Entry>(list: Entry[], change: (entry: Entry) => Entry): Entry[]
export function mapped<Entry>(list: readonly Entry[], change: (entry: Entry) => Entry): readonly Entry[]
export function mapped<Entry>(list: readonly Entry[], change: (entry: Entry) => Entry): readonly Entry[] {
  const next = list.map(change)
  return next.some((entry, index) => entry !== list[index]) ? next : list
}
