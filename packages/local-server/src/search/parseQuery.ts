/*
 * Turns a typed search into filters and leftover words by cutting understood phrases out of one
 * shared string, `rest`. What take has removed is gone for later patterns, so the order of calls
 * decides which reading wins: numbers of papers first, then periods, amounts, a lone year,
 * project, sender, payment words and type. takePeriod works through the same take, and its helpers
 * reckon from the `today` passed in. What is left, without filler words, becomes `text`.
 */
import {
  addDays,
  daysBetween,
  DOC_TYPES,
  GERMAN_MONTHS,
  GERMAN_WEEKDAYS,
  literalPattern,
  monthPeriod,
  parseAmount,
  parseWrittenDay,
  quarterPeriod,
  weekdayOf,
  yearPeriod,
  type MeantYear,
  type SmartQuery,
} from '@vandrel/shared'
import type { ParsedSearchQuery } from '@vandrel/shared/wire/search'

/** What the words of a search ask for; `text` holds those that are left. */
type Payment = Pick<SmartQuery, 'unpaid' | 'tags' | 'deadlineKinds' | 'dueWithinDays'>

export interface ParsedQuery extends Omit<ParsedSearchQuery, 'yearChoice'>, Payment {
  fields?: { key: string; label: string; phrase: string; value: string }[]
  /** "vom Montag" means the day on a paper as well as the one on which it came. */
  orCameThen?: boolean
  text: string
}

interface Known {
  today: string
  partyNames: readonly string[]
  caseNames: readonly string[]
  /** A lone year is a word like others. */
  isYearWord?: boolean
}

type Period = Pick<ParsedQuery, 'from' | 'to' | 'orCameThen'>

/**
 * Has one group, the figure without its currency, so each use adds one argument to `read`.
 */
const AMOUNT = String.raw`(\d+(?:\.\d{3})*(?:,\d{1,2})?)(?: ?(?:€|euro|eur))?`
const YEAR = String.raw`(?:19|20)\d{2}`
const MONTHS = GERMAN_MONTHS.map((name) => name.toLowerCase())
const SHORT_MONTHS = MONTHS.map((name) => name.slice(0, 3))
const DAYS_AGO = ['heute', 'gestern', 'vorgestern']
/**
 * Fits "5.3.", "5.3.26" and "5. März 2026". It has no group of its own, so patterns put brackets
 * around it.
 */
const DAY = String.raw`\d{1,2}\.\d{1,2}\.(?:\d{4}|\d{2})?|\d{1,2}\. ?(?:${MONTHS.join('|')})(?: ${YEAR})?`
const FILLERS =
  /^(alle|die|der|das|den|dem|des|eine?|und|von|vom|aus|im|in|mit|zum?|zur|für|an|am|bei|euro?|noch|bitte|mir|ich|zeige?|suche?|finde|welche|sind|(letzte|neueste|jüngste|aktuelle)[nrs]?)$/i

/** What people say of an invoice's money. */
const PAYMENT_WORDS: readonly [words: string, meaning: Payment][] = [
  [
    '(?:überfällig|ueberfaellig)(?:e[nrs]?)?',
    { unpaid: true, deadlineKinds: ['payment'], dueWithinDays: -1 },
  ],
  ['(?:fällig|faellig)(?:e[nrs]?)?(?: posten)?', { unpaid: true }],
  ['(?:(?:offen|unbezahlt)(?:e[nrs]?)?|nicht bezahlte?)(?: posten)?', { unpaid: true }],
  ['bezahlt(?:e[nrs]?)?', { tags: ['bezahlt'] }],
]

const NUMBER_FIELDS = [
  { key: 'invoice_number', label: 'Rechnungsnummer', words: 'rechnungsnummer|rechnungsnr\\.?' },
  { key: 'order_number', label: 'Bestellnummer', words: 'bestellnummer|bestellnr\\.?' },
  { key: 'offer_number', label: 'Angebotsnummer', words: 'angebotsnummer|angebotsnr\\.?' },
  { key: 'file_number', label: 'Aktenzeichen', words: 'aktenzeichen|steuernummer' },
]

