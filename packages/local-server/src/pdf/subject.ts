/*
 * Answers the requests that edit, sign, split or fill in a stored PDF, and keeps a user's
 * signature. A handler checks the input, reads the file and gives the bytes to `runFileTool`; the
 * result then replaces the file or becomes new documents. Other requests can change a document
 * while the tool runs. So where the result replaces the file or splits it, `stillAsRead` must come
 * after that wait and before the first write.
 */
import { readFileSync } from 'node:fs'
import { parse } from 'node:path'
import { tagsWithPaid } from '@vandrel/shared'
import type { PdfFormFilled, PdfFormInfo, SplitResult } from '@vandrel/shared/wire/documentTools'
import { forgetPayments } from '../billing/payments'
import { together, userTable, type Session } from '../core/session'
import type { Subject } from '../core/subject'
import { closeDeadlines, deadlineKindOf, isAboutMoney } from '../deadlines/deadlines'
import {
  changeDocument,
  findDocument,
  findValidDocument,
  historyEntry,
  pageTextsOf,
  type StoredDocument,
} from '../documents/documents'
import { titleByFacts } from '../documents/facts'
import { trashBlocker, trashDocument } from '../documents/trash'
import { savePaid } from '../filing/paidMark'
import { runFileTool } from '../fileTools/runFileTool'
import { folders } from '../folders/folders'
import { readInput } from '../http/input'
import { invalid, Refusal } from '../http/refusal'
import { originOf, stampsOf, takeStampsAlong } from '../stamps/stamps'
import { documentWithFile, sha256Of } from '../uploads/intake'
import { replaceFile } from '../uploads/replaceFile'
import { takeInCopy } from '../uploads/takeInCopy'
import { renewReview } from '../tasks/reviews'
import { askAnew } from '../versions/askAnew'
import { refuseWhileCheckedOut } from '../versions/checkouts'
import {
  readFormValues,
  readFraction,
  readPageEdit,
  readPageNumbers,
  readPagePlace,
  readSignature,
} from './requests'
import { suggestCuts, suggestValues } from './suggestions'

/**
 * What was read in a stack, or paid it, belongs to its parts: as a bill of its own, it would be paid and booked once more.
 * They are read anew, so what somebody corrected or took on stays with it.
 */
const setAside = (session: Session, stack: StoredDocument, note: string) =>
  together(session, () => {
    forgetPayments(session, stack)
    // Of what a user corrected, sums of money and facts behind money deadlines go as well, since
    // they belong to the bills in the parts.
    const corrected = stack.facts.filter(
      (fact) =>
        fact.source === 'user' && fact.valueType !== 'money' && !isAboutMoney(deadlineKindOf(fact) ?? ''),
    )
    const emptied: Partial<StoredDocument> = {
      docType: 'sonstiges',
      typeConfidence: 1,
      title: titleOfStack(stack),
      facts: corrected,
      amountGross: null,
      tags: tagsWithPaid(stack.tags, false),
    }
    const aside = changeDocument(session, stack.id, emptied, ['document.split', note])
    // The test picks out deadlines that somebody owns and those whose kind follows from a fact
    // that was kept.
    closeDeadlines(
      session,
      aside,
      ({ ownerId, kind }) => !!ownerId || corrected.some((fact) => deadlineKindOf(fact) === kind),
    )
    renewReview(session, aside)
  })

/**
 * With one fixed id there is a single row, so a new signature replaces the old one.
 */
const signatures = userTable<{ id: 'mine'; image: string }>('signature')

