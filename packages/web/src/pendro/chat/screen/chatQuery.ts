/*
 * Reads from a route's query what the chat shall do when it opens. Values are first flattened to a
 * list of strings, and ids must be UUIDs as well, so a malformed id is dropped without an error. A
 * request needs a question, the camera or dictation; a context alone yields null.
 */
import { isUuid } from '@vandrel/shared'
import type { ChatContext } from '@vandrel/shared/wire/conversations'
import type { LocationQuery } from 'vue-router'

/** The keys by which other screens hand something to the chat. They leave the address together. */
export const CHAT_QUERY_KEYS = [
  'q',
  'aktion',
  'kamera',
  'doc',
  'folder',
  'case',
  'diktat',
  'vorgabe',
] as const

const MOST_DOCUMENTS = 20
const MOST_PREFILL = 40

type QueryValue = LocationQuery[string] | undefined

/**
 * `?doc=a&doc=b` arrives as an array and a bare `?doc` as null; they become a list of two strings
 * and an empty one.
 */
const textsOf = (value: QueryValue) => [value].flat().filter((text) => typeof text === 'string')
const textOf = (value: QueryValue) => textsOf(value)[0] ?? ''
const idsOf = (value: QueryValue) => textsOf(value).filter(isUuid)

export function contextFromQuery(query: LocationQuery): ChatContext | null {
  const documentIds = idsOf(query.doc).slice(0, MOST_DOCUMENTS)
  const [folderId] = idsOf(query.folder)
  const [caseId] = idsOf(query.case)
  if (documentIds.length === 0 && !folderId && !caseId) return null
  return {
    ...(documentIds.length > 0 && { documentIds }),
    ...(folderId && { folderId }),
    ...(caseId && { caseId }),
  }
}

/** What an address asks of the chat; null when it asks nothing. */
export function requestFromQuery(query: LocationQuery) {
  const question = textOf(query.q).trim()
  const wantsCamera = textOf(query.kamera) === '1'
  const wantsDictation = textOf(query.diktat) === '1'
  if (!question && !wantsCamera && !wantsDictation) return null

  // Cut before the space is added, so the result can have 41 characters.
  const prefill = textOf(query.vorgabe).slice(0, MOST_PREFILL)
  return {
    question,
    wantsCamera,
    wantsDictation,
    prefill: prefill && `${prefill} `,
    actionId: textOf(query.aktion),
    context: contextFromQuery(query),
  }
}
