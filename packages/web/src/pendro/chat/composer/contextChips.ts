/*
 * Translates the context of a question into chips and takes a chosen chip out of it again. A chip
 * carries the kind and id of what it stands for, so it can be handed straight to
 * `removeFromContext`, which returns a new context, or null when nothing is left.
 */
import type { ChatContext } from '@vandrel/shared/wire/conversations'
import { otherDocuments, type ContextKind, type ContextRef } from './questionContext'

export interface ContextChip extends ContextRef {
  icon: string
  label: string
}

/** What isn't known yet, or not for the user's eyes, is named by its kind. */
export function contextChips(
  context: ChatContext | null,
  known: ReadonlyMap<string, { label: string }>,
): ContextChip[] {
  const { documentIds = [], caseId, folderId } = context ?? {}
  const chip = (kind: ContextKind, id: string | undefined, icon: string, unnamed: string) =>
    id ? [{ kind, id, icon, label: known.get(`${kind}:${id}`)?.label || unnamed }] : []
  // Applies to documents without a known label: a single one is called the opened document,
  // several are called selected ones.
  const unnamedDocument = documentIds.length === 1 ? 'Geöffnetes Dokument' : 'Ausgewähltes Dokument'
  return [
    ...documentIds.flatMap((id) => chip('document', id, 'file-lines', unnamedDocument)),
    ...chip('project', caseId, 'folder-open', 'Projekt'),
    ...chip('folder', folderId, 'folder', 'Ordner'),
  ]
}

export function removeFromContext(context: ChatContext | null, { kind, id }: ContextRef): ChatContext | null {
  const rest = { ...context }
  if (kind === 'document') rest.documentIds = otherDocuments(context, id)
  // The id must match too, so a chip for another project leaves the current one in place.
  if (kind === 'project' && rest.caseId === id) delete rest.caseId
  if (kind === 'folder' && rest.folderId === id) delete rest.folderId
  // An empty list would be truthy in the check below and keep a context without content alive, so
  // the key goes.
  if (!rest.documentIds?.length) delete rest.documentIds
  return rest.documentIds || rest.caseId || rest.folderId ? rest : null
}
