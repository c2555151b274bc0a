// Settings that belong to whoever watches. Players and screens keep one object for the life of the app, and it answers
// from the store of the profile in use.

import { channelIdOf } from '../channels/address'
import {
  type AudioChoice,
  type AudioPreference,
  createInMemoryAudioPreference,
  createInMemorySubtitlePreference,
  type SubtitleChoice,
  type SubtitlePreference,
} from '../playback/languages'
import { createInMemoryResumePositions, type KeptPositions } from '../playback/resumePositions'

export type Holder<T> = { current: T }

export function createHolders() {
  const resume: Holder<KeptPositions> = { current: createInMemoryResumePositions() }
  const subtitles: Holder<SubtitlePreference> = { current: createInMemorySubtitlePreference() }
  const audio: Holder<AudioPreference> = { current: createInMemoryAudioPreference() }
  /** Whether an address is that of a recording that still runs. The recorder knows, which is made after the player. */
  const growing: Holder<(url: string) => boolean> = { current: () => false }
  return {
    resume,
    growing,
    subtitles,
    audio,
    forwarders: {
      resume: {
        read: (key: string) => resume.current.read(key),
        isGrowing: (key: string) => growing.current(key),
        write(key: string, positionMs: number) {
          // My Channels go on without the viewer, and stepping through them would write all positions every time.
          if (channelIdOf(key) === null) resume.current.write(key, positionMs)
        },
      },
      subtitles: {
        read: () => subtitles.current.read(),
        write: (choice: SubtitleChoice) => subtitles.current.write(choice),
      },
      audio: { read: () => audio.current.read(), write: (choice: AudioChoice) => audio.current.write(choice) },
    },
  }
}

export type Holders = ReturnType<typeof createHolders>