/** Reads type, sender, amounts, period, project and numbers out of a search, by simple rules. */
export function parseQuery(query: string, { today, partyNames, caseNames, isYearWord }: Known): ParsedQuery {
  let rest = query.replace(/\s+/g, ' ')
  /** Takes the first match that stands between blanks out of the words, if `read` makes something of it. */
  function take<Value>(
    pattern: string,
    read: (...groups: string[]) => Value | null | undefined,
  ): Value | undefined {
    // A comma or semicolon after the phrase is allowed but stays in `rest`; it is dropped later
    // with the other pieces that hold no letter or digit.
    const match = new RegExp(`(?<=^| )(?:${pattern})(?=[,;]?(?: |$))`, 'iu').exec(rest)
    const value = match && read(...match.slice(1))
    // A phrase that `read` refuses stays in place, for later patterns or as a search word.
    if (!match || value == null) return undefined
    // The blanks on both sides stay, so the neighbouring words do not grow together.
    rest = rest.slice(0, match.index) + rest.slice(match.index + match[0].length)
    return value
  }
  function takeFirst<Item, Value>(items: readonly Item[], find: (item: Item) => Value | undefined) {
    for (const item of items) {
      const value = find(item)
      if (value !== undefined) return value
    }
    return undefined
  }

  const subjects: string[] = []
  // Comes first so that "Rechnungsnr. 2024-118" keeps its number whole. The value needs at least
  // one digit.
  const fields = NUMBER_FIELDS.flatMap(
    ({ key, label, words }) =>
      take(`(?:mit )?(${words}) ?[:=]? ?(\\S*\\d\\S*)`, (phrase, value) => ({ key, label, phrase, value })) ??
      [],
  )
  // "überfällig" does not count here, because a letter stands before the "f"; PAYMENT_WORDS deals
  // with it.
  const due = /(?<!\p{L})f(?:ä|ae)llig/iu.test(rest) && !/(?:letzt|vergangen)/i.test(rest)
  // Days to pay by lie on either side of today.
  const named = takePeriod(take, today, due ? addDays(today, 182) : today)
  // That April ends on the 30th, which gives 56 days. Without an end, as in "fällig ab 1.4.", this
  // is null and the phrase serves as an ordinary period.
  const dueWithinDays = due && named?.to ? daysBetween(today, named.to) : null
  const period = dueWithinDays === null ? named : undefined
  // Ranges go before single limits, or "von 100 bis 200 €" would lose its lower end. The form with
  // a dash or "bis" needs a currency at its end, so "3-5" stays a search word.
  const between =
    take(`zwischen ${AMOUNT} und ${AMOUNT}`, amountsBetween) ??
    take(`(?:von )?${AMOUNT} ?(?:bis|-|–) ?${AMOUNT}(?<=€|euro|eur)`, amountsBetween)
  const minAmount = take(`(?:über|ueber|ab|mehr als|größer als|mindestens) ${AMOUNT}`, parseAmount)
  const maxAmount = take(`(?:unter|bis|weniger als|höchstens|maximal) ${AMOUNT}`, parseAmount)
  const year =
    period || isYearWord ? undefined : take(`(?:jahr )?(${YEAR})`, (text) => wholeYear(Number(text), today))
  const caseName = takeFirst(caseNames, (name) =>
    take(`(?:(?:projekt|baustelle) )?${literalPattern(name)}`, () => name),
  )
  // The preposition is required; a bare name stays in the text.
  const party = takeFirst(beginningsOf(partyNames), (name) =>
    take(`(?:von|vom|bei) ${literalPattern(name)}`, () => name),
  )
  const payments = PAYMENT_WORDS.flatMap(([words, meaning]) => take(words, () => meaning) ?? [])
  const types = Object.values(DOC_TYPES).filter(({ id }) => id !== 'sonstiges')
  const wordsFor = ({ label, plural }: (typeof types)[number]) =>
    `(?:${[plural, ...label.split(' / ')].map(literalPattern).join('|')})n?`
  // Whole words are tried for every type before compounds, so a plain type name wins over one
  // inside a longer word.
  const docType =
    takeFirst(types, (type) => take(wordsFor(type), () => type.id)) ??
    // "Stromrechnung" is an invoice about "Strom"; "Abrechnung" is a word of its own.
    takeFirst(types, (type) =>
      take(`(\\p{L}{3,}?)(?<!ab|be)s?${wordsFor(type)}`, (subject) => {
        // The subject goes back among the search words below: "Versicherungsrechnung" sets the
        // type and still looks for "Versicherung", without the joining "s".
        subjects.push(subject)
        return type.id
      }),
    ) ??
    (payments.length > 0 ? 'rechnung' : undefined)
  rest = [rest, ...subjects].join(' ')

  // Later entries win: a range replaces single limits, and a counted time to pay replaces the one
  // from the payment words.
  const found = {
    docType,
    party,
    minAmount,
    maxAmount,
    ...between,
    ...(period ?? year),
    caseName,
    ...Object.assign({}, ...payments),
    ...(dueWithinDays !== null && { deadlineKinds: ['payment' as const], dueWithinDays }),
  }
  // Filters that were not found must be missing, not undefined, since their number is counted
  // below.
  const understood = Object.fromEntries(Object.entries(found).filter(([, value]) => value !== undefined))
  const words = rest.split(' ').filter((word) => /[\p{L}\p{N}]/u.test(word))
  // Fillers go last because the patterns above need words such as "von" and "im".
  const meant = words.filter((word) => !FILLERS.test(word))
  // A search of nothing but fillers, such as "alle", keeps its words instead of becoming empty.
  const isPlain = meant.length + fields.length + Object.keys(understood).length === 0
  return { ...understood, ...(fields.length > 0 && { fields }), text: (isPlain ? words : meant).join(' ') }
}

