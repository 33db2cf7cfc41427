/*
 * Takes in what citizens send over one fixed form and hands it on in the shape the API returns. A
 * submission is recognised by the form's title, trimmed, and put into a per-firm table under the
 * submission's own id; on the way out that id gets its wire name back. The check on plain wording
 * stands apart: it works on bare text and reads no stored request.
 */
import { makeFormField, type FormTemplate, type FormValues } from '@vandrel/shared'
import type { CitizenRequest, PlainLanguageHint } from '@vandrel/shared/wire/mailroom'
import { firmTable, type Firm, staff } from '../core/session'

interface StoredRequest extends Omit<CitizenRequest, 'submissionId'> {
  /** Of the submission that it came with. */
  id: string
}

export const citizenRequests = firmTable<StoredRequest>('citizenRequests', {
  missing: 'Dieses Anliegen gibt es nicht.',
  visibleTo: staff,
})

export const CITIZEN_FORM: FormTemplate = {
  title: 'Bürgeranliegen',
  description: 'Schreib uns, worum es geht. Wir antworten an die angegebene E-Mail.',
  fields: [
    makeFormField('name', 'Name', 'text', { required: true }),
    makeFormField('email', 'E-Mail', 'text', { help: 'Ohne E-Mail können wir Dir nicht antworten.' }),
    makeFormField('betreff', 'Betreff', 'text'),
    makeFormField('anliegen', 'Dein Anliegen', 'textarea', { required: true }),
  ],
  submitLabel: 'Anliegen senden',
  approval: null,
  fileTo: { docType: 'formular' },
}

const textOf = (value: unknown) => (typeof value === 'string' ? value.trim() : '')

/** Keeps what a stranger has sent over the citizens' form, to be answered. */
export function noteCitizenRequest(firm: Firm, title: string, values: FormValues, submissionId: string) {
  // The title alone ties a submission to this form, so a submission with any other title leaves no
  // row here.
  if (title !== CITIZEN_FORM.title) return
  // A missing or blank email or betreff becomes null, which the reply route tests for; name and
  // anliegen fall back to an empty string.
  citizenRequests(firm).put({
    id: submissionId,
    name: textOf(values.name),
    email: textOf(values.email) || null,
    betreff: textOf(values.betreff) || null,
    anliegen: textOf(values.anliegen),
    createdAt: new Date().toISOString(),
    answeredAt: null,
  })
}

export const describeRequest = ({ id, ...request }: StoredRequest): CitizenRequest => ({
  submissionId: id,
  ...request,
})

const LONGEST_SENTENCE = 20
const OFFICIALESE = ['gemäß', 'bezüglich', 'hinsichtlich', 'seitens', 'diesbezüglich', 'vorgenannt']

/** What can be said about plain language by counting alone. */
export function plainLanguageHints(text: string): PlainLanguageHint[] {
  // A sentence ends only where a blank follows the mark, so "3.5" stays whole. 20 words still
  // pass, 21 are too long.
  const long = text.split(/[.!?]\s/).filter((sentence) => sentence.split(/\s+/).length > LONGEST_SENTENCE)
  // The text is lowercased, so the list must be lowercase too. Parts of words count:
  // "diesbezüglich" also contains "bezüglich" and gives two hints.
  const stiff = OFFICIALESE.filter((word) => text.toLowerCase().includes(word))
  return [
    ...long.map((sentence) => ({
      text: `Langer Satz, teil ihn besser: „${sentence.trim().slice(0, 60)} …“`,
    })),
    ...stiff.map((word) => ({ text: `„${word}“ klingt nach Amt. Sag es einfacher.` })),
  ]
}
