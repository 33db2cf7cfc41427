/*
 * Works out which mails a round would cause, and sends none. previewMails takes the children whom
 * the round asks, keeps the open ones for a reminder and counts those with guardians. mailText
 * writes a sample for the first of them, in the language that letterIn finds.
 */
import { formatEur, formatIsoDate } from '@vandrel/shared'
import type { RoundMailPreview } from '@vandrel/shared/wire/persons'
import type { Firm } from '../core/session'
import { parentPathOf } from './parentLinks'
import type { StoredPerson } from './records'
import { childrenAsked, describeRound, type StoredRound } from './rounds'

/** The letter in the parents' language, where there is a translation. */
export const letterIn = ({ text, translations }: StoredRound, language: string | null | undefined) =>
  (language && translations[language]) || text

/**
 * The first guardian's language decides. An amount of 0 still gets its line, since null alone
 * leaves it blank, and filter(Boolean) drops the blank parts.
 */
function mailText(firm: Firm, round: StoredRound, child: StoredPerson, origin: string): string {
  const { dueDate, amount } = round
  return [
    letterIn(round, child.guardians[0]?.lang),
    amount === null ? '' : `Betrag: ${formatEur(amount)}`,
    `${dueDate ? `Bitte antworte bis ${formatIsoDate(dueDate)}` : 'Bitte antworte'} auf Deiner Eltern-Seite:`,
    `${origin}${parentPathOf(firm, child)}`,
  ]
    .filter(Boolean)
    .join('\n\n')
}

/** What would go out: a mail to each address that a child's parents have given. */
export function previewMails(
  firm: Firm,
  round: StoredRound,
  { onlyOpen, origin }: { onlyOpen: boolean; origin: string },
): RoundMailPreview {
  // Takes the status as describeRound shows it, so a money letter that is read but unpaid is
  // reminded of, too.
  const open = new Set(
    describeRound(firm, round).items.flatMap(({ akteId, status }) => (status === 'offen' ? akteId : [])),
  )
  const children = childrenAsked(firm, round).filter(({ id }) => !onlyOpen || open.has(id))
  const reached = children.filter(({ guardians }) => guardians.length > 0)
  // Two children with two and one guardians and a third with none give recipients 3, children 2
  // and one name in withoutEmail.
  return {
    recipients: reached.reduce((sum, { guardians }) => sum + guardians.length, 0),
    children: reached.length,
    withoutEmail: children.filter((child) => !reached.includes(child)).map(({ name }) => name),
    subject: onlyOpen ? `Erinnerung: ${round.title}` : round.title,
    sample: reached[0] ? mailText(firm, round, reached[0], origin) : round.text,
  }
}
