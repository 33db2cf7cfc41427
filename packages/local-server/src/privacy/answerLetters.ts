/*
 * Writes the two German letters that answer a person's privacy request, one for information and
 * one for erasure. Both build their paragraphs from results worked out elsewhere and pass them to
 * letter, which adds subject, greeting and signature. They are drafts: sentences in square
 * brackets must be checked or completed by hand before sending.
 */
import { formatIsoDate, localDayOf, memberRoleLabel, todayIso } from '@vandrel/shared'
import type { PrivacyEraseResult } from '@vandrel/shared/wire/privacy'
import type { Session } from '../core/session'
import type { Findings } from './findings'

/**
 * Signed by the account that creates the letter, in the name of its firm. Paragraphs are joined by
 * blank lines, so an optional one must be left out entirely rather than passed empty.
 */
const letter = ({ tenant, account }: Session, name: string, subject: string, paragraphs: string[]) =>
  [
    `${subject} vom ${formatIsoDate(todayIso())}`,
    `Guten Tag ${name},`,
    ...paragraphs,
    `Freundliche Grüße\n${account.name}\n${tenant.name}`,
  ].join('\n\n')

/** An answer must not claim to be whole without them. */
const NOT_SEARCHED =
  'Ordner, die nur andere sehen; Akten, Projekte, Briefe in Arbeit, Notizen, Termine, Mails, Nachrichten, Abwesenheiten'

const list = (lines: string[]) => lines.map((line) => `- ${line}`).join('\n')

/** The draft that lies in the ZIP. What only the firm itself can know stands in brackets. */
export function informationLetter(session: Session, findings: Findings): string {
  const { name, colleague, documents, deadlines, tasks } = findings
  // Falsy for a person who isn't a colleague; the paragraph about the account then falls away.
  const account = colleague && [
    `Name: ${colleague.account.name}`,
    `Anmeldung: ${colleague.account.email ?? colleague.account.loginName ?? '–'}`,
    `Rolle: ${memberRoleLabel(colleague.membership.role)}`,
    `Konto seit: ${formatIsoDate(localDayOf(colleague.account.createdAt))}`,
    ...(colleague.membership.accessUntil
      ? [`Zugang bis: ${formatIsoDate(colleague.membership.accessUntil)}`]
      : []),
  ]
  return letter(session, name, 'Auskunft nach Art. 15 DSGVO', [
    'Du hast gefragt, was wir über Dich gespeichert haben:',
    list([
      `${documents.length} Dokumente (im Ordner „Dokumente“, mit Verzeichnis)`,
      `${deadlines.length} Fristen und ${tasks.length} Aufgaben (in „Fristen und Aufgaben.csv“)`,
      `[Bitte ergänzen, was sonst von der Person handelt: ${NOT_SEARCHED}]`,
    ]),
    ...(account ? [`Dein Konto:\n${list(account)}`] : []),
    'Wir brauchen diese Daten für unsere Zusammenarbeit und für die gesetzliche Aufbewahrung. [Bitte prüfen: Zwecke, Empfänger und Herkunft der Daten.]',
    'Du kannst verlangen, dass wir Falsches berichtigen, Daten löschen oder ihre Verarbeitung einschränken, und Dich bei der Datenschutz-Aufsicht beschweren.',
  ])
}

export function erasureLetter(session: Session, name: string, results: PrivacyEraseResult['results']) {
  const kept = results.filter(({ status }) => status === 'kept')
  // Every status other than kept counts as removed: five results with two kept give "3 Dokumente".
  const trashed = results.length - kept.length
  // The 30 days are fixed wording, not a value read from elsewhere, so a change to that period
  // must be made here too. The kept documents are listed with their reasons only if there are
  // some.
  return letter(session, name, 'Löschung nach Art. 17 DSGVO', [
    `Wir haben ${trashed === 1 ? '1 Dokument' : `${trashed} Dokumente`} zu Deiner Person aus unserer Ablage genommen. Endgültig gelöscht wird nach 30 Tagen.`,
    `[Bitte prüfen und ergänzen, was sonst von der Person handelt: ${NOT_SEARCHED}]`,
    ...(kept.length > 0
      ? [
          `Diese Dokumente dürfen wir noch nicht löschen:\n${list(kept.map(({ title, reason }) => `${title}: ${reason}`))}`,
          'Wir löschen sie, sobald der Grund entfällt.',
        ]
      : []),
  ])
}
