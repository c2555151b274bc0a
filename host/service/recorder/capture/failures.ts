// Why a channel can't be recorded, in words of our own: the network's may hold the provider's address with its login. No
// word of the storage failures stands in them, since the app tells by those what to advise.

const WORDS = {
  silent: 'no stream data',
  lost: 'Stream disconnected',
  refused: 'The provider refused this channel',
  gone: 'The provider doesn’t have this channel now',
  'separate-sound': 'This channel sends its sound apart, which can’t be recorded',
  protected: 'This channel is protected against recording',
  format: 'This channel’s format can’t be recorded',
} as const

export type ChannelFault = keyof typeof WORDS

export class ChannelFailure extends Error {
  constructor(readonly fault: ChannelFault) {
    super(WORDS[fault])
    this.name = 'ChannelFailure'
  }
  /** Whether it would be the same the next time. */
  get isLasting(): boolean {
    return ['separate-sound', 'protected', 'format'].includes(this.fault)
  }
}

export function statusFailure(status: number): ChannelFailure {
  if (status === 404 || status === 410) return new ChannelFailure('gone')
  return new ChannelFailure(status >= 400 && status < 500 ? 'refused' : 'lost')
}
