/*
 * Shows a draft card that finds its editor document by id, with a loaded, a slow and a failing
 * answer.
 */
import type { DraftCardData } from '@vandrel/shared/wire/cards'
import type { EditorDoc } from '@vandrel/shared/wire/editor'
import { NO_ANSWER, SERVER_TROUBLE, type CardSamples } from '../sampleKit'

/**
 * `updatedAt` is five minutes before the module loads, so the age stays recent without a fixed
 * date.
 */
export const offer: EditorDoc = {
  id: 'angebot',
  title: 'Angebot Einbauschrank Lindner',
  kind: 'offer',
  content: null,
  meta: {},
  version: 1,
  caseId: null,
  updatedAt: new Date(Date.now() - 5 * 60_000).toISOString(),
}

/**
 * Uses the id for both card and path, so the request finds its answer.
 */
function sample(editorDocId: string, answer: unknown) {
  const card: DraftCardData = { id: editorDocId, kind: 'draft', editorDocId }
  return { card, answers: { [`GET /api/editor-docs/${editorDocId}`]: answer } }
}

export const samples = {
  offer: sample('angebot', offer),
  loading: sample('slow', NO_ANSWER),
  failed: sample('trouble', SERVER_TROUBLE),
} satisfies CardSamples
