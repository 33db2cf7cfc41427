/*
 * Turns a multipart form with one file into a document and describes that document for the answer.
 * `takeForm` reads and checks the form, hands the bytes to `takeInBytes` and answers with what
 * came of it. Chunked uploads use `textFields` and `uploadAnswer` too, so both ways accept the
 * same kind of fields and answer in the same shape.
 */
import type { Context } from 'hono'
import type { UploadAnswer } from '@vandrel/shared/wire/documents'
import type { Session } from '../core/session'
import type { Call } from '../core/subject'
import { describeSubmitted, describeSummary } from '../documents/describeDocument'
import { onlySubmitted } from '../documents/documents'
import { acceptedType, checkSize, cleanFileName } from '../documents/fileTypes'
import { invalid, Refusal } from '../http/refusal'
import { takeInBytes, type Taken } from './intake'

export const readForm = (c: Context) =>
  c.req.parseBody().catch(() => {
    throw new Refusal(
      400,
      'invalid_form',
      'Die Datei kam nicht vollständig an. Bitte versuche es noch einmal.',
    )
  })

/** The `file` of a multipart form, checked for size and type, and the form's text fields. */
export async function readUploadForm(c: Context) {
  const form = await readForm(c)
  const { file } = form
  // A text field named `file` arrives as a string and is refused here as well.
  if (!(file instanceof File)) throw invalid('file', 'Die Datei fehlt.')
  checkSize(file.size)
  const fileName = cleanFileName(file.name)
  const mime = acceptedType(file.type, fileName)
  return { bytes: new Uint8Array(await file.arrayBuffer()), fileName, mime, fields: textFields(form) }
}

/** Answers a plain upload, or one through a filing zone. */
export async function takeForm(c: Call, zoneId?: string) {
  const { fields, ...file } = await readUploadForm(c)
  const clientId = fields.clientId || null
  // The zone given by the caller is spread last and so wins over a `zoneId` in the form.
  const taken = takeInBytes(c.var.session, {
    ...file,
    clientId,
    fields: { ...fields, ...(zoneId && { zoneId }) },
  })
  // A capture sent again also gets 201, since `takeIn` doesn't count it as a duplicate.
  return c.json(uploadAnswer(c.var.session, taken, clientId), taken.duplicate ? 200 : 201)
}

export function uploadAnswer(
  session: Session,
  { document, duplicate }: Taken,
  clientId: string | null,
): UploadAnswer {
  const submitted = onlySubmitted(session, document.id)
  return {
    document: submitted ? describeSubmitted(session, submitted) : describeSummary(session, document),
    duplicate,
    archive: false,
    ...(clientId && { clientId }),
  }
}

/**
 * `Object` turns null or undefined into an empty object, so a request without fields is fine.
 * Values that aren't strings are dropped, among them the form's file.
 */
export function textFields(values: unknown): Record<string, string> {
  const entries = Object.entries(Object(values) as Record<string, unknown>)
  return Object.fromEntries(
    entries.filter((entry): entry is [string, string] => typeof entry[1] === 'string'),
  )
}
