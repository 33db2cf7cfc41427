import type { SkippedDocument, TrashManyResult } from '@vandrel/shared/wire/documentRecord'
import { MOST_CONTEXT_DOCUMENTS } from '@/design/widgets/chatRoute'
import { counted } from '@/platform/format'
import type { PaidAction } from './paidAction'

/** What the archive says about an action on several documents. */

/** Who reads that a colleague had marked some `before` may have paid them a second time. */
export function paidText(action: PaidAction, changed: number, before: number) {
  if (action === 'reopen')
    return changed === 1 ? 'Wieder als offen markiert.' : `${changed} Rechnungen wieder offen.`
  if (changed === 1)
    return `Als bezahlt markiert – ${before ? 'das war sie inzwischen schon' : 'die Zahlungsfrist ist erledigt'}.`
  const known = before > 0 ? ` ${before} davon ${before === 1 ? 'war' : 'waren'} es inzwischen schon.` : ''
  return `${changed} Rechnungen als bezahlt markiert.${known}`
}

export function trashQuestion(count: number, limit: number) {
  const text =
    'Sie verschwinden aus der Ablage, sind aber nicht weg: Aus dem Papierkorb lassen sie sich zurückholen. ' +
    'Gesperrte Dokumente (z. B. abgeschlossene Rechnungen) bleiben liegen. Fristen und Aufgaben gehen mit dem Dokument, Links nach außen enden.'
  return {
    title: count === 1 ? '1 Dokument in den Papierkorb?' : `${count} Dokumente in den Papierkorb?`,
    text: count > limit ? `${text} Auf einmal gehen höchstens ${limit}.` : text,
  }
}

/** What was left out of an action on many documents, with the name of the first; empty when all went along. */
export function stayedText(skipped: readonly SkippedDocument[], titles: ReadonlyMap<string, string>) {
  const [first] = skipped
  if (!first) return ''
  const stayed = skipped.length === 1 ? '1 Dokument blieb' : `${skipped.length} Dokumente blieben`
  const title = first.id && titles.get(first.id)
  return `${stayed} liegen: ${title ? `„${title}“ – ` : ''}${first.reason}`
}

/** Of so many documents, those beyond the limit; empty when there are none. */
export const leftOutText = (count: number, limit: number) =>
  count > limit
    ? `${counted(count - limit, 'Dokument fehlt', 'Dokumente fehlen')} noch: Auf einmal gehen höchstens ${limit}.`
    : ''

export function trashOutcome(
  { trashed, skipped }: TrashManyResult,
  canRestore: boolean,
  titles: ReadonlyMap<string, string>,
) {
  const done =
    trashed.length === 1
      ? '1 Dokument liegt im Papierkorb.'
      : `${trashed.length} Dokumente liegen im Papierkorb.`
  const wayBack = canRestore
    ? 'Dort kannst Du sie zurückholen.'
    : 'Zurückholen können Inhaber oder Verwaltung.'
  if (skipped.length === 0) return { tone: 'success', text: `${done} ${wayBack}` } as const

  const refusal = stayedText(skipped, titles)
  return { tone: 'error', text: trashed.length > 0 ? `${done} ${refusal}` : refusal } as const
}

/**
 * What a question to Pendro is about, when it is asked of the selected documents. Only the first ones go along: a sum of
 * them must not pass for that of all.
 */
export function selectionSubject(titles: readonly string[]): string | undefined {
  const count = titles.length
  if (count < 2) return titles[0]
  const asked =
    count > MOST_CONTEXT_DOCUMENTS
      ? `nur ${MOST_CONTEXT_DOCUMENTS} von ${count} Dokumenten`
      : `${count} Dokumente`
  return `${asked}: ${titles.slice(0, 3).join(', ')}${count > 3 ? ' …' : ''}`
}

export const taggedText = (changed: number) =>
  changed === 1 ? 'Schlagworte geändert.' : `Schlagworte bei ${changed} Dokumenten geändert.`