/** Work on a PDF itself: its pages, a signature, its form. */
export default {
  routes(api, server) {
    api.post('/documents/:id/pages', async (c) => {
      const { session } = c.var
      const input = await readInput(c)
      const document = findValidDocument(session, c.req.param('id'))
      const edit = readPageEdit(input)
      const bytes = pdfBytes(session, document)
      // The appended document has to be a PDF too; without `append` this stays undefined and
      // nothing is added.
      const appended = edit.append && pdfBytes(session, findValidDocument(session, edit.append.documentId))
      const edited = await runFileTool(server, 'editPages', bytes, edit, appended)

      const note = 'Seiten bearbeitet'
      // The edited file has the ordered pages first and the appended ones after them. With the
      // order [3, 1] and one page appended, the first two take over the origins of pages 3 and 1,
      // and the third gets a new number, made distinct from its neighbours by `at`.
      const pageOrigins = edited.pages.map((_, at) =>
        at < edit.order.length ? originOf(document, edit.order[at]!) : Date.now() + at,
      )
      // Nothing is awaited between the check and the start of the replacement, so no other request
      // handled here can slip in between.
      replaceFile(session, stillAsRead(session, document).id, { ...edited, pageOrigins, note }, [
        'document.pages_edited',
        note,
      ])
      // True only if every old page is still there in its old place: "1,2,3" for three pages.
      // Turning leaves the words alone, while leaving out, moving or appending pages changes what
      // the document says.
      const isOnlyTurned = !edit.append && edit.order.join() === document.pages.map((_, at) => at + 1).join()
      if (!isOnlyTurned) askAnew(session, document.id)
      return c.body(null, 204)
    })

    api.post('/documents/:id/sign', async (c) => {
      const { session } = c.var
      const input = await readInput(c)
      const document = findValidDocument(session, c.req.param('id'))
      const place = { ...readPagePlace(input), width: readFraction(input, 'width') }
      // A signature sent along goes before the remembered one.
      const image = readSignature(input) ?? signatures(session).get('mine')?.image
      if (!image) throw invalid('image', 'Die Unterschrift fehlt.')
      const original = pdfBytes(session, document)
      // The caption is always passed, but `signPdf` writes it only beneath a typed name.
      const bytes = await runFileTool(server, 'signPdf', original, place, image, signedNow(session))

      const note = 'Unterschrieben'
      replaceFile(session, stillAsRead(session, document).id, { bytes, note }, ['document.signed', note])
      // Comes last, so a signature that couldn't be put into the file isn't remembered either.
      if (input.values.remember === true) signatures(session).put({ id: 'mine', image })
      return c.body(null, 204)
    })

    // Having no signature is a normal answer, null, and no error.
    api.get('/me/signature', (c) => c.json({ image: signatures(c.var.session).get('mine')?.image ?? null }))

    api.put('/me/signature', async (c) => {
      const image = readSignature(await readInput(c))
      if (!image) throw invalid('image', 'Die Unterschrift fehlt.')
      signatures(c.var.session).put({ id: 'mine', image })
      return c.body(null, 204)
    })

    api.delete('/me/signature', (c) => {
      signatures(c.var.session).remove('mine')
      return c.body(null, 204)
    })

    api.get('/documents/:id/split-suggestion', async (c) => {
      const { session } = c.var
      const document = findDocument(session, c.req.param('id'))
      const bytes = pdfBytes(session, document)
      const { pageCount, blankPages } = await runFileTool(server, 'surveyPages', bytes)
      // While a document is still being processed its texts aren't asked for, so the suggestion
      // has only the blank pages to go by.
      const pageTexts = document.status === 'processing' ? [] : pageTextsOf(session, document)
      return c.json(suggestCuts(pageCount, blankPages, pageTexts))
    })

    api.post('/documents/:id/split', async (c) => {
      const { session } = c.var
      const input = await readInput(c)
      const document = findDocument(session, c.req.param('id'))
      if (input.values.confirm !== true) throw invalid('confirm', 'Bitte bestätige das Trennen.')
      const originalKept = input.values.keepOriginal === true
      const bytes = pdfBytes(session, document)
      // The first pages of new parts, counted from 1: [3, 5] cuts a stack of six pages into 1 to
      // 2, 3 to 4 and 5 to 6.
      const startsAt = readPageNumbers(input, 'startsAt')
      const parts = await runFileTool(server, 'splitPages', bytes, startsAt, titleOfStack(document))
      // Parts of blank pages have been dropped by now. A cut before page 1, or one with only blank
      // pages before it, therefore also ends here.
      if (parts.length < 2)
        throw invalid('startsAt', 'So entsteht nur ein Dokument. Setz bitte eine Trennstelle.')

      // After a lost answer, people press again: by then the parts are there.
      const known = parts.flatMap((part) => documentWithFile(session, sha256Of(part.bytes))?.id ?? [])
      // The parts are recognised by the hash of their bytes, which works because the same cuts
      // give the same bytes. If only some of them are known, or the original is neither in the
      // trash nor to be kept, the splitting goes on.
      if ((document.trash || originalKept) && known.length === parts.length)
        return c.json({ documentIds: known, originalKept } satisfies SplitResult, 201)

      const stack = stillAsRead(session, document)
      // Only when the original is to go: if it is kept, neither a checkout nor another blocker
      // stands in the way.
      if (!originalKept) refuseUnlessTrashable(session, stack)
      const { receivedAt, receivedSource, receivedQuote } = stack
      // Deadlines count from the day on which the stack came, and one paid bill in it doesn't pay the others.
      const kept = {
        receivedAt,
        receivedSource,
        receivedQuote,
        tags: tagsWithPaid(stack.tags, false),
        ...(isFiledByType(session, stack) && {
          history: [historyEntry(session, ['document.split', `Aus „${stack.title}“ getrennt`])],
        }),
      }
      // `pages` are the page numbers in the stack, by which its stamps find their part. They must
      // be taken along before `stampsOf` is asked. The paid tag was removed from all parts, and
      // only one that carries a paid stamp on its own pages gets it back.
      const documentIds = parts.map(({ title, pages, bytes: partBytes }) => {
        const part = takeInCopy(session, stack, title, partBytes, kept)
        takeStampsAlong(session, stack, part.id, pages)
        const isStampedPaid = stampsOf(session, part).some(({ kind }) => kind === 'paid')
        if (isStampedPaid) savePaid(session, part, true, 'stamp')
        return part.id
      })
      const note = `In ${parts.length} Dokumente getrennt`
      // The stack is changed only after all parts exist, so a failure while they are made doesn't
      // clear or trash it first.
      if (originalKept) setAside(session, stack, note)
      else trashDocument(session, stack.id, note)
      return c.json({ documentIds, originalKept } satisfies SplitResult, 201)
    })

    api.get('/documents/:id/pdf-form', async (c) => {
      const { session } = c.var
      const bytes = pdfBytes(session, findDocument(session, c.req.param('id')))
      const { fields, xfa } = await runFileTool(server, 'readForm', bytes)
      return c.json({ fields, xfa, suggestions: suggestValues(session, fields) } satisfies PdfFormInfo)
    })

    api.post('/documents/:id/pdf-form', async (c) => {
      const { session } = c.var
      const input = await readInput(c)
      const form = findValidDocument(session, c.req.param('id'))
      const values = readFormValues(input)
      const blank = pdfBytes(session, form)
      // Only a plain `true` burns the values in; otherwise the fields can still be changed
      // afterwards.
      const bytes = await runFileTool(server, 'fillForm', blank, values, input.values.flatten === true)
      // The filled form becomes a document of its own, and the blank one stays for the next time.
      const { id } = takeInCopy(session, form, `${form.title} (ausgefüllt)`, bytes)
      // `filled` counts the values that were sent, unticked boxes included.
      return c.json({ filled: Object.keys(values).length, document: { id } } satisfies PdfFormFilled, 201)
    })
  },
} satisfies Subject

