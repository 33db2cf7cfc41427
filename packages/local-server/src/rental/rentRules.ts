/*
 * Checks deposits, rent increases and index rents against the German Civil Code and returns a
 * verdict, sums in cents and notes in German with the section each rests on. Euros become cents on
 * the way in and dates stay ISO strings, so both can be compared directly. The checks store
 * nothing; the two on rent read the clock only when the question names no day of arrival.
 * remarksOn applies the deposit check to a stored contract and picks its notes by position, so
 * their order matters.
 */
import { addMonths, formatEur, formatIsoDate, toCents, todayIso, toEuros } from '@vandrel/shared'
import type {
  DepositCheck,
  IndexRentCheck,
  IndexRentQuestion,
  LegalNote,
  RentalContract,
  RentIncreaseCheck,
  RentIncreaseQuestion,
} from '@vandrel/shared/wire/rental'
import { describeContract, unchangedSince, type StoredContract } from './contracts'

const firstOfMonth = (day: string) => `${day.slice(0, 7)}-01`
/**
 * Rounds up to a month's start: 2025-11-15 gives 2025-12-01, while 2025-12-01 stays as it is.
 */
const firstOfMonthFrom = (day: string) => (day.endsWith('-01') ? day : firstOfMonth(addMonths(day, 1)))
/**
 * Comparing as text is enough, because ISO dates sort in the order of time.
 */
const later = (a: string, b: string) => (a > b ? a : b)
const written = (cents: number) => formatEur(toEuros(cents))
/**
 * Gives three decimals: from 117400 to 121200 is 3.237. A starting value of zero yields 0 instead
 * of a division by zero.
 */
const percentMore = (before: number, after: number) =>
  before > 0 ? Math.round(((after - before) / before) * 100_000) / 1000 : 0

/** In thousandths, because an index has three decimals, and so that no sum drifts off its cent. */
const scaled = (value: number) => Math.round(value * 1000)

/** A tenant owes at most three months' rent without the operating costs, and may pay it in three parts. */
export function checkDeposit(kaltmiete: number, kaution: number): DepositCheck {
  // Tripling whole cents keeps the limit exact: 612.55 becomes 61255 and then 183765, and a
  // deposit of just that much still passes.
  const rateCents = toCents(kaltmiete)
  const maxCents = 3 * rateCents
  const ok = toCents(kaution) <= maxCents
  return {
    ok,
    maxCents,
    rateCents,
    hinweise: [
      ok
        ? {
            text: 'Die Kaution darf höchstens drei Kaltmieten betragen. Das passt.',
            basis: '§ 551 Abs. 1 BGB',
          }
        : {
            text: `Die Kaution liegt ${written(toCents(kaution) - maxCents)} über drei Kaltmieten. Was darüber liegt, schuldet die Mieterin oder der Mieter nicht.`,
            basis: '§ 551 Abs. 1, 4 BGB',
          },
      { text: 'Sie darf in drei gleichen Monatsraten gezahlt werden.', basis: '§ 551 Abs. 2 BGB' },
      { text: 'Leg die Kaution getrennt von Deinem Vermögen an.', basis: '§ 551 Abs. 3 BGB' },
    ],
    pruefen: 'Das gilt für Wohnraum. Bitte fachlich prüfen.',
  }
}

/** Up to what is usual in the place, and by no more than the limit within three years. */
export function checkRentIncrease(question: RentIncreaseQuestion): RentIncreaseCheck {
  // Without a rent from three years ago the present one is the base of the cap.
  const { aktuelle, vor3Jahren = aktuelle, wunsch, vergleichsmiete, kappungProzent, seit } = question
  // An empty string counts as no date too, hence || and not ??.
  const arrival = question.zugang || todayIso()
  const [now, wish] = [toCents(aktuelle), toCents(wunsch)]
  // Rounded down: a limit is never exceeded by a part of a cent.
  const cap = Math.floor((toCents(vor3Jahren) * (100 + kappungProzent)) / 100)
  // Infinity drops out of the minimum below and no wish exceeds it, so the note that would print
  // it is never added.
  const usual = vergleichsmiete === null ? Infinity : toCents(vergleichsmiete)
  // A wish of 1000 on a rent of 800 with 20 % gives min(100000, 96000, Infinity) = 96000.
  const vorschlagCents = Math.min(wish, cap, usual)
  const earliestRequest = addMonths(seit, 12)
  // Arrival on the very day is in time; only an earlier one is refused.
  const isTooEarly = arrival < earliestRequest

  const hinweise: LegalNote[] = []
  if (isTooEarly)
    hinweise.push({
      text: `Der Brief darf frühestens am ${formatIsoDate(earliestRequest)} ankommen: ein Jahr nach der letzten Erhöhung oder dem Beginn.`,
      basis: '§ 558 Abs. 1 Satz 2 BGB',
    })
  if (wish > cap)
    hinweise.push({
      text: `In drei Jahren sind höchstens ${kappungProzent} % mehr erlaubt, also ${written(cap)}.`,
      basis: '§ 558 Abs. 3 BGB',
    })
  if (wish > usual)
    hinweise.push({
      text: `Mehr als die ortsübliche Vergleichsmiete von ${written(usual)} geht nicht.`,
      basis: '§ 558 Abs. 1 Satz 1 BGB',
    })
  // Also true when the wish itself is no higher than the present rent.
  if (vorschlagCents <= now)
    hinweise.push({ text: 'Damit bleibt nichts, um das die Miete steigen könnte.', basis: '§ 558 BGB' })
  hinweise.push(
    {
      text:
        vergleichsmiete === null
          ? 'Ohne Vergleichsmiete prüfe ich nur die Kappungsgrenze. Die Erhöhung musst Du begründen, zum Beispiel mit dem Mietspiegel.'
          : 'Begründe die Erhöhung, zum Beispiel mit dem Mietspiegel oder drei vergleichbaren Wohnungen.',
      basis: '§ 558a BGB',
    },
    {
      text: 'Sie gilt erst, wenn die Mieterin oder der Mieter zustimmt, und frühestens 15 Monate nach der letzten Erhöhung.',
      basis: '§ 558 Abs. 1, § 558b BGB',
    },
  )
  // Arrival on 2026-01-31 leads to 2026-04-01; the 15 months since the last change move that back
  // only if they end later.
  return {
    zulaessig: !isTooEarly && vorschlagCents > now,
    vorschlagCents,
    erhoehungProzent: percentMore(now, vorschlagCents),
    wirksamAb: later(firstOfMonth(addMonths(arrival, 3)), firstOfMonthFrom(addMonths(seit, 15))),
    hinweise,
    pruefen:
      'Ob am Ort 15 % oder 20 % gelten und welche Vergleichsmiete stimmt, steht nicht im Vertrag. Bitte fachlich prüfen.',
  }
}

