import type { DocumentSummary } from '@vandrel/shared/wire/documents'
import { startDocsDrag } from '@/papers/widgets/zones/dragPayload'

/** A selected document takes the whole selection along; any other goes alone. */
export function dragDocuments(event: DragEvent, doc: DocumentSummary, selected: readonly string[]) {
  const ids = selected.includes(doc.id) ? [...selected] : [doc.id]
  startDocsDrag(event, ids, ids.length === 1 ? doc.title : undefined)
}
