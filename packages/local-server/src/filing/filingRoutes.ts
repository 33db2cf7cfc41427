/*
 * Serves what a document's folder says about it: place, columns and values, plus edits to those
 * values and tag changes across many documents. Routes for documents resolve them through
 * findDocument with the caller's session before anything is written. An edit gathers its keys into
 * one change object and saves it in one patch together with a history entry, so a refused key
 * means nothing of the request is stored. The second set of routes returns fixed, empty answers.
 */
import { Hono } from 'hono'
import { parseAmount, parseDateText } from '@vandrel/shared'
import type { SignedIn } from '../accounts/session'
import { describeFiling, describePlace } from '../documents/describeDocument'
import { findDocument } from '../documents/findDocuments'
import type { FolderField, StoredDocument } from '../documents/document'
import { historyEntry } from '../documents/history'
import { readInput } from '../http/input'
import { invalid } from '../http/refusal'
import type { Server } from '../server'
import { fieldValue } from './fieldValues'
import { isPaid } from './savedSearch'

/** What filing knows of single documents; mounted beside the document's other addresses. */
export function documentFilingRoutes(server: Server) {
  const { records } = server
  const routes = new Hono<SignedIn>()

  // Without a folder, or when its record is gone, the list is empty: the values become an empty
  // object, and an edit can then reach only paid and project.
  const columnsOf = ({ folderId }: StoredDocument) =>
    (folderId ? records.get('folders', folderId)?.fields : undefined) ?? []
  const valuesOf = (document: StoredDocument) =>
    Object.fromEntries(columnsOf(document).map((field) => [field.key, fieldValue(server, document, field)]))

  routes.get('/:id/ablage', (c) => {
    const document = findDocument(server, c.var.session, c.req.param('id'))
    return c.json({
      folder: describePlace(server, document.folderId),
      columns: columnsOf(document),
      values: valuesOf(document),
      organizedSummary: describeFiling(server, document),
    })
  })

  routes.patch('/:id/fields', async (c) => {
    const document = findDocument(server, c.var.session, c.req.param('id'))
    const { values } = await readInput(c)
    // Starting from a copy carries along the values the request leaves out, and keeps the loaded
    // document unchanged if a later key throws.
    const changes: Partial<StoredDocument> = { fieldValues: { ...document.fieldValues } }
    for (const [key, value] of Object.entries(values)) {
      // The keys paid and project are matched before the folder's columns and end up in tags and
      // caseId, not in fieldValues. Only a literal true marks as paid; the text "true" or the
      // number 1 counts as unpaid.
      if (key === 'paid') changes.tags = withPaidTag(document, value === true)
      else if (key === 'project') changes.caseId = findCaseId(document.tenantId, value)
      else {
        // An unknown key and a read-only column get the same refusal.
        const field = columnsOf(document).find((one) => one.key === key && !one.readOnly)
        if (!field) throw invalid(key, 'Dieses Feld lässt sich nicht ändern.')
        changes.fieldValues![key] = readFieldValue(field, value)
      }
    }
    const entry = historyEntry('document.fields', 'Werte geändert', c.var.session.account)
    const after = records.patch('documents', document.id, {
      ...changes,
      history: [...document.history, entry],
    })!
    return c.json({ values: valuesOf(after) })
  })

  routes.post('/tags', async (c) => {
    const input = await readInput(c)
    const add = input.has('add') ? input.texts('add', 20) : []
    const remove = (input.has('remove') ? input.texts('remove', 20) : []).map((tag) => tag.toLowerCase())
    // Every id is looked up before the first patch, so a lookup that throws leaves no document
    // half tagged.
    const documents = input.texts('documentIds').map((id) => findDocument(server, c.var.session, id))
    const items = records.together(() =>
      documents.map(({ id, tags }) => {
        // Removal runs first and ignores case, so a tag named in both lists ends up present, in
        // the spelling of add. With tags Miete and Strom, remove miete and add STROM and Neu, kept
        // is Strom, fresh is Neu, and the existing spelling of Strom survives.
        const kept = tags.filter((tag) => !remove.includes(tag.toLowerCase()))
        const fresh = add.filter((tag) => !kept.some((one) => one.toLowerCase() === tag.toLowerCase()))
        return { id, tags: records.patch('documents', id, { tags: [...kept, ...fresh] })!.tags }
      }),
    )
    return c.json({ items })
  })

  // An empty name detaches the document from its project. Otherwise name or id may match, but only
  // within the document's own tenant.
  function findCaseId(tenantId: string, name: unknown): string | null {
    if (!name) return null
    const project = records.find(
      'cases',
      (one) => one.tenantId === tenantId && (one.name === name || one.id === name),
    )
    if (!project) throw invalid('project', 'Dieses Projekt gibt es nicht.')
    return project.id
  }

  return routes
}

/** Rules the server learned and what it changed on its own: this server does neither. */
export function ablageRoutes() {
  const routes = new Hono<SignedIn>()
  routes.post('/refile', (c) => c.json({ moved: 0 }))
  routes.post('/backfill/preview', (c) => c.json({ text: 'Es gibt nichts nachzutragen.', card: null }))
  routes.get('/journal', (c) => c.json([]))
  routes.get('/learned', (c) => c.json([]))
  routes.delete('/learned', (c) => c.json({ deleted: 0 }))
  return routes
}

/**
 * When isPaid already agrees, the tags come back unchanged, so repeating the same edit adds no
 * second tag.
 */
function withPaidTag(document: StoredDocument, paid: boolean): string[] {
  if (paid === isPaid(document)) return document.tags
  return paid ? [...document.tags, 'bezahlt'] : document.tags.filter((tag) => tag.toLowerCase() !== 'bezahlt')
}

/**
 * Null and empty text clear a value before the type is looked at, so a cleared checkbox holds
 * null, not false.
 */
function readFieldValue({ key, type, options }: FolderField, value: unknown) {
  if (value === null || value === '') return null
  if (type === 'checkbox') return value === true
  if (type === 'money' || type === 'number') {
    const number = typeof value === 'number' ? value : parseAmount(String(value))
    // Compared with null rather than tested for truth, because 0 is a valid amount.
    if (number === null) throw invalid(key, 'Bitte gib eine Zahl ein, z. B. 1.250,00.')
    return number
  }
  // Longer text is cut to 2000 characters, not refused; a select option must match the trimmed
  // text exactly, including case.
  const text = String(value).trim().slice(0, 2000)
  if (type === 'date') {
    const day = parseDateText(text)
    if (!day) throw invalid(key, 'Bitte gib ein Datum ein, z. B. 16.10.2026.')
    return day
  }
  if (type === 'select' && !options.includes(text)) throw invalid(key, `Bitte wähle: ${options.join(', ')}.`)
  return text
}
