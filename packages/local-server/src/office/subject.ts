/*
 * Previews Word and Excel files, lists the placeholders of a Word template and fills them in. Both
 * template routes read the file through wordBytes and get the values the server can supply from
 * knownValues, so what the listing shows matches what filling uses for the same contact. The work
 * on the file's contents goes through runFileTool. A filled template goes to takeInCopy with a
 * title of its own; the template's file is only read here.
 */
import { readFileSync } from 'node:fs'
import { DOCX_MIME, formatIsoDate, isOfficeMime, isRecord, todayIso } from '@vandrel/shared'
import type { TemplateFillResult, TemplateInfo } from '@vandrel/shared/wire/office'
import type { Session } from '../core/session'
import type { Subject } from '../core/subject'
import { findDocument, findValidDocument, parties, type StoredDocument } from '../documents/documents'
import { runFileTool } from '../fileTools/runFileTool'
import { Input, readInput } from '../http/input'
import { invalid, Refusal } from '../http/refusal'
import { takeInCopy } from '../uploads/takeInCopy'

/** Word and Excel files: their text, and Word files as templates. */
export default {
  routes(api, server) {
    api.get('/documents/:id/office-preview', async (c) => {
      const { id, mime } = findDocument(c.var.session, c.req.param('id'))
      // Checked before the file is read, so other types are refused without touching the disk.
      if (!isOfficeMime(mime))
        throw new Refusal(415, 'unsupported_type', 'Das ist keine Word- oder Excel-Datei.')
      return c.json(await runFileTool(server, 'previewOf', readFileSync(server.files.original(id)), mime))
    })

    api.get('/documents/:id/template', async (c) => {
      const { session } = c.var
      const bytes = wordBytes(session, findDocument(session, c.req.param('id')))
      const valueOf = knownValues(session, c.req.query('partyId'))
      const keys = await runFileTool(server, 'placeholdersIn', bytes)
      // A null value means the server knows nothing for this key and the user has to type it.
      const placeholders = keys.map((key) => ({ key, value: valueOf(key) }))
      const note =
        placeholders.length > 0
          ? 'Das Datum, Deine Firma und den Namen des Kontakts setze ich selbst ein.'
          : 'In dieser Datei steht kein Platzhalter.'
      return c.json({ note, placeholders } satisfies TemplateInfo)
    })

    api.post('/documents/:id/template/fill', async (c) => {
      const { session } = c.var
      const input = await readInput(c)
      const template = findValidDocument(session, c.req.param('id'))
      if (input.values.confirm !== true) throw invalid('confirm', 'Bitte bestätige das Ausfüllen.')
      // If the values are absent or not an object, an empty Input stands in and the known values
      // alone are used.
      const typed = new Input(isRecord(input.values.values) ? input.values.values : {})
      const known = knownValues(session, input.optionalText('partyId'))
      // What the user typed wins. The || also lets an empty answer fall through to the known
      // value: a blank "Firma" still becomes the tenant's name.
      const valueOf = (key: string) =>
        (typed.has(key) && typed.optionalText(key, { max: 5000 })) || known(key)

      const blank = wordBytes(session, template)
      const keys = await runFileTool(server, 'placeholdersIn', blank)
      // Built from the keys found in the file, so typed values for other keys have no effect. A
      // key that stays null is reported in missing.
      const values = new Map(keys.map((key) => [key, valueOf(key)]))
      const { bytes, missing } = await runFileTool(server, 'fillTemplate', blank, values)
      const { id, title } = takeInCopy(session, template, `${template.title} (ausgefüllt)`, bytes)
      return c.json({ document: { id, title }, missing } satisfies TemplateFillResult, 201)
    })
  },
} satisfies Subject

function wordBytes({ server }: Session, { id, mime }: StoredDocument) {
  if (mime !== DOCX_MIME) throw new Refusal(415, 'unsupported_type', 'Als Vorlage geht nur eine Word-Datei.')
  return readFileSync(server.files.original(id))
}

/** Of a contact this server keeps only the name; an address in a letter is the contact's, so the firm's is not offered. */
function knownValues(session: Session, partyId: string | null | undefined) {
  // Looked up once, before the first key is asked for; without a partyId the contact keys give
  // null.
  const contact = partyId ? parties(session).require(partyId) : null
  return (key: string): string | null => {
    if (/^datum$/i.test(key)) return formatIsoDate(todayIso())
    // The anchors demand the whole key: "Kunde" gives the contact's name, while "Kundennummer"
    // matches nothing and ends as null.
    if (/^(name|kontakt|kunde|empf(ä|ae)nger)$/i.test(key)) return contact?.name ?? null
    return /^firma$/i.test(key) ? session.tenant.name : null
  }
}
