/*
 * Makes one letter per recipient from a single editor document, first as a preview and, once the
 * request confirms, as filed PDFs. The route reads the recipients, letterFor fills a copy of the
 * document for each, and from there the way parts: previewOf reports the gaps, or the PDFs are
 * made and filed. The slow PDF work is awaited before together is called, and its callback then
 * files the papers and notes the step without any waiting.
 */
import {
  formatIsoDate,
  looseText,
  normalizeEditorDoc,
  outwardTitle,
  todayIso,
  type RichTextNode,
} from '@vandrel/shared'
import type { SerialPreview, SerialResult, SerialRow } from '@vandrel/shared/wire/editor'
import { together, type Session } from '../core/session'
import type { Api } from '../core/subject'
import { senderName } from '../core/tenants'
import { documents, parties } from '../documents/documents'
import { Input, readInput } from '../http/input'
import { invalid } from '../http/refusal'
import { PLACEHOLDER } from '../office/template'
import { historyStep, noteStep, type StoredEditorDoc } from './editorDocs'
import { findLetter } from './exportRoutes'
import { filePdfOnce, pdfOf } from './filePdf'
import { childrenOf } from './letterOf'

/**
 * Checked after duplicates are dropped: 241 rows of which two are identical still pass.
 */
const RECIPIENTS_MAX = 240
/** What stands beside the address, and differs from one to the next. */
const HEAD_FIELDS = ['number', 'reference', 'customerNumber', 'contact', 'phone']

export function serialRoutes(api: Api) {
  // Anything but a literal true in confirm, also the text "true", gives the preview and files
  // nothing.
  api.post('/editor-docs/:id/serial', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const doc = findLetter(session, c.req.param('id'))
    const letters = readRecipients(session, input).map((recipient) => letterFor(session, doc, recipient))
    if (input.values.confirm !== true) return c.json(previewOf(letters))

    // Every PDF has to exist before the first is filed: if one fails, Promise.all rejects and the
    // filing below is never reached.
    const filled = letters.map(({ letter }) => letter)
    const pdfs = await Promise.all(
      filled.map(async (letter) => ({ letter, pdf: await pdfOf(session, letter) })),
    )
    // Passes all the filled letters to one call, in the order of the recipients; null, when it
    // wasn't asked for, goes through to the answer.
    const all = input.values.combined === true ? await pdfOf(session, ...filled) : null
    return c.json(
      together(session, (): SerialResult => {
        const filed = pdfs.map(({ letter, pdf }) => ({
          id: filePdfOnce(session, letter, pdf, { title: letter.title }).id,
        }))
        // A copy, so that doc keeps its own recipient.
        const toNobody = { ...doc, meta: { ...doc.meta, recipient: '' } }
        const combined = all && {
          id: filePdfOnce(session, toNobody, all, { title: `${outwardTitle(doc)} – Sammel-PDF` }).id,
        }
        // One step for the whole mailing, noted on the letter it was made from. Without a combined
        // PDF the step carries no document id.
        noteStep(
          session,
          doc.id,
          historyStep(session, `Serienbrief an ${filed.length} Empfänger`, combined?.id),
        )
        return { documents: filed, combined }
      }),
    )
  })
}

function readRecipients(session: Session, input: Input): SerialRow[] {
  const { rows = [] } = input.values
  if (!Array.isArray(rows)) throw invalid('rows', 'Die Liste der Empfänger ist ungültig.')
  const contacts = (input.has('partyIds') ? input.texts('partyIds') : []).map((id) => {
    // A contact is known only by the papers that the person may see.
    const party = documents(session).where('senderId', id).length > 0 && parties(session).get(id)
    // A contact without a paper in sight gets the same refusal as one that is gone, and a single
    // such id stops the whole request.
    if (!party) throw invalid('partyIds', 'Einen der Kontakte gibt es nicht mehr.')
    // Only the name comes along, so the preview counts a contact's letter as incomplete for want
    // of an address.
    return { name: party.name }
  })
  const listed = rows.map((given): SerialRow => {
    const row = new Input({ given }).part('given')
    return {
      name: row.text('name', { label: 'Ein Name', max: 200 }),
      address: row.optionalText('address', { label: 'Eine Anschrift' }) ?? undefined,
      salutation: row.optionalText('salutation', { label: 'Eine Anrede' }) ?? undefined,
      fields: Object.fromEntries(
        Object.entries(row.part('fields').values).map(([key, value]) => [key, looseText(value)]),
      ),
    }
  })
  // Somebody who is listed twice gets one letter.
  const all = [...new Map([...contacts, ...listed].map((row) => [JSON.stringify(row), row])).values()]
  // Rows are the same only if their whole JSON is: one name with two addresses gets two letters.
  if (all.length === 0 || all.length > RECIPIENTS_MAX)
    throw invalid('rows', `Ein Serienbrief geht an 1 bis ${RECIPIENTS_MAX} Empfänger.`)
  return all
}

