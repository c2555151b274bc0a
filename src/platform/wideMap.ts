// A map for a hundred thousand texts. The TV's engine moves all entries of a Map at once when it grows, which held up the
// remote for up to 70 ms. Of these parts one grows at a time.

const PARTS = 256

export function createWideMap<Value>() {
  const parts = Array.from({ length: PARTS }, () => new Map<string, Value>())
  // Addresses and titles differ at their ends.
  const partOf = (key: string): Map<string, Value> => {
    const end = key.length
    const mixed =
      end * 31 +
      (key.charCodeAt(end - 1) || 0) +
      (key.charCodeAt(end - 2) || 0) * 11 +
      (key.charCodeAt(end - 3) || 0) * 101
    return parts[mixed % PARTS] as Map<string, Value>
  }
  return {
    get: (key: string): Value | undefined => partOf(key).get(key),
    set: (key: string, value: Value): void => void partOf(key).set(key, value),
  }
}

export type WideMap<Value> = ReturnType<typeof createWideMap<Value>>