function amountsBetween(...typed: string[]) {
  const [minAmount, maxAmount] = typed.map(parseAmount)
  return minAmount == null || maxAmount == null ? null : { minAmount, maxAmount }
}

/** People name a sender by the first words of its name; the longest come first. */
function beginningsOf(names: readonly string[]): string[] {
  // "Holz und Bau" gives "Holz", "Holz und" and "Holz und Bau"; with the longest tried first, no
  // "Bau" is left over.
  const beginnings = names.flatMap((name) =>
    name.split(' ').map((_, at, words) => words.slice(0, at + 1).join(' ')),
  )
  return [...new Set(beginnings)].filter((name) => name.length > 2).sort((a, b) => b.length - a.length)
}

type Take = (pattern: string, read: (...groups: string[]) => Period | null | undefined) => Period | undefined

/** Without a year, a day or month is the last one up to `until`. */
function takePeriod(take: Take, today: string, until: string): Period | undefined {
  // Builds a reader that puts the day into the given ends: one for an open period, both for a
  // single day.
  const dayAs =
    (ends: (keyof Period)[], year: MeantYear = 'past', since?: string) =>
    (text: string): Period | null => {
      const day = parseWrittenDay(text, year, { today: until, since })
      return day ? Object.fromEntries(ends.map((end) => [end, day])) : null
    }
  // "vom 5.3." opens a period only if "bis" or "und" follows; otherwise it is left for the single
  // day below. The lookahead leaves that word in place for the next step.
  const from =
    take(`(?:seit|ab) (?:dem )?(${DAY})`, dayAs(['from'])) ??
    take(`(?:vom|von|zwischen) (?:dem )?(${DAY})(?= (?:bis|und) )`, dayAs(['from']))
  // "und" closes a period only once a start was found.
  const to = take(
    `(?:bis|${from ? 'und' : 'bis'}) (?:zum |dem )?(${DAY})`,
    dayAs(['to'], 'pastEnd', from?.from),
  )
  if (from || to) return { ...from, ...to }
  return (
    take(`(?:(?:vom|von|am) )?(${DAY})`, dayAs(['from', 'to'])) ??
    take(`(?:im |in )?(?:q([1-4])|([1-4])\\. quartal)(?: (${YEAR}))?`, (short, long, year) => {
      const quarter = Number(short ?? long)
      // In March 2026, "Q1" is this year's and "Q2" is that of 2025, as the second quarter has not
      // begun.
      const latest = Number(until.slice(0, 4)) - Number(quarter > Math.ceil(Number(until.slice(5, 7)) / 3))
      return openEnded('', quarterPeriod(year ? Number(year) : latest, quarter))
    }) ??
    take(
      `(?:(seit|ab|bis|im|in|vom|von) )?(${SHORT_MONTHS.join('|')}|mrz)t?\\.? (${YEAR})`,
      (word, name, year) =>
        openEnded(
          word ?? '',
          monthPeriod(Number(year), SHORT_MONTHS.indexOf(name.toLowerCase().replace('mrz', 'mär')) + 1),
        ),
    ) ??
    take(`(?:im |in )?(0?[1-9]|1[0-2])[./](${YEAR})`, (month, year) =>
      openEnded('', monthPeriod(Number(year), Number(month))),
    ) ??
    take(
      `(?:(seit|ab|bis|im|in|vom|von) )?(${MONTHS.join('|')}|maerz)(?: (${YEAR}))?`,
      (word = '', name, year) => {
        const month = MONTHS.indexOf(name.toLowerCase().replace('ae', 'ä')) + 1
        // With a limit in March 2026, "November" is that of 2025.
        const latest = Number(until.slice(0, 4)) - Number(month > Number(until.slice(5, 7)))
        return openEnded(word, monthPeriod(year ? Number(year) : latest, month))
      },
    ) ??
    take(`(seit|ab|bis) (${YEAR})(?! ?(?:€|eur))`, (word, text) => {
      // In 2026, "ab 1950" is refused here and becomes a minimum amount instead.
      const year = wholeYear(Number(text), today)
      return year && openEnded(word, year)
    }) ??
    take('(letzte|vergangene|diese)[nrms]? (woche|monat|quartal|jahr)(?:e?s)?', (which, unit) =>
      relativePeriod(unit.toLowerCase(), which.toLowerCase() === 'diese' ? 0 : 1, today),
    ) ??
    take(`(?:von )?(${DAYS_AGO.join('|')})`, (word) => dayAgo(DAYS_AGO.indexOf(word.toLowerCase()), today)) ??
    // Without such a word before it, "Sonntag" is mostly somebody's name.
    take(`(?:vom|am) (?:letzten )?(${GERMAN_WEEKDAYS.join('|')})`, (name) => {
      const weekday = GERMAN_WEEKDAYS.findIndex((one) => one.toLowerCase() === name.toLowerCase())
      // On Thursday 2026-03-05, "vom Montag" is three days back, 2026-03-02. Today's own weekday
      // gives 0 and therefore means a week ago.
      return dayAgo((weekdayOf(today) - weekday + 7) % 7 || 7, today)
    })
  )
}

