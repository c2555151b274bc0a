/** Works something out when it is first asked for, and keeps it. */
export function once<T extends object | number>(make: () => T): () => T {
  let made: T | undefined
  return () => {
    made ??= make()
    return made
  }
}
