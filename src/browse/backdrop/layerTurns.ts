// Two layers that take turns: the newer picture comes in on the one that is free, or on the one that is leaving.

export type LayerName = 'a' | 'b'

export type Layers<Value> = {
  front: LayerName
  /** The one behind still shows. */
  leaving: boolean
  values: { a: Value; b: Value }
}

export function firstLayers<Value>(value: Value): Layers<Value> {
  return { front: 'a', leaving: false, values: { a: value, b: value } }
}

/** The very same layers when the value is in front already. */
export function layersAfter<Value>(layers: Layers<Value>, value: Value, idOf: (value: Value) => string): Layers<Value> {
  const { front, values } = layers
  if (Object.is(values[front], value)) return layers
  // The same title, known better: no fade.
  if (idOf(values[front]) === idOf(value)) return { ...layers, values: { ...values, [front]: value } }
  const next = front === 'a' ? 'b' : 'a'
  return { front: next, leaving: true, values: { ...values, [next]: value } }
}
