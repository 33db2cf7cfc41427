/*
 * Turns the data of a purchase or job into demo letters, from the offer to the reminder. Each
 * builder takes a `Trade`, writes its own details and wording, and passes through `tradePaper`,
 * which adds references and addresses, to `paper`, which marks the recipient. Tables and totals
 * are derived from the positions by `priced`, `netOf` and `grossOf`, so papers with the same
 * positions agree to the cent. Nothing is printed here: the marks set by `fact` stay in the text
 * until the letter is laid out.
 */
import { addDays, formatEur, formatIsoDate, GERMAN_MONTHS, todayIso, type DocTypeId } from '@vandrel/shared'
import { addressOf, FIRMS } from './letterheads'
import { fact, type Letter, type Letterhead } from './printLetter'

/** What has become of a paper in the office. */
export interface Fate {
  /** Without it the paper is filed by the firm's rules. */
  folder?: string
  zone?: string
  /**
   * In a trade paper `references` also prints it, as the detail "Kommission".
   */
  project?: string
  tags?: string[]
  /** Keys of the facts that wait for a person's check. */
  unsure?: string[]
  /** Names the purchase or job whose papers are linked with each other. */
  chain?: string
  voided?: string
}

/**
 * The letter holds its dates as finished text, so `daysAgo` is what still tells the age of the
 * paper as a number.
 */
export interface DemoPaper extends Fate {
  title: string
  docType: DocTypeId
  daysAgo: number
  letter: Letter
}

/**
 * `price` is for one unit and before tax, as `grossOf` puts the 19 % on top. `note` is printed in
 * small type below the row.
 */
export type Position = [what: string, count: number, unit: string, price: number, note?: string]

/** What the papers of a purchase have in common. */
interface Trade extends Fate {
  title: string
  from: Letterhead
  /**
   * Left out when the paper goes to the workshop, whose address `paper` then fills in.
   */
  to?: string[]
  /**
   * The paper's own number, except in a reminder, where it is that of the unpaid invoice.
   */
  number: string
  daysAgo: number
  positions: Position[]
  orderNumber?: string
}

/**
 * A negative number looks ahead: `dayAgo(-12)` is twelve days from today. The two helpers below
 * cut year and month out by position, so they depend on the day.month.year form of this text.
 */
export const dayAgo = (days: number) => formatIsoDate(addDays(todayIso(), -days))
export const yearAgo = (days: number) => dayAgo(days).slice(6)
/**
 * Month 03 becomes index 2, since the list of names starts at 0.
 */
export const monthAgo = (days: number) => GERMAN_MONTHS[Number(dayAgo(days).slice(3, 5)) - 1]!

const cents = (amount: number) => Math.round(amount * 100) / 100
/**
 * For columns whose head already shows the € sign. `\s` matches a no-break space as well.
 */
const figure = (amount: number) => formatEur(amount).replace(/\s€$/, '')
/**
 * Adds the unrounded products and rounds once at the end.
 */
const netOf = (positions: Position[]) =>
  cents(positions.reduce((sum, [, count, , price]) => sum + count * price, 0))
/**
 * The tax is rounded to the cent before it is added, and the outer rounding clears the residue of
 * binary fractions. A net of 100.05 gives 19.0095, thus 19.01 tax and 119.06 gross.
 */
export const grossOf = (positions: Position[]) => cents(netOf(positions) + cents(netOf(positions) * 0.19))

export function paper(
  docType: DocTypeId,
  about: Fate & { title: string; daysAgo: number },
  letter: Omit<Letter, 'to'> & Partial<Letter>,
): DemoPaper {
  // The first line of the address becomes the marked recipient. `??` also catches a `to` that is
  // present but undefined, which `tradePaper` hands on for trades without one.
  const [name = '', ...address] = letter.to ?? addressOf(FIRMS.kessler)
  // All fields of `about` are copied, so a paper made from a trade also carries its positions and
  // number at run time, although the type does not list them.
  return { ...about, docType, letter: { ...letter, to: [fact('recipient', name), ...address] } }
}

