/*
 * Answers the questions about a paper's required particulars, likeness to others, day of receipt,
 * booking period and missing fields. Each route looks the document up for the caller's session
 * before it does anything with it, and the lookup differs between reading and changing. The
 * changing routes check their input first and then write. A new day of receipt also carries over
 * to the stamps and to the facts counted from it, while a booking period lives in a table of its
 * own beside the document.
 */
import { isDeepStrictEqual } from 'node:util'
import {
  docTypeById,
  FIELD_SET_USES,
  FIELD_SETS,
  formatIsoDate,
  isDocTypeId,
  isRecord,
  todayIso,
  type FieldSetUse,
} from '@vandrel/shared'
import type { WorkflowNeed } from '@vandrel/shared/wire/documentRecord'
import { together } from '../core/session'
import type { Subject } from '../core/subject'
import { saveFacts } from '../documents/corrections'
import {
  changeDocument,
  findDocument,
  findEditableDocument,
  findValidDocument,
  receiptAtArrival,
  refuseWhileReading,
  textOf,
  type StoredDocument,
} from '../documents/documents'
import { activeFact, typedFact } from '../documents/facts'
import { Input, readInput } from '../http/input'
import { invalid } from '../http/refusal'
import { countFromReceipt } from '../reading/reckonFacts'
import { followReceipt } from '../stamps/stamps'
import { bookingPeriodOf, bookingPeriods } from './bookingPeriod'
import { checkInvoice } from './invoiceRequirements'
import { similarDocuments } from './similarDocuments'

/** What the panels of a document's screen ask about its dates and contents. */
export default {
  guestsMayWrite: ['/documents/:id/summary'],

  routes(api) {
    /** Writing a summary takes a language model. */
    api.post('/documents/:id/summary', (c) => {
      // The result isn't used, but the lookup holds this route to the same access as the other
      // reading routes.
      findDocument(c.var.session, c.req.param('id'))
      return c.json({ generated: false })
    })

    api.get('/documents/:id/ustg14', (c) => {
      const document = findDocument(c.var.session, c.req.param('id'))
      return c.json(checkInvoice(document, textOf(c.var.session, document)))
    })

    api.get('/documents/:id/similar', (c) =>
      c.json({ items: similarDocuments(c.var.session, findDocument(c.var.session, c.req.param('id'))) }),
    )

    api.put('/documents/:id/received', async (c) => {
      const { session } = c.var
      const input = await readInput(c)
      // `createdAt` and `source` are needed to work out the original receipt again when the day is
      // cleared.
      const { id, createdAt, source } = findEditableDocument(session, c.req.param('id'))
      const day = input.date('date')
      // ISO days sort as text in the order of the calendar, so `2031-01-02` is greater than
      // `2030-12-31`.
      if (day && day > todayIso()) throw invalid('date', 'Der Eingang kann nicht in der Zukunft liegen.')
      // Noon UTC is 13:00 or 14:00 in Germany, so the entered day stays the same there. A time
      // late in the evening would already fall on the next day.
      const receipt = day
        ? { receivedAt: `${day}T12:00:00.000Z`, receivedSource: 'manual' as const, receivedQuote: null }
        : receiptAtArrival(createdAt, source)
      const label = day ? `Eingang am ${formatIsoDate(day)} eingetragen` : 'Eingang wieder wie beim Erfassen'
      together(session, () => {
        // The following steps work on `after`, because the old record still has the previous
        // receipt and would give the previous deadline.
        const after = changeDocument(session, id, receipt, ['document.received', label])
        followReceipt(session, after)
        const facts = countFromReceipt(after, after.facts, textOf(session, after))
        // Saving only on a difference keeps the label about a recounted deadline away from papers
        // whose facts don't depend on the receipt.
        if (!isDeepStrictEqual(facts, after.facts))
          saveFacts(session, id, facts, ['fact.corrected', 'Einspruchsfrist neu gezählt'])
      })
      return c.json({ ok: true })
    })

    api.get('/documents/:id/booking-period', (c) =>
      c.json(bookingPeriodOf(c.var.session, findDocument(c.var.session, c.req.param('id')))),
    )

    api.put('/documents/:id/booking-period', async (c) => {
      const { session } = c.var
      const input = await readInput(c)
      const document = findValidDocument(session, c.req.param('id'))
      const period = input.optionalText('period', { label: 'Der Monat' })
      // `2024-01` passes, `2024-13` and `2024-1` don't. An empty period skips the pattern, as it
      // stands for going back to the automatic month.
      if (period && !/^\d{4}-(0[1-9]|1[0-2])$/.test(period))
        throw invalid('period', 'Der Monat ist ungültig.')
      together(session, () => {
        // A cleared month stays as a record with an empty period, which `bookingPeriodOf` treats
        // like no record.
        bookingPeriods(session).put({ id: document.id, period })
        // No field of the document changes here; the call only passes on the event and its label.
        changeDocument(session, document.id, {}, ['document.booked', 'Buchungsperiode geändert'])
      })
      // The record read earlier is still good, since the period is fetched anew from its table.
      return c.json(bookingPeriodOf(session, document))
    })

    api.get('/documents/:id/needs', (c) => {
      const document = findDocument(c.var.session, c.req.param('id'))
      return c.json(needOf(document, new Input(c.req.query()).oneOf('need', FIELD_SET_USES)))
    })

    api.post('/documents/:id/needs', async (c) => {
      const input = await readInput(c)
      const document = findValidDocument(c.var.session, c.req.param('id'))
      refuseWhileReading(document)
      const use = input.oneOf('need', FIELD_SET_USES)
      // Anything but a record of values counts as no answers and ends in the refusal below.
      const typed = new Input(isRecord(input.values.values) ? input.values.values : {})
      // Only fields that are still lacking are looked at, so an answer can't add a second fact
      // beside an active one, and unknown keys are ignored.
      const added = lackingFields(document, use).flatMap((field) => {
        const text = typed.optionalText(field.key, { label: field.label })
        return text ? typedFact(field, text) : []
      })
      if (added.length === 0) throw invalid('values', 'Bitte trag mindestens einen Wert ein.')
      const label = `${added.map((fact) => fact.label).join(', ')} eingetragen`
      // Built from the saved document, so the answer names what is still missing after a partial
      // entry.
      return c.json(
        needOf(
          saveFacts(c.var.session, document.id, [...document.facts, ...added], ['fact.added', label]),
          use,
        ),
      )
    })
  },
} satisfies Subject

/**
 * A type without a list for this use, or an unknown one, lacks nothing. The order is that of the
 * type's own fields, not that of the list.
 */
function lackingFields({ docType, facts }: StoredDocument, use: FieldSetUse) {
  const needed = (isDocTypeId(docType) && FIELD_SETS[use].fields[docType]) || []
  return docTypeById(docType).fields.filter(({ key }) => needed.includes(key) && !activeFact(facts, [key]))
}

function needOf(document: StoredDocument, use: FieldSetUse): WorkflowNeed {
  // Papers in the trash or in another status are asked for nothing, whatever they lack.
  const isInUse = !document.trash && (document.status === 'filed' || document.status === 'needs_review')
  const missing = (isInUse ? lackingFields(document, use) : []).map(({ key, label, type }) => ({
    key,
    label,
    type,
  }))
  const labels = missing.map(({ label }) => label).join(', ')
  return { question: labels ? `Für „${FIELD_SETS[use].label}“ fehlt mir noch: ${labels}.` : null, missing }
}
