/*
 * Serves the routes that set, move and remove stamps on a document and that hand out a PDF with
 * them burnt in. A stamp is a record of its own that points at its document, so the original stays
 * untouched and each request for the stamped copy makes that copy anew. Setting and removing also
 * write to the document's history and may change its paid mark, so those steps run inside one
 * `together`.
 */
import { readFile } from 'node:fs/promises'
import type { StampKind } from '@vandrel/shared/wire/documentTools'
import { together } from '../core/session'
import type { Call, Subject } from '../core/subject'
import { changeDocument, findDocument, findValidDocument, type StoredDocument } from '../documents/documents'
import { savePaid } from '../filing/paidMark'
import { runFileTool } from '../fileTools/runFileTool'
import { readInput } from '../http/input'
import { notFound, Refusal } from '../http/refusal'
import { readPagePlace } from '../pdf/requests'
import { addStamp, canBeStamped, describeStamp, originOf, STAMP_LABELS, stamps, stampsOf } from './stamps'

/** Stamps lie beside a document's file; only the stamped copy carries them. */
export default {
  routes(api, server) {
    api.get('/documents/:id/stamps', (c) =>
      c.json({ items: stampsOf(c.var.session, findDocument(c.var.session, c.req.param('id'))) }),
    )

    api.post('/documents/:id/stamps', async (c) => {
      const { session } = c.var
      const input = await readInput(c)
      // Looked up only after the body has been read: nothing is awaited from here on, so no other
      // request can change the document between this check and the writes.
      const document = requireStampable(findValidDocument(session, c.req.param('id')))
      const kind = input.oneOf('kind', Object.keys(STAMP_LABELS) as StampKind[])
      return together(session, () => {
        const stamp = addStamp(session, document, kind)
        const label = `Stempel „${stamp.label}“ gesetzt`
        const stamped = changeDocument(session, document.id, {}, ['document.stamped', label])
        if (kind === 'paid') savePaid(session, stamped, true, 'stamp')
        return c.json(describeStamp(stamped, stamp), 201)
      })
    })

    api.patch('/documents/:id/stamps/:stampId', async (c) => {
      const { session } = c.var
      const place = readPagePlace(await readInput(c))
      const { id, documentId } = findStamp(c)
      const document = findDocument(session, documentId)
      // `page` stands after the spread so that the value from `originOf` replaces the one that was
      // sent.
      const moved = stamps(session).patch(id, { ...place, page: originOf(document, place.page) })
      return c.json(describeStamp(document, moved))
    })

    api.delete('/documents/:id/stamps/:stampId', (c) => {
      const { session } = c.var
      const { id, documentId, label } = findStamp(c)
      return together(session, () => {
        stamps(session).remove(id)
        const after = changeDocument(session, documentId, {}, [
          'document.unstamped',
          `Stempel „${label}“ entfernt`,
        ])
        // Asked after the removal, so a second "paid" stamp keeps the mark. It is also kept when
        // `paidWith` names something other than a stamp.
        const isStampedPaid = stampsOf(session, after).some(({ kind }) => kind === 'paid')
        if (after.paidWith === 'stamp' && !isStampedPaid) savePaid(session, after, false)
        return c.body(null, 204)
      })
    })

    api.get('/documents/:id/stamped', async (c) => {
      const document = requireStampable(findDocument(c.var.session, c.req.param('id')))
      const original = await readFile(server.files.original(document.id))
      const copy = await runFileTool(
        server,
        'burnStamps',
        original,
        document.mime,
        stampsOf(c.var.session, document),
      )
      // The stamps can change while the address stays the same, so a cached copy could be
      // outdated.
      return c.body(new Uint8Array(copy), 200, {
        'Content-Type': 'application/pdf',
        'Cache-Control': 'no-store',
      })
    })
  },
} satisfies Subject

function requireStampable(document: StoredDocument) {
  if (canBeStamped(document)) return document
  throw new Refusal(415, 'unsupported_type', 'Stempeln kann ich nur PDFs und Fotos (JPEG, PNG).')
}

/**
 * A stamp's id is found without regard to the path, so its document is compared too. A stamp of
 * another document answers 404, as if there were none.
 */
function findStamp(c: Call) {
  const document = findValidDocument(c.var.session, c.req.param('id'))
  const stamp = stamps(c.var.session).require(c.req.param('stampId'))
  if (stamp.documentId !== document.id) throw notFound()
  return stamp
}