/** The rent follows the consumer price index, at most once a year. */
export function checkIndexRent(question: IndexRentQuestion): IndexRentCheck {
  const { aktuelle, altIndex, neuIndex, seit } = question
  const arrival = question.zugang || todayIso()
  const now = toCents(aktuelle)
  const [before, after] = [scaled(altIndex), scaled(neuIndex)]
  // Multiplies before dividing, so only the result is rounded: 70000 * 121200 / 117400 gives
  // 72266. An old index of zero leaves the rent unchanged.
  const neueMieteCents = before > 0 ? Math.round((now * after) / before) : now
  const yearIsOver = firstOfMonthFrom(addMonths(seit, 12))
  const fromLetter = firstOfMonth(addMonths(arrival, 2))
  const hinweise: LegalNote[] = [
    {
      text: 'Schreib in den Brief, wie sich der Index geändert hat und wie hoch die neue Miete ist.',
      basis: '§ 557b Abs. 3 Satz 1, 2 BGB',
    },
    {
      text: 'Die neue Miete gilt ab dem übernächsten Monat nach dem Brief.',
      basis: '§ 557b Abs. 3 Satz 3 BGB',
    },
  ]
  // unshift puts this before the standing notes; a fallen index, handled next, goes in front of
  // it.
  if (yearIsOver > fromLetter)
    hinweise.unshift({
      text: `Die Miete muss ein Jahr lang gleich geblieben sein. Deshalb gilt die neue erst ab ${formatIsoDate(yearIsOver)}.`,
      basis: '§ 557b Abs. 2 Satz 1 BGB',
    })
  if (after < before)
    hinweise.unshift({
      text: `Der Index ist gefallen. Die Mieterin oder der Mieter kann verlangen, dass die Miete auf ${written(neueMieteCents)} sinkt.`,
      basis: '§ 557b Abs. 1, 3 BGB',
    })
  // An unfinished year does not make this false, it only moves wirksamAb. The percentage is that
  // of the index, not of the rounded rent.
  return {
    zulaessig: neueMieteCents > now,
    neueMieteCents,
    aenderungProzent: percentMore(before, after),
    wirksamAb: later(fromLetter, yearIsOver),
    hinweise,
    pruefen: 'Die Indexklausel muss schriftlich im Mietvertrag stehen. Bitte fachlich prüfen.',
  }
}

/** What the law says of a contract as it stands. */
export function remarksOn(contract: StoredContract): Pick<RentalContract, 'kautionCheck' | 'indexTermin'> {
  const { kaltmiete, kaution, kautionGetrennt, mietart } = describeContract(contract)
  const { ok, hinweise } = checkDeposit(kaltmiete, kaution ?? 0)
  // Relies on the order in checkDeposit: limit, instalments, investment. The cast hides a change
  // there from the compiler.
  const [limit, , investment] = hinweise as [LegalNote, LegalNote, LegalNote]
  const deposit = [...(ok ? [] : [limit]), ...(kautionGetrennt ? [] : [investment])]
  const next = firstOfMonthFrom(addMonths(unchangedSince(contract), 12))
  const text =
    next > todayIso()
      ? `Die Miete darf dem Index wieder ab ${formatIsoDate(next)} folgen.`
      : 'Die Miete ist seit einem Jahr gleich und darf jetzt dem Index folgen.'
  // Spreading false, null or 0 adds no key, so a contract without a deposit, or with nothing to
  // remark, gets no kautionCheck.
  return {
    ...(kaution && deposit.length > 0 && { kautionCheck: { hinweise: deposit } }),
    ...(mietart === 'index' && { indexTermin: { hinweise: [{ text, basis: '§ 557b Abs. 2 BGB' }] } }),
  }
}