/** A placeholder without a value stays in the text, so that the gap is seen before the letter goes out. */
function letterFor(session: Session, doc: StoredEditorDoc, { name, address, salutation, fields }: SerialRow) {
  // The recipient's own fields are spread last and so replace the defaults: a field "datum" wins
  // over the letter's date. Their keys have to be in lower case, as fill looks them up that way.
  const values = new Map(
    Object.entries({
      anrede: salutation ?? 'Sehr geehrte Damen und Herren,',
      name,
      firma: senderName(session),
      datum: formatIsoDate(looseText(doc.meta.date) || todayIso()),
      ...fields,
    }),
  )
  // Collected by every call of fill for this letter, so a gap in both subject and text is listed
  // once.
  const missing = new Set<string>()
  // If the salutation ends with a comma, the one typed after the placeholder is dropped first:
  // "{{anrede}}," with "Guten Tag," becomes "Guten Tag," and not "Guten Tag,,".
  const fill = (text: string) =>
    text
      .replace(/(\{\{\s*anrede\s*\}\}),/gi, values.get('anrede')?.endsWith(',') ? '$1' : '$&')
      .replace(PLACEHOLDER, (whole, key: string) => {
        // An empty value counts as missing, just like an unknown key.
        const value = values.get(key.toLowerCase())
        if (!value) missing.add(key.toLowerCase())
        return value || whole
      })
  // The PDF has no bold or colour; joined first, a placeholder is found also where only a part of it is marked.
  const fillNode = (node: RichTextNode): RichTextNode => ({
    ...node,
    content: joinTexts(childrenOf(node)).map((child) =>
      child.type === 'text' ? { ...child, text: fill(child.text ?? '') } : fillNode(child),
    ),
  })

  const head = HEAD_FIELDS.map((key) => [key, fill(looseText(doc.meta[key]))])
  // Blank lines are dropped; without an address the list is empty, which previewOf takes as a gap.
  const lines = address?.split('\n').filter(Boolean) ?? []
  const letter: StoredEditorDoc = {
    ...doc,
    title: `${fill(outwardTitle(doc))} – ${name}`,
    content: fillNode(normalizeEditorDoc(doc.content)),
    meta: {
      ...doc.meta,
      ...Object.fromEntries(head),
      recipient: [name, ...lines],
      subject: fill(looseText(doc.meta.subject) || doc.title),
    },
  }
  // Read only now, after title, head, text and subject have been filled; any earlier, the list
  // would lack some gaps.
  return { letter, name, address: lines, missing: [...missing] }
}

/**
 * Merges neighbouring text nodes, so "{{na" and "me}}" become "{{name}}". Any other node ends the
 * run and is kept as it is.
 */
function joinTexts(nodes: RichTextNode[]): RichTextNode[] {
  const joined: RichTextNode[] = []
  for (const node of nodes) {
    const before = joined.at(-1)
    const text = typeof node.text === 'string' ? node.text : ''
    // Text is appended only to nodes created here, never to one that was passed in, so the
    // document's own nodes stay unchanged.
    if (node.type !== 'text') joined.push(node)
    else if (before?.type === 'text') before.text += text
    else joined.push({ type: 'text', text })
  }
  return joined
}

/**
 * A letter is incomplete if it has no address or an unfilled placeholder, and counts once even
 * with both.
 */
function previewOf(letters: ReturnType<typeof letterFor>[]): SerialPreview {
  const recipients = letters.map(({ name, address, missing }) => ({ name, address, missing }))
  const incomplete = recipients.filter(
    ({ address, missing }) => address.length === 0 || missing.length > 0,
  ).length
  const count = recipients.length === 1 ? 'Ein Brief' : `${recipients.length} Briefe`
  // Three letters, one of them without an address, give "3 Briefe, bei einem fehlt noch etwas".
  const state =
    incomplete > 0 ? `bei ${incomplete === 1 ? 'einem' : incomplete} fehlt noch etwas` : 'nichts fehlt'
  return { note: `${count}, ${state}. Versendet wird nichts.`, recipients }
}
