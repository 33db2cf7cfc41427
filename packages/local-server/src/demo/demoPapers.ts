/*
 * Describes a workshop's incoming papers and lays each out as positioned lines for a PDF.
 * `demoPapers` builds them from a given day, and its inner `paper` sends every letter through
 * `printLetter`, which stacks address, title, facts, items and text from top to bottom. No
 * extracted values travel along: `addDemoContent` writes the lines to a PDF and has the server's
 * reader read it, so what is printed is all there is to find.
 */
import { addDays, formatEur, formatIsoDate } from '@vandrel/shared'
import type { PrintedLine } from './writePdf'

export interface DemoPaper {
  fileName: string
  /** Days before today on which it came in. */
  daysAgo: number
  /**
   * Must equal a project name in `addDemoContent` letter for letter; a name not found there leaves
   * the paper without a case.
   */
  project?: string
  tags?: string[]
  /**
   * The finished layout of one page, with a position for each line.
   */
  lines: PrintedLine[]
}

interface Letter {
  from: string
  address: string
  title: string
  /**
   * Labels come without a colon, which `printLetter` adds. Values are printed as they stand, so
   * dates and amounts must be formatted beforehand.
   */
  facts: [label: string, value: string][]
  /**
   * Net amounts in euros as plain numbers. Tax and total are worked out from them, so they are not
   * given here.
   */
  items?: [what: string, net: number][]
  /**
   * Each entry becomes one printed line and is not wrapped, so a long sentence has to be split by
   * hand.
   */
  text?: string[]
}

const FIRM_ADDRESS = ['Tischlerei Kessler', 'Gerbergasse 7', '74348 Lauffen am Neckar']

/** Papers as they lie on the desk of a workshop; their dates move along with today. */
export function demoPapers(today: string): DemoPaper[] {
  // Counts from today, not from the paper's arrival. The electricity bill has `daysAgo` 30 and
  // `day(-32)`, so it is dated two days before it came in; a positive number lies ahead.
  const day = (days: number) => formatIsoDate(addDays(today, days))
  // `rest` is spread last, so a key given there would also replace `lines` or `daysAgo`.
  const paper = (
    fileName: string,
    daysAgo: number,
    letter: Letter,
    rest: Partial<DemoPaper> = {},
  ): DemoPaper => ({
    fileName,
    daysAgo,
    lines: printLetter(letter),
    ...rest,
  })
  // Listed from oldest to newest, and `addDemoContent` takes them in in this order. When changing
  // an offset, keep it in step with the others of its paper: the reminder is already overdue at
  // `day(-1)`, while the newest bill still has its discount at `day(9)` and its due date at
  // `day(29)`.
  return [
    paper(
      'Stadtwerke Strom.pdf',
      30,
      {
        from: 'Stadtwerke Nord GmbH',
        address: 'Am Kraftwerk 1 · 74072 Heilbronn',
        title: 'Rechnung Strom',
        facts: [
          ['Rechnungsnummer', 'ST-88120'],
          ['Rechnungsdatum', day(-32)],
          ['Zahlbar bis', day(-18)],
        ],
        items: [['Strom Werkstatt, 1.180 kWh', 372.4]],
      },
      { tags: ['bezahlt'] },
    ),
    paper('Wartungsvertrag Absauganlage.pdf', 24, {
      from: 'Lufttechnik Haller GmbH',
      address: 'Industriestraße 22 · 74321 Bietigheim',
      title: 'Vertrag über die Wartung der Absauganlage',
      facts: [
        ['Art', 'Wartungsvertrag'],
        ['Beginn', day(-330)],
        ['Laufzeit bis', day(125)],
        ['Kündigungsfrist', '3 Monate zum Laufzeitende'],
        ['Kündigen bis', day(34)],
      ],
      text: ['Der Vertrag verlängert sich um ein Jahr, wenn er nicht rechtzeitig gekündigt wird.'],
    }),
    paper(
      'Lackwerk 77120.pdf',
      17,
      {
        from: 'Lackwerk Süd GmbH',
        address: 'Farbenweg 8 · 70327 Stuttgart',
        title: 'Rechnung',
        facts: [
          ['Rechnungsnummer', '77120'],
          ['Rechnungsdatum', day(-19)],
          ['Fällig am', day(3)],
        ],
        items: [
          ['Hartwachsöl matt, 2 Gebinde 2,5 l', 149],
          ['Treppenlack seidenmatt, 5 l', 96.8],
        ],
      },
      { project: 'Treppe Familie Aydin' },
    ),
    paper(
      'Angebot Küche Hofer.pdf',
      12,
      {
        from: 'Beschlagzentrum Vogt GmbH',
        address: 'Messingstraße 3 · 71638 Ludwigsburg',
        title: 'Angebot',
        facts: [
          ['Angebotsnummer', '4410'],
          ['Angebotsdatum', day(-13)],
          ['Gültig bis', day(9)],
        ],
        items: [
          ['Schubkastenauszüge, 14 Paar', 689.45],
          ['Topfscharniere mit Dämpfung, 32 Stück', 118.4],
        ],
      },
      { project: 'Küche Hofer' },
    ),
    paper('Gewerbesteuerbescheid.pdf', 8, {
      from: 'Finanzamt Heilbronn',
      address: 'Moltkestraße 91 · 74076 Heilbronn',
      title: 'Bescheid über die Festsetzung der Vorauszahlungen',
      facts: [
        ['Betreff', 'Vorauszahlungen zur Gewerbesteuer'],
        ['Datum', day(-10)],
        ['Steuernummer', '65/000/00000'],
        ['Nachzahlung', formatEur(840)],
        ['Zahlen bis', day(18)],
        ['Einspruch bis', day(24)],
      ],
      text: ['Rechtsbehelfsbelehrung: Gegen diesen Bescheid ist der Einspruch gegeben.'],
    }),
    paper('Sägen-Lang Mahnung.pdf', 4, {
      from: 'Sägen-Lang e. K.',
      address: 'Schleifergasse 5 · 74613 Öhringen',
      title: 'Mahnung',
      facts: [
        ['Bezug Rechnung', '2093'],
        ['Mahnstufe', '1'],
        ['Offener Betrag', formatEur(257.89)],
        ['Mahngebühr', formatEur(5)],
        ['Zahlen bis', day(-1)],
      ],
      text: ['Sicher ist Ihnen unsere Rechnung nur entgangen. Bitte überweisen Sie den offenen Betrag.'],
    }),
    paper(
      'Lieferschein 40871.pdf',
      2,
      {
        from: 'Brandner Holzhandel GmbH',
        address: 'Sägewerkstraße 14 · 74072 Heilbronn',
        title: 'Lieferschein',
        facts: [
          ['Lieferschein-Nr.', '40871'],
          ['Lieferdatum', day(-2)],
          ['Bestellnummer', '20 418'],
        ],
        text: [
          '6 Stk Eiche Massivholzplatte 27 mm',
          '4 Stk Multiplex Birke 18 mm',
          'Ware erhalten: J. Brand',
        ],
      },
      { project: 'Küche Hofer' },
    ),
    paper(
      'Brandner 2026-1187.pdf',
      0,
      {
        from: 'Brandner Holzhandel GmbH',
        address: 'Sägewerkstraße 14 · 74072 Heilbronn',
        title: 'Rechnung',
        facts: [
          ['Rechnungsnummer', '2026-1187'],
          ['Rechnungsdatum', day(-1)],
          ['Fällig am', day(29)],
        ],
        items: [
          ['Eiche Massivholzplatte 27 mm, 6 Stück', 710.4],
          ['Multiplex Birke 18 mm, 4 Stück', 387.2],
          ['Kantenumleimer Eiche 24 mm, 3 Rollen', 65.7],
          ['Anlieferung Werkstatt', 194],
        ],
        text: [`Bei Zahlung mit 2 % Skonto bis ${day(9)}.`, 'USt-IdNr. DE000000000'],
      },
      { project: 'Küche Hofer' },
    ),
    paper('Brief Nachbar.pdf', 0, {
      from: 'Hausverwaltung Gerbergasse',
      address: 'Gerbergasse 9 · 74348 Lauffen am Neckar',
      title: 'Anlieferungen vor 7 Uhr',
      facts: [],
      text: [
        'Sehr geehrte Frau Kessler,',
        'einige Bewohner bitten darum, dass der Lastwagen morgens erst ab 7 Uhr entladen wird.',
        'Mit freundlichen Grüßen',
      ],
    }),
  ]
}

