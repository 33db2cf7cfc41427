const anyOf = (...words: string[]) => String.raw`\b(?:${words.join('|')})\b`

const CONDITION = 'wenn|falls|sofern|soweit'

/** „Liegt ein Mandat vor, wird …“, „Künftige Rechnungen werden …“: such a debit may not come, or not for this bill. */
const UNSURE = anyOf(
  CONDITION,
  'liegt|besteht|sollten|im falle|sonst|künftige?',
  'haben sie(?! fragen)|nehmen sie|erteilen|erteilt(?=,)',
  '(?:kunden|mitglieder) mit|teilnehmern',
  'nicht(?!,| vor| überweisen)',
  'bei(?=[^.]{0,50}(?:mandat|lastschrift|einzug))',
)

const TAKEN = anyOf(
  'abgebucht|eingezogen|(?:konto|karte) belastet|von ihrem (?:bank)?konto',
  String.raw`per (?:sepa-)?lastschrift (?:(?:am|zum) \S+ )?(?:ab|ein)`,
)

/** „Der Betrag wird am 05.01. abgebucht“, in one sentence without a word that makes it unsure. */
const DEBIT = new RegExp(
  [
    String.raw`(?<!${UNSURE}[^.]{0,120})`,
    anyOf('wird|werden|buchen|ziehen'),
    String.raw`(?:(?!${UNSURE}|(?<!\d)\.).){0,150}?`,
    TAKEN,
    String.raw`(?![^.]*${anyOf(CONDITION)})`,
  ].join(''),
  'is',
)

const DEBIT_CHOSEN =
  /\bzahlungs(?:art|weise|methode)\s*:?\s*(?:per )?(?:sepa-?)?(?:lastschrift|bankeinzug)\b(?! oder|,)/i

/** What such a bill says of debits is meant for other customers, or other bills. */
const ASKS_FOR_MONEY =
  /(?:überweisen (?:sie|bitte)|bitte (?:überweisen|zahlen)|bitten um (?:überweisung|zahlung))(?![^.]*\b(?:nicht|keine?n?)\b)/i

/** Whether a bill says that its sum is taken from the account: whoever reads "Bezahlen" pays a second time. */
export const saysItIsDebited = (text: string) =>
  (DEBIT.test(text) || DEBIT_CHOSEN.test(text)) && !ASKS_FOR_MONEY.test(text)