function dayAgo(days: number, today: string): Period {
  const day = addDays(today, -days)
  return { from: day, to: day, orCameThen: true }
}

function openEnded(word: string, { from, to }: Period): Period {
  if (/^(seit|ab)$/i.test(word)) return { from }
  return /^bis$/i.test(word) ? { to } : { from, to }
}

/** Other numbers of four digits are taken for what they mostly are: the numbers of papers. */
function wholeYear(year: number, today: string): Period | null {
  const thisYear = Number(today.slice(0, 4))
  // In 2026 the years 2007 to 2027 count.
  return year > thisYear - 20 && year <= thisYear + 1 ? openEnded('', yearPeriod(year)) : null
}

function relativePeriod(unit: string, back: number, today: string): Period {
  const [year, month] = today.split('-').map(Number) as [number, number]
  if (unit === 'woche') {
    // Counts the days since Monday, with Sunday as the sixth: from Thursday 2026-03-05 three days
    // back to 03-02, and for last week seven more to 02-23.
    const monday = addDays(today, -((new Date(today).getUTCDay() + 6) % 7) - 7 * back)
    return { from: monday, to: addDays(monday, 6) }
  }
  if (unit === 'jahr') return openEnded('', yearPeriod(year - back))
  const perYear = unit === 'monat' ? 12 : 4
  // Numbers the months or quarters through from year 0, so going back crosses the turn of the
  // year: in January 2026 last month is 2026 * 12 + 0 - 1 = 24311, which splits into 2025 and
  // month 12.
  const count = year * perYear + Math.floor(((month - 1) * perYear) / 12) - back
  return openEnded(
    '',
    (unit === 'monat' ? monthPeriod : quarterPeriod)(Math.floor(count / perYear), (count % perYear) + 1),
  )
}
