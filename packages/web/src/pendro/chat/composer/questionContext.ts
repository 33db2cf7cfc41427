/*
 * Builds the context of a question without changing the object passed in: a project or folder
 * replaces the one before, while documents gather in a list.
 */
import type { ChatContext } from '@vandrel/shared/wire/conversations'
import { MOST_CONTEXT_DOCUMENTS } from '@/design/widgets/chatRoute'

/** What a question can be about as a whole. Everything else is mentioned in its text. */
export type ContextKind = 'document' | 'project' | 'folder'

export interface ContextRef {
  kind: ContextKind
  id: string
}

export const isContextKind = (kind: string): kind is ContextKind =>
  kind === 'document' || kind === 'project' || kind === 'folder'

export const otherDocuments = (context: ChatContext | null, id: string) =>
  context?.documentIds?.filter((other) => other !== id) ?? []

export function addToContext(context: ChatContext | null, { kind, id }: ContextRef): ChatContext {
  if (kind === 'project') return { ...context, caseId: id }
  if (kind === 'folder') return { ...context, folderId: id }
  // A document added again moves to the end, and the slice drops from the front: with a limit of
  // 2, [a, b] plus c gives [b, c].
  return { ...context, documentIds: [...otherDocuments(context, id), id].slice(-MOST_CONTEXT_DOCUMENTS) }
}
