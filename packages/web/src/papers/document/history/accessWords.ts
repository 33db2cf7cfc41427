/*
 * Puts the purposes and signals of a document's access log into German words.
 */
import type { AccessLogPerson, AccessSignal } from '@vandrel/shared/wire/documentRecord'
import { formatDateTime } from '@/platform/time'

export const ACCESS_PURPOSE_LABELS = new Map([
  ['viewed', 'angesehen'],
  ['file', 'Datei geöffnet'],
  ['downloaded', 'heruntergeladen'],
  ['shared', 'geteilt'],
  ['printed', 'gedruckt'],
  ['exported', 'exportiert'],
  ['chat', 'vom Assistenten gelesen'],
])

export const ACCESS_SIGNAL_TEXTS = new Map([
  [
    'prompt_injection',
    'In diesem Dokument steht Text, der wie eine Anweisung an den Assistenten aussieht. Der Assistent führt daraus nichts aus – sei trotzdem vorsichtig.',
  ],
  ['hidden_text', 'In diesem Dokument steckt versteckter Text.'],
])

export function accessLine({ purposes, lastAt }: AccessLogPerson) {
  // A purpose without a label shows as its raw key, so the line loses no access.
  const words = purposes.map((purpose) => ACCESS_PURPOSE_LABELS.get(purpose) ?? purpose)
  return `${words.join(', ')} · zuletzt ${formatDateTime(lastAt)}`
}

/**
 * Here a kind without a text is dropped instead: the empty array vanishes in `flatMap`.
 */
export const signalTexts = (signals: readonly AccessSignal[]) =>
  signals.flatMap(({ kind }) => ACCESS_SIGNAL_TEXTS.get(kind) ?? [])