function priced(positions: Position[], totalLabel: string): Pick<Letter, 'table' | 'sums'> {
  const rows = positions.map(([what, count, unit, price, note], at) => ({
    cells: [
      String(at + 1),
      what,
      `${count.toLocaleString('de-DE')} ${unit}`.trim(),
      figure(price),
      figure(count * price),
    ],
    note,
  }))
  // The tax shown is gross less net, not a calculation of its own, so the three sums agree.
  return {
    table: { head: ['Pos.', 'Bezeichnung', 'Menge', 'Einzelpreis', 'Gesamt €'], rows },
    sums: [
      ['Summe netto', fact('total_net', formatEur(netOf(positions)))],
      ['Umsatzsteuer 19 %', fact('total_tax', formatEur(grossOf(positions) - netOf(positions)))],
      [totalLabel, fact('total_gross', formatEur(grossOf(positions)))],
    ],
  }
}

function references({ orderNumber, project }: Trade): Letter['details'] {
  const all: [string, string, string | undefined][] = [
    ['Bestellnummer', 'order_number', orderNumber],
    ['Kommission', 'project', project],
  ]
  // A missing or empty value drops its whole line, label included.
  return all.flatMap(([label, key, value]) => (value ? [[label, fact(key, value)]] : []))
}

function tradePaper(docType: DocTypeId, trade: Trade, letter: Omit<Letter, 'from' | 'to'>) {
  const details = [...letter.details, ...references(trade)]
  // `details` has to follow the spread, or the letter's own list would replace the one with the
  // references.
  return paper(docType, trade, { ...letter, details, from: trade.from, to: trade.to })
}

/**
 * An invoice 20 days old with the default term is due in 10 days, while its discount ended 10 days
 * ago. The 2 % are taken from the gross amount: 119.06 saves 2.38.
 */
export function invoice(trade: Trade & { skonto?: boolean; termDays?: number }) {
  const { number, daysAgo, positions, skonto, termDays = 30 } = trade
  const saving = formatEur(cents(grossOf(positions) * 0.02))
  // Built even without `skonto`. That has no effect, because a mark counts only once its text is
  // printed.
  const discount = `Bei Zahlung bis ${fact('skonto_date', dayAgo(daysAgo - 10))} gewähren wir ${fact('skonto_percent', '2 %')} Skonto (${saving}).`
  return tradePaper('rechnung', trade, {
    details: [
      ['Rechnungsnummer', fact('invoice_number', number)],
      ['Rechnungsdatum', fact('invoice_date', dayAgo(daysAgo))],
      ['Leistungsdatum', dayAgo(daysAgo + 3)],
    ],
    heading: `Rechnung ${number}`,
    intro: 'Vielen Dank für Ihren Auftrag. Wir berechnen wie vereinbart:',
    ...priced(positions, 'Rechnungsbetrag'),
    text: [
      `Zahlbar bis ${fact('due_date', dayAgo(daysAgo - termDays))} ohne Abzug.`,
      ...(skonto ? [discount] : []),
    ],
  })
}

export const creditNote = (trade: Trade) =>
  tradePaper('gutschrift', trade, {
    details: [
      ['Gutschrift-Nr.', fact('invoice_number', trade.number)],
      ['Datum', fact('invoice_date', dayAgo(trade.daysAgo))],
    ],
    heading: `Gutschrift ${trade.number}`,
    intro: 'Wir bedauern den Schaden und schreiben Ihnen gut:',
    ...priced(trade.positions, 'Gutschrift'),
    text: ['Den Betrag überweisen wir in den nächsten Tagen auf Ihr Konto.'],
  })

