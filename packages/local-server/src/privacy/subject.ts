/*
 * Serves the four steps of a privacy request: choosing the person, a report of what was found, an
 * export as ZIP, and erasure. Each route is for admins. Report, export and erasure each read the
 * same query and search anew, so no state is kept between the calls. Erasure treats the ids it is
 * sent as a choice among its own findings, and answers with one result for each id and a draft
 * reply.
 */
import { randomUUID } from 'node:crypto'
import { rmSync } from 'node:fs'
import { open } from 'node:fs/promises'
import { Readable } from 'node:stream'
import type { PrivacyEraseResult, PrivacyReport, PrivacySubjectQuery } from '@vandrel/shared/wire/privacy'
import type { Session } from '../core/session'
import { requireAdmin, type Subject } from '../core/subject'
import { trashBlocker, trashDocument } from '../documents/trash'
import { readInput, type Input } from '../http/input'
import { invalid } from '../http/refusal'
import { log, logged } from '../protection/auditChain'
import { retentionOf } from '../protection/retention'
import { erasureLetter } from './answerLetters'
import { findingsFor, findSubjects, type Finding } from './findings'
import { packInformation } from './packInformation'

const DOCUMENTS_MAX = 10_000

/**
 * Absent fields become an empty name, an empty list or no user. Whether that is enough to go on is
 * decided in findingsFor.
 */
const readQuery = (input: Input): PrivacySubjectQuery => ({
  name: input.optionalText('name', { label: 'Der Name', max: 200 }) ?? '',
  partyIds: input.has('partyIds') ? input.texts('partyIds') : [],
  userId: input.optionalText('userId'),
})

/** Moves a paper into the trash, unless the law or a lock holds it. */
function erase(session: Session, id: string, finding?: Finding): PrivacyEraseResult['results'][number] {
  // The id isn't among the findings, so nothing is touched. The answer carries a general title,
  // not that of the paper.
  if (!finding) {
    const reason = 'Gehört nicht zu dieser Anfrage.'
    return { documentId: id, title: 'Anderes Dokument', status: 'kept', reason }
  }
  const { document } = finding
  // Asked again after a lost answer, or thrown away by a colleague meanwhile: it is deleted all the same.
  if (document.trash) return { documentId: id, title: document.title, status: 'trashed', reason: null }
  const retention = retentionOf(session, document)
  // A running retention period comes first and gives its label as the reason; otherwise
  // trashBlocker may name another one. Without a reason the paper goes into the trash, and the
  // reason decides the status too.
  const reason = retention.running ? retention.label : trashBlocker(session, document)
  if (!reason) trashDocument(session, id, 'Datenschutz-Anfrage')
  return { documentId: id, title: document.title, status: reason ? 'kept' : 'trashed', reason }
}

export default {
  routes(api, { files }) {
    api.get('/privacy/subjects', requireAdmin, (c) =>
      c.json({ items: findSubjects(c.var.session, c.req.query('q') ?? '') }),
    )

    api.post('/privacy/subject/report', requireAdmin, async (c) => {
      // The report passes on titles and reasons for documents, but just the number of deadlines
      // and tasks.
      const found = findingsFor(c.var.session, readQuery(await readInput(c)))
      return c.json({
        documents: found.documents.map(({ document: { id, title, trash }, via }) => ({
          id,
          title,
          inTrash: trash !== null,
          via,
        })),
        deadlines: found.deadlines.length,
        tasks: found.tasks.length,
      } satisfies PrivacyReport)
    })

    api.post('/privacy/subject/export', requireAdmin, async (c) => {
      const { session } = c.var
      const found = findingsFor(session, readQuery(await readInput(c)))
      // A random name keeps two exports at the same time from writing into one file.
      const path = files.upload(randomUUID())
      try {
        const { totalBytes } = await packInformation(session, found, path)
        log(session, 'Datenschutz-Auskunft erstellt')
        // Has to be opened before the finally block removes the path; the stream then reads from
        // the open handle.
        const zip = await open(path)
        // The body is streamed, so its length has to come from the packing step. The file name
        // holds a person's name and is percent-encoded, because a header can't carry every letter
        // as it is.
        return c.body(Readable.toWeb(zip.createReadStream()) as ReadableStream, 200, {
          'Content-Type': 'application/zip',
          'Content-Length': String(totalBytes),
          'Content-Disposition': `attachment; filename*=UTF-8''${encodeURIComponent(`Auskunft ${found.name}.zip`)}`,
          'Cache-Control': 'no-store',
        })
      } finally {
        rmSync(path, { force: true }) // what is open can still be read to its end
      }
    })

    api.post('/privacy/subject/erase', requireAdmin, async (c) => {
      const { session } = c.var
      const input = await readInput(c)
      // Takes nothing but a real true: the text "true" or the number 1 is refused, before anything
      // is searched or moved.
      if (input.values.confirm !== true) throw invalid('confirm', 'Bitte bestätige das Löschen.')
      const found = findingsFor(session, readQuery(input))
      // Keyed by document id, so an id from outside the findings gives undefined and erase keeps
      // that paper.
      const findings = new Map(found.documents.map((finding) => [finding.document.id, finding]))
      const ids = input.texts('documentIds', DOCUMENTS_MAX)
      // The log can't forget, so it doesn't say who asked.
      const results = logged(session, 'Dokumente nach einer Datenschutz-Anfrage gelöscht', () =>
        ids.map((id) => erase(session, id, findings.get(id))),
      )
      return c.json({
        results,
        reply: erasureLetter(session, found.name, results),
      } satisfies PrivacyEraseResult)
    })
  },
} satisfies Subject