/**
 * Refuses anything but a PDF before a tool is started, so photos get a clear answer here.
 */
function pdfBytes({ server }: Session, { id, mime }: StoredDocument) {
  if (mime !== 'application/pdf') throw new Refusal(415, 'unsupported_type', 'Das geht nur mit einem PDF.')
  return readFileSync(server.files.original(id))
}

/** The document as it is now; a version that came during the work must not be overwritten by its result. */
function stillAsRead(session: Session, { id, sha256 }: StoredDocument) {
  const document = findValidDocument(session, id)
  // Compares the hash of the file, so a changed title or tag is no conflict. The record returned
  // is the current one, and callers should go on with that.
  if (document.sha256 === sha256) return document
  throw new Refusal(409, 'version_conflict', 'Inzwischen wurde eine neuere Fassung gespeichert.')
}

/** A title that was read on the first page is that of one paper, not of those below it. */
const titleOfStack = (stack: StoredDocument) =>
  stack.title === titleByFacts(stack) ? parse(stack.fileName).name : stack.title

/** So is a folder that nobody chose: a payslip below a bill must not stay there. What lies among payslips does. */
const isFiledByType = (session: Session, { filing, folderId }: StoredDocument) =>
  filing?.by === 'pack' && filing.folderId === folderId && !folders(session).get(folderId)?.sensitive

/** Asked before the parts are made: else a refusal would leave them behind. */
function refuseUnlessTrashable(session: Session, stack: StoredDocument) {
  refuseWhileCheckedOut(session, stack.id)
  // The blocker is a sentence for the user. The hint after it names the way out, since a split
  // that keeps the original skips this check.
  const blocker = trashBlocker(session, stack)
  if (blocker)
    throw new Refusal(409, 'delete_blocked', `${blocker} Du kannst das Original zusätzlich behalten.`)
}

function signedNow({ account }: Session) {
  // The time zone is fixed, so the caption doesn't depend on where the server runs. It ends like
  // "am 05.03.2026, 14:30".
  const time = new Date().toLocaleString('de-DE', {
    dateStyle: 'medium',
    timeStyle: 'short',
    timeZone: 'Europe/Berlin',
  })
  return `Getippt von ${account.name} am ${time}`
}
