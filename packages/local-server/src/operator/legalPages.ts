/*
 * Holds the list of legal texts and renders the imprint from the operator's details. The version
 * in LEGAL_TEXTS is what a release has to name, and NEEDED tells which details are still to be
 * asked for.
 */
import type { LegalText, OperatorDetails } from '@vandrel/shared/wire/operator'
import { escapeHtml, pageHtml } from './html'

export const LEGAL_TEXTS: Pick<LegalText, 'id' | 'title' | 'path' | 'version'>[] = [
  { id: 'impressum', title: 'Impressum', path: '/api/impressum', version: 1 },
]

/** Without these an imprint is not complete. */
export const NEEDED: [keyof OperatorDetails, string][] = [
  ['company', 'Firmenname'],
  ['street', 'Straße und Nr.'],
  ['zip', 'PLZ'],
  ['city', 'Ort'],
  ['representative', 'Vertreten durch'],
  ['email', 'E-Mail'],
]

/**
 * Works with any part of the details: an empty one leaves no gap or bare label behind.
 */
export function imprintHtml(details: Partial<OperatorDetails>, isDraft: boolean): string {
  const { company, legalForm, street, zip, city, representative, email, phone, register, vatId } = details
  // Skips empty parts, so a city without a zip stands alone without a leading space.
  const words = (...parts: (string | undefined)[]) => parts.filter(Boolean).join(' ')
  const named = (name: string, value?: string) => (value ? `${name}: ${value}` : '')
  const lines = [
    words(company, legalForm),
    street,
    words(zip, city),
    named('Vertreten durch', representative),
    named('E-Mail', email),
    named('Telefon', phone),
    named('Registereintrag', register),
    named('USt-IdNr.', vatId),
  ]
  const draft = isDraft ? '<p><strong>Entwurf – rechtlich prüfen lassen</strong></p>' : ''
  // Escapes line by line before joining, because the <br> between them has to stay markup and
  // pageHtml doesn't escape its body.
  const text = lines.flatMap((line) => (line ? escapeHtml(line) : [])).join('<br>')
  return pageHtml('Impressum', `<h1>Impressum</h1>${draft}<p>${text}</p>`)
}
