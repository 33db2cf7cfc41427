/*
 * Finds the saved form that fits a template key and words the short lines that describe a form's
 * route and its use.
 */
import type { FormRecord } from '../wire/forms'
import type { FormTemplate } from './formTemplates'

const SPELLED_OUT: Readonly<Record<string, string>> = { ä: 'ae', ö: 'oe', ü: 'ue', ß: 'ss' }

/**
 * Lower case comes first, so "Ä" is spelled out too: "Mängelanzeige" becomes "maengelanzeige".
 * Spaces and other signs vanish.
 */
const plainKey = (text: string) => text.toLowerCase().replace(/[^a-z0-9]/g, (sign) => SPELLED_OUT[sign] ?? '')

/** The newest active form that files as this type of document, or else whose name begins with the key. */
export function matchFormTemplate(forms: readonly FormRecord[], templateKey: string): FormRecord | null {
  const key = plainKey(templateKey)
  // Each name begins with an empty key, so without this any active form would match.
  if (!key) return null
  const active = forms.filter(({ status }) => status === 'active')
  const byType = active.filter(({ schema }) => schema?.fileTo?.docType === templateKey)
  const byName = active.filter(({ name, schema }) =>
    [name, schema?.title ?? ''].some((text) => plainKey(text).startsWith(key)),
  )
  // A match by document type shuts out matches by name, even newer ones. Of two forms created at
  // the same time the earlier in the list stays.
  return (byType.length > 0 ? byType : byName).reduce<FormRecord | null>(
    (newest, form) => (newest && newest.createdAt >= form.createdAt ? newest : form),
    null,
  )
}

/** Where a submission goes. */
export function formFlowLine({ approval, fileTo }: FormTemplate): string {
  // With the approval "Freigabe Bauleitung" and no case name this gives "Freigabe Bauleitung →
  // Akte".
  const stations = [approval?.label, fileTo?.caseName ? `Akte „${fileTo.caseName}“` : 'Akte']
  return `Ablauf: ${stations.filter(Boolean).join(' → ')} · revisionssicher`
}

/** "5 Felder · mit Freigabe · 3× eingereicht" */
export function formSummary({ fields, approval }: FormTemplate, submissions: number): string {
  return [
    `${fields.length} ${fields.length === 1 ? 'Feld' : 'Felder'}`,
    approval && 'mit Freigabe',
    submissions > 0 && `${submissions}× eingereicht`,
  ]
    .filter(Boolean)
    .join(' · ')
}
