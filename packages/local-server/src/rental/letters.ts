/*
 * Words the German letters to a tenant about overdue rent, a rent increase and an index
 * adjustment. The figures come from the caller's account or check, and the builders turn them into
 * a subject and paragraphs without judging whether the claim holds. All of them end in the same
 * step, which adds greeting, signature and a hint for the sender. Nothing is stored or sent here;
 * the result is a draft.
 */
import { addDays, formatEur, formatIsoDate, toCents, todayIso, toEuros } from '@vandrel/shared'
import type {
  IndexRentCheck,
  LetterDraft,
  RentIncreaseCheck,
  RentIncreaseWish,
} from '@vandrel/shared/wire/rental'
import { companyOf } from '../company/company'
import type { Session } from '../core/session'
import { currentRent, type StoredContract } from './contracts'
import type { Account } from './rentAccount'

/**
 * Calendar days counted from the day of drafting, so a reminder drafted on 1 March asks for
 * payment by 11 March.
 */
const DAYS_TO_PAY = 10
const CHECK_FIRST = 'Bitte prüf den Brief, bevor Du ihn verschickst. Das ist keine Rechtsberatung.'

const written = (cents: number) => formatEur(toEuros(cents))
const monthText = (month: string) => `${month.slice(5)}/${month.slice(0, 4)}`
const homeOf = ({ objekt, einheit }: StoredContract) => `${objekt}, ${einheit}`

export function letter(
  session: Session,
  { mieter }: StoredContract,
  betreff: string,
  paragraphs: string[],
): LetterDraft {
  // Blank lines part the paragraphs, while the single break in the closing keeps the name right
  // below it. The hint travels in its own field, so it stays out of the text meant for the tenant.
  const text = [`Guten Tag ${mieter},`, ...paragraphs, `Mit freundlichen Grüßen\n${session.account.name}`]
  return { betreff, text: text.join('\n\n'), hinweis: CHECK_FIRST }
}

export function reminderLetter(
  session: Session,
  contract: StoredContract,
  { months, arrearsCents }: Account,
) {
  const late = months.filter(({ ueberfaellig }) => ueberfaellig)
  // The arrears are already reduced by what was overpaid in other months, so the gap to the sum of
  // the late months is that credit. Two late months of 800,00 € with arrears of 1.500,00 € give
  // 100,00 €, listed below as a negative amount; without it the lines wouldn't add up to the
  // total.
  const credit = late.reduce((sum, { offenCents }) => sum + offenCents, 0) - arrearsCents
  const { iban } = companyOf(session)
  const account = iban ? ` auf das Konto ${iban}` : ''
  return letter(session, contract, `Zahlungserinnerung: Miete ${homeOf(contract)}`, [
    'für Ihre Wohnung ist noch Miete offen:',
    [
      ...late.map(
        ({ month, sollCents, istCents, offenCents }) =>
          `${monthText(month)}: ${written(offenCents)}${istCents > 0 ? ` (${written(istCents)} von ${written(sollCents)} sind da)` : ''}`,
      ),
      ...(credit > 0 ? [`Guthaben aus anderen Monaten: ${written(-credit)}`] : []),
      `Zusammen: ${written(arrearsCents)}`,
    ].join('\n'),
    `Bitte überweisen Sie den Betrag bis zum ${formatIsoDate(addDays(todayIso(), DAYS_TO_PAY))}${account}. Haben Sie inzwischen bezahlt, ist dieser Brief erledigt.`,
  ])
}

/** "bisher 800,00 €, künftig 850,00 €, mit der Vorauszahlung 1.000,00 €" */
function newRentText(contract: StoredContract, cents: number): string {
  const { baseCents, advanceCents } = currentRent(contract)
  // The new rent comes without the advance, which stays as it is: 850,00 € and an advance of
  // 150,00 € make 1.000,00 €. Without an advance the clause is dropped.
  const whole =
    advanceCents > 0 ? `, mit der Vorauszahlung auf die Nebenkosten ${written(cents + advanceCents)}` : ''
  return `Bisher zahlen Sie ${written(baseCents)} Kaltmiete im Monat, künftig sind es ${written(cents)}${whole}.`
}

export function increaseLetter(
  session: Session,
  contract: StoredContract,
  { vorschlagCents, wirksamAb }: RentIncreaseCheck,
  { vergleichsmiete, begruendung }: Pick<RentIncreaseWish, 'vergleichsmiete' | 'begruendung'>,
) {
  // A comparative rent of null and an empty justification both drop out. Only if neither is left
  // does the bracketed placeholder below appear, for the sender to fill in.
  const reasons = [
    vergleichsmiete !== null &&
      `Die ortsübliche Vergleichsmiete für Ihre Wohnung beträgt ${written(toCents(vergleichsmiete))}.`,
    begruendung && `Begründung: ${begruendung}`,
  ].filter((reason) => !!reason) as string[]
  return letter(session, contract, `Mieterhöhung: ${homeOf(contract)}`, [
    `ich bitte Sie, einer Erhöhung der Miete ab dem ${formatIsoDate(wirksamAb)} zuzustimmen (§ 558 BGB).`,
    newRentText(contract, vorschlagCents),
    reasons.join('\n') || 'Begründung: [Mietspiegel, Gutachten oder drei vergleichbare Wohnungen]',
    'Für Ihre Zustimmung haben Sie bis zum Ende des zweiten Kalendermonats nach Zugang dieses Briefes Zeit.',
  ])
}

export function indexLetter(
  session: Session,
  contract: StoredContract,
  { neueMieteCents, aenderungProzent, wirksamAb }: IndexRentCheck,
  { altIndex, neuIndex }: Record<'altIndex' | 'neuIndex', number>,
) {
  const german = (value: number) => value.toLocaleString('de-DE', { maximumFractionDigits: 3 })
  return letter(session, contract, `Anpassung der Indexmiete: ${homeOf(contract)}`, [
    `Ihre Miete richtet sich nach dem Verbraucherpreisindex (§ 557b BGB). Er ist von ${german(altIndex)} auf ${german(neuIndex)} gestiegen, also um ${german(aenderungProzent)} %.`,
    newRentText(contract, neueMieteCents),
    `Die neue Miete gilt ab dem ${formatIsoDate(wirksamAb)}.`,
  ])
}