export const offer = (trade: Trade) =>
  tradePaper('angebot', trade, {
    details: [
      ['Angebotsnummer', fact('offer_number', trade.number)],
      ['Angebotsdatum', fact('offer_date', dayAgo(trade.daysAgo))],
    ],
    heading: `Angebot ${trade.number}`,
    intro: 'Vielen Dank für Ihre Anfrage. Gern bieten wir Ihnen an:',
    ...priced(trade.positions, 'Angebotssumme'),
    text: [
      `Dieses Angebot ist gültig bis ${fact('valid_until', dayAgo(trade.daysAgo - 30))}. Wir freuen uns auf Ihren Auftrag.`,
    ],
  })

export const order = (trade: Trade) =>
  tradePaper('bestellung', trade, {
    details: [
      ['Bestellnummer', fact('order_number', trade.number)],
      ['Bestelldatum', fact('order_date', dayAgo(trade.daysAgo))],
    ],
    heading: `Bestellung ${trade.number}`,
    intro: 'Wir bestellen zu den Preisen Ihres Angebots:',
    ...priced(trade.positions, 'Bestellwert'),
    text: ['Bitte liefern Sie werktags zwischen 7 und 16 Uhr an die Werkstatt, Einfahrt über den Hof.'],
  })

/**
 * Quantities ordered and delivered come from the same count, so this note shows complete
 * deliveries. The price is skipped.
 */
export const deliveryNote = (trade: Trade) =>
  tradePaper('lieferschein', trade, {
    details: [
      ['Lieferschein-Nr.', fact('delivery_note_number', trade.number)],
      ['Lieferdatum', fact('delivery_date', dayAgo(trade.daysAgo))],
    ],
    heading: `Lieferschein ${trade.number}`,
    intro: 'Wir liefern heute an Ihre Werkstatt, Halle 3:',
    table: {
      head: ['Pos.', 'Bezeichnung', 'Bestellt', 'Geliefert'],
      rows: trade.positions.map(([what, count, unit, , note], at) => ({
        cells: [String(at + 1), what, `${count} ${unit}`, `${count} ${unit}`],
        note,
      })),
    },
    text: [
      'Die Ware bleibt bis zur Bezahlung unser Eigentum.',
      'Ware vollständig und unbeschädigt erhalten: J. Brand',
    ],
  })

/**
 * `positions` must be those of the invoice, as the open amount is worked out from them again. The
 * flat fee of 5 is added after tax: a gross of 119.06 becomes 124.06.
 */
export const reminder = (trade: Trade) =>
  tradePaper('mahnung', trade, {
    details: [
      ['Datum', fact('document_date', dayAgo(trade.daysAgo))],
      ['Bezug Rechnung', fact('invoice_number', trade.number)],
      ['Mahnstufe', fact('level', 1)],
    ],
    heading: '1. Mahnung',
    intro: 'Sicher ist Ihnen unsere Rechnung nur entgangen. Bis heute ist bei uns keine Zahlung eingegangen.',
    table: {
      head: ['Pos.', 'Beleg', 'Offen €'],
      rows: [{ cells: ['1', `Rechnung ${trade.number}`, figure(grossOf(trade.positions))] }],
    },
    sums: [
      ['Mahngebühr', fact('fee', formatEur(5))],
      ['Offener Betrag', fact('amount_due', formatEur(grossOf(trade.positions) + 5))],
    ],
    text: [`Bitte überweisen Sie den Betrag bis ${fact('due_date', dayAgo(trade.daysAgo - 10))}.`],
  })

/**
 * The number is not marked here, so no fact is noted for it.
 */
export const receipt = (trade: Trade) =>
  tradePaper('quittung', trade, {
    details: [
      ['Beleg', trade.number],
      ['Datum', fact('receipt_date', dayAgo(trade.daysAgo))],
    ],
    heading: 'Quittung',
    ...priced(trade.positions, 'Bezahlt mit Karte'),
    text: ['Vielen Dank für Ihren Einkauf. Bitte heben Sie diesen Beleg auf.'],
  })
