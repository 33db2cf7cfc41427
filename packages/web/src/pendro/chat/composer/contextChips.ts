import type { ChatContext } from '@vandrel/shared/wire/conversations'
import { MOST_CONTEXT_DOCUMENTS } from '@/design/widgets/chatRoute'

/** What a question can be about as a whole. Everything else is mentioned in its text. */
export type ContextKind = 'document' | 'project' | 'folder'

export interface ContextRef {
  kind: ContextKind
  id: string
}

export interface ContextChip extends ContextRef {
  icon: string
  label: string
}

export const isContextKind = (kind: string): kind is ContextKind =>
  kind === 'document' || kind === 'project' || kind === 'folder'

/** `labels` holds the names of what was picked here; what came from elsewhere is named by its kind. */
export function contextChips(
  context: ChatContext | null,
  labels: ReadonlyMap<string, string>,
): ContextChip[] {
  const { documentIds = [], caseId, folderId } = context ?? {}
  const chip = (kind: ContextKind, id: string | undefined, icon: string, unnamed: string) =>
    id ? [{ kind, id, icon, label: labels.get(id) ?? unnamed }] : []
  const unnamedDocument = documentIds.length === 1 ? 'Geöffnetes Dokument' : 'Ausgewähltes Dokument'
  return [
    ...documentIds.flatMap((id) => chip('document', id, 'file-lines', unnamedDocument)),
    ...chip('project', caseId, 'folder-open', 'Projekt'),
    ...chip('folder', folderId, 'folder', 'Ordner'),
  ]
}

const otherDocuments = (context: ChatContext | null, id: string) =>
  context?.documentIds?.filter((other) => other !== id) ?? []

export function addToContext(context: ChatContext | null, { kind, id }: ContextRef): ChatContext {
  if (kind === 'project') return { ...context, caseId: id }
  if (kind === 'folder') return { ...context, folderId: id }
  return { ...context, documentIds: [...otherDocuments(context, id), id].slice(-MOST_CONTEXT_DOCUMENTS) }
}

export function removeFromContext(context: ChatContext | null, { kind, id }: ContextRef): ChatContext | null {
  const rest = { ...context }
  if (kind === 'document') rest.documentIds = otherDocuments(context, id)
  if (kind === 'project' && rest.caseId === id) delete rest.caseId
  if (kind === 'folder' && rest.folderId === id) delete rest.folderId
  if (!rest.documentIds?.length) delete rest.documentIds
  return rest.documentIds || rest.caseId || rest.folderId ? rest : null
}
