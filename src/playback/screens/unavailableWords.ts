/** Why something doesn't play, in the words a viewer reads. */
export type UnavailableCause = 'no-picture' | 'server' | 'local-network-blocked'

/**
 * Without a cause the words fall back to those for a missing picture.
 */
export function unavailableWords(
  what: 'channel' | 'title',
  why: UnavailableCause = 'no-picture',
): { title: string; body: string } {
  // This cause and the next read the same for a channel and a title; `what` matters only once both
  // are ruled out.
  if (why === 'local-network-blocked') {
    return {
      title: 'Local Network is off for Kavri',
      body: 'Turn on Kavri in System Settings → Privacy & Security → Local Network, then try again.',
    }
  }
  if (why === 'server') {
    return {
      title: 'Media server unavailable',
      body: 'Its media server didn’t answer. Check that the server is on, then try again.',
    }
  }
  return what === 'channel'
    ? { title: 'Channel unavailable', body: 'This channel isn’t sending a picture right now.' }
    : { title: 'Title unavailable', body: 'This title isn’t playing right now.' }
}
