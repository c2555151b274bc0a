/** What an operation fails with when its signal ended it: a stop, not a failure to show or report. */
export function aborted(): Error {
  return Object.assign(new Error('Aborted'), { name: 'AbortError' })
}

export function isAborted(error: unknown): boolean {
  return error instanceof Error && error.name === 'AbortError'
}