/**
 * Head and title have fixed places; everything below follows a running height. Nothing here starts
 * a new page, so facts, items and text together must fit on one.
 */
function printLetter({ from, address, title, facts, items = [], text = [] }: Letter): PrintedLine[] {
  const lines: PrintedLine[] = [
    { text: from, x: 56, y: 70, size: 16, bold: true },
    { text: address, x: 56, y: 86, size: 8 },
    ...FIRM_ADDRESS.map((line, at) => ({ text: line, x: 56, y: 140 + at * 14 })),
    { text: title, x: 56, y: 230, size: 15, bold: true },
  ]
  // Shared with `print`, which moves it on. With three facts and one item, the facts stand at 260,
  // 277 and 294, the item at 323, the sums from 348 to 382 and the text from 413.
  let y = 260
  const print = (label: string, value = '', bold = false) => {
    lines.push({ text: label, x: 56, y, bold })
    // An empty value adds no second mark, so free text can go through the same function; the
    // height moves on either way.
    if (value) lines.push({ text: value, x: 400, y, bold })
    y += 17
  }
  for (const [label, value] of facts) print(`${label}:`, value)
  // Letters without items, such as the reminder and the tax notice, get no sums and have to state
  // their amounts as facts.
  if (items.length > 0) {
    // Stays unrounded, and formatting comes last. For the electricity bill 372.40 net gives 70.756
    // tax and 443.156 in total, printed as 70,76 and 443,16.
    const net = items.reduce((sum, [, amount]) => sum + amount, 0)
    y += 12
    for (const [what, amount] of items) print(what, formatEur(amount))
    y += 8
    print('Summe netto', formatEur(net))
    print('Umsatzsteuer 19 %', formatEur(net * 0.19))
    print('Rechnungsbetrag', formatEur(net * 1.19), true)
  }
  y += 14
  for (const line of text) print(line)
  return lines
}
