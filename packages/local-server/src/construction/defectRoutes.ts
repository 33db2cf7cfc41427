/*
 * Serves defects over HTTP: listing and adding them under a project, then changing one, attaching
 * a photo or writing a notice by the defect's own id. The handlers look up the id in the path with
 * `require` before they read a body or write, and leave the writing to `addDefect`, `changeDefect`
 * and `writeDefectNotice`. Replies pass through `describeDefect`, so stored rows don't go out as
 * they are.
 */
import { cases } from '../cases/cases'
import type { Session } from '../core/session'
import type { Api } from '../core/subject'
import { findEditableDocument } from '../documents/documents'
import { readInput, type Input } from '../http/input'
import { invalid } from '../http/refusal'
import { takeInBytes } from '../uploads/intake'
import { readUploadForm } from '../uploads/uploadForm'
import { addDefect, changeDefect, defectsOf, describeDefect } from './defects'
import { defects, type StoredDefect } from './siteDefects'
import { writeDefectNotice } from './notices'

const STATUSES = ['open', 'fixed', 'accepted'] as const

function readChange(session: Session, input: Input): Partial<StoredDefect> {
  // A body that holds `status` changes the status alone; an invoice or an amount sent along with
  // it is ignored.
  if (input.has('status')) return { status: input.oneOf('status', STATUSES) }
  const invoiceDocumentId = input.optionalText('invoiceDocumentId')
  // The lookup is skipped when no invoice is named, so a link can also be taken away.
  if (invoiceDocumentId && findEditableDocument(session, invoiceDocumentId).docType !== 'rechnung')
    throw invalid('invoiceDocumentId', 'Verknüpfen lässt sich nur eine Rechnung.')
  // A missing amount becomes null, so a body that only names an invoice also clears what was held
  // back. Zero passes the check below, while a text such as "250" is refused and not converted.
  const { retentionAmount = null } = input.values
  if (retentionAmount !== null && !(typeof retentionAmount === 'number' && retentionAmount >= 0))
    throw invalid('retentionAmount', 'Der Einbehalt muss ein Betrag sein.')
  return { invoiceDocumentId, retentionAmount }
}

export function defectRoutes(api: Api) {
  api.get('/bau/projects/:id/defects', (c) => {
    const { session } = c.var
    const { id } = cases(session).require(c.req.param('id'))
    return c.json({ items: defectsOf(session, id).map((defect) => describeDefect(session, defect)) })
  })

  api.post('/bau/projects/:id/defects', async (c) => {
    const { session } = c.var
    const { id } = cases(session).require(c.req.param('id'))
    const input = await readInput(c)
    // Sending the same `clientId` again for this project gives back the defect stored the first
    // time, still with status 201.
    const defect = addDefect(session, id, {
      title: input.text('title', { label: 'Der Mangel', max: 300 }),
      location: input.optionalText('location', { label: 'Der Ort', max: 300 }) ?? '',
      trade: input.optionalText('trade', { label: 'Das Gewerk', max: 120 }) ?? '',
      contractor: input.optionalText('contractor', { label: 'Der Nachunternehmer', max: 200 }) ?? '',
      dueDate: input.date('dueDate'),
      clientId: input.optionalText('clientId', { max: 100 }) ?? undefined,
    })
    return c.json({ defect: describeDefect(session, defect) }, 201)
  })

  api.patch('/bau/defects/:id', async (c) => {
    const { session } = c.var
    const { id } = defects(session).require(c.req.param('id'))
    const defect = changeDefect(session, id, readChange(session, await readInput(c)))
    return c.json({ defect: describeDefect(session, defect) })
  })

  api.post('/bau/defects/:id/photos', async (c) => {
    const { session } = c.var
    const { id, caseId, number, title } = defects(session).require(c.req.param('id'))
    const { bytes, fileName, mime } = await readUploadForm(c)
    // Checked before `takeInBytes`, so a refused file is not taken in as a document.
    if (!mime.startsWith('image/')) throw invalid('file', 'Das ist kein Foto.')
    const fields = { caseId, source: 'camera', title: `Mangel Nr. ${number}: ${title}` }
    const { document } = takeInBytes(session, { bytes, fileName, mime, fields })
    // Read again because the upload was awaited: two photos sent at once would both start from the
    // old list, and the later write would drop the earlier photo. The Set keeps an id from being
    // listed twice.
    const { photoIds } = defects(session).require(id)
    const defect = changeDefect(session, id, { photoIds: [...new Set([...photoIds, document.id])] })
    return c.json({ defect: describeDefect(session, defect) })
  })

  api.post('/bau/defects/:id/notice', (c) => {
    const { session } = c.var
    const { defect, editorDocId } = writeDefectNotice(session, defects(session).require(c.req.param('id')))
    return c.json({ defect: describeDefect(session, defect), notice: { editorDocId } })
  })
}
