// The subtitles and the audio language that a viewer chose last, and so wants on the next stream.

import { createJsonStore } from '../platform/stores/jsonStore'
import type { TextPort } from '../platform/stores/ports'
import { isRecord, isText } from '../platform/stores/shapes'

export type SubtitleChoice =
  | { on: false }
  /** The language is null when the track did not name a usable one. */
  | { on: true; language: string | null; name: string }

export type AudioChoice = { language: string | null }

/** Answers at once: tracks are chosen while the stream starts. */
export type Preference<Choice> = { read(): Choice; write(choice: Choice): void }

export type SubtitlePreference = Preference<SubtitleChoice>
export type AudioPreference = Preference<AudioChoice>

export function createInMemorySubtitlePreference(): SubtitlePreference {
  return inMemory<SubtitleChoice>({ on: false })
}

export function createInMemoryAudioPreference(): AudioPreference {
  return inMemory<AudioChoice>({ language: null })
}

/** Fails when the store cannot be read. */
export function createJsonSubtitlePreference(port: TextPort): Promise<SubtitlePreference> {
  return stored(port, subtitleChoiceOf)
}

/** Fails when the store cannot be read. */
export function createJsonAudioPreference(port: TextPort): Promise<AudioPreference> {
  return stored(port, value => ({ language: isRecord(value) && isText(value.language) ? value.language : null }))
}

function subtitleChoiceOf(value: unknown): SubtitleChoice {
  if (!isRecord(value) || value.on !== true || !isText(value.name)) return { on: false }
  return { on: true, language: isText(value.language) ? value.language : null, name: value.name }
}

function inMemory<Choice>(first: Choice): Preference<Choice> {
  let choice = first
  return {
    read: () => choice,
    write: next => {
      choice = next
    },
  }
}

async function stored<Choice>(port: TextPort, decode: (value: unknown) => Choice): Promise<Preference<Choice>> {
  const store = createJsonStore(port, decode)
  const held = inMemory<Choice>(await store.load())
  return {
    read: held.read,
    write(choice) {
      held.write(choice)
      // The choice holds for this run whether or not it can be kept.
      store.set(choice).catch(() => {})
    },
  }
}
