/*
 * Builds the demo papers of an office that do not come from a purchase: contracts, tax notices,
 * letters, bank statements, payslips and measurements. A small builder for each kind words the
 * letter and hands it to `paper`, which adds the recipient. Values wrapped in `fact` can be
 * located on the page once the letter is printed. Ages are counted in days before today and a
 * negative age lies ahead, so deadlines move along with the calendar. `officePapers` calls the
 * builders with fixed figures and returns the list.
 */
import { formatEur } from '@vandrel/shared'
import { CUSTOMERS, FIRMS } from './letterheads'
import { dayAgo, monthAgo, paper, yearAgo, type DemoPaper, type Fate } from './paperKinds'
import { fact, type Letterhead } from './printLetter'

const { kessler, haller, versicherung, verwaltung, autohaus, finanzamt, innung, bank, ott } = FIRMS

/**
 * Closing clauses shared by the contracts. `contract` writes § 1 and § 2 itself and spreads these
 * after them, so the numbering has to go on from 3. A leading # makes `printLetter` set the entry
 * as a subheading, without the sign.
 */
const GENERAL_TERMS = [
  '#§ 3 Zahlung',
  'Rechnungen sind binnen 14 Tagen ohne Abzug zu zahlen. Alle Beträge verstehen sich einschließlich der gesetzlichen Steuern. Eine Änderung der Preise wird mindestens drei Monate vorher schriftlich angekündigt; in diesem Fall kann der Vertrag zum Tag der Änderung gekündigt werden.',
  '#§ 4 Pflichten des Kunden',
  'Der Kunde meldet Schäden und Störungen ohne Verzug und ermöglicht nach Absprache den Zutritt zu seinen Räumen. Er teilt mit, wenn sich Anschrift, Rechtsform oder die Art seines Betriebs ändern.',
  '#§ 5 Haftung',
  'Die Parteien haften einander für Vorsatz und grobe Fahrlässigkeit. Bei leichter Fahrlässigkeit haften sie nur, wenn eine wesentliche Pflicht verletzt wurde, und nur für den Schaden, der bei Abschluss des Vertrags vorhersehbar war.',
  '#§ 6 Datenschutz',
  'Personenbezogene Daten werden nur verarbeitet, soweit es für diesen Vertrag nötig ist, und nach Ablauf der gesetzlichen Fristen gelöscht.',
  '#§ 7 Kündigung aus wichtigem Grund',
  'Das Recht, aus wichtigem Grund ohne Frist zu kündigen, bleibt unberührt. Ein solcher Grund liegt vor allem vor, wenn eine Partei ihre Pflichten trotz Mahnung wiederholt verletzt.',
  '#§ 8 Schlussbestimmungen',
  'Änderungen bedürfen der Textform. Ist eine Bestimmung unwirksam, bleiben die übrigen gültig. Gerichtsstand ist Heilbronn.',
  'Lauffen am Neckar, gezeichnet: Miriam Kessler',
]

/**
 * `daysAgo` is the age of the contract and `noticeInDays` the time left for giving notice. The end
 * lies 91 days after that deadline, in keeping with the three months named in the text. With 612
 * and 34 the contract began 605 days ago, can be cancelled for another 34 days and ends in 125.
 */
function contract(
  from: Letterhead,
  kind: string,
  about: string,
  daysAgo: number,
  amount: number,
  noticeInDays: number,
) {
  // The title is plain text, as marks are taken out only when the letter itself is printed.
  return paper(
    'vertrag',
    { title: `${kind} ${about}`, daysAgo },
    {
      from,
      details: [
        ['Datum', fact('document_date', dayAgo(daysAgo))],
        ['Beginn', fact('start_date', dayAgo(daysAgo - 7))],
      ],
      heading: `${fact('contract_type', kind)} ${about}`,
      intro: `Zwischen ${fact('counterparty', from.name)} und der Tischlerei Kessler wird vereinbart:`,
      text: [
        '#§ 1 Gegenstand und Preis',
        `Dieser Vertrag gilt für: ${about}. Der Preis beträgt ${fact('amount', formatEur(amount))} und ist ${fact('payment_interval', 'monatlich')} im Voraus zu zahlen.`,
        '#§ 2 Laufzeit',
        `Der Vertrag läuft bis ${fact('end_date', dayAgo(-noticeInDays - 91))} und verlängert sich um ein Jahr, wenn er nicht mit einer Kündigungsfrist von ${fact('notice_period', '3 Monaten')} beendet wird, also bis zum ${fact('cancellation_deadline', dayAgo(-noticeInDays))}.`,
        ...GENERAL_TERMS,
      ],
    },
  )
}

/**
 * Payment falls due 33 days after the notice and the objection period ends one day later, so a
 * notice 10 days old is due in 23 days and open to objection for 24. One that is 150 days old was
 * due 117 days ago. The amount still owed is derived: 31240 assessed less 30400 prepaid leaves
 * 840.
 */
function taxNotice(subject: string, daysAgo: number, assessed: number, prepaid: number, fate: Fate = {}) {
  const due = fact('payment_due', dayAgo(daysAgo - 33))
  return paper(
    'bescheid',
    { ...fate, title: `Bescheid ${subject}`, daysAgo },
    {
      from: finanzamt,
      details: [
        ['Steuernummer', fact('file_number', '65/000/00000')],
        ['Datum', fact('notice_date', dayAgo(daysAgo))],
      ],
      heading: `Bescheid über ${fact('subject', subject)}`,
      table: {
        head: ['Zeile', 'Festsetzung', 'Betrag'],
        rows: [
          { cells: ['1', 'Festgesetzt werden', formatEur(assessed)] },
          { cells: ['2', 'Bereits gezahlt', formatEur(prepaid)] },
        ],
      },
      sums: [['Noch zu zahlen', fact('amount_due', formatEur(assessed - prepaid))]],
      text: [
        `Bitte zahlen Sie bis zum ${due} und geben Sie dabei die Steuernummer an.`,
        '#Rechtsbehelfsbelehrung',
        `Gegen diesen Bescheid können Sie bis zum ${fact('objection_deadline', dayAgo(daysAgo - 34))} Einspruch einlegen. Der Einspruch ist schriftlich oder elektronisch beim Finanzamt einzureichen. Er schiebt die Zahlung nicht auf.`,
      ],
    },
  )
}

/**
 * Keys listed in `fate.unsure` must be spelled like the key given to `fact` inside `text`, as with
 * `reply_by` further down. The sender's name closes the letter as a paragraph of its own, so
 * `text` should not bring a signature.
 */
function letter(from: Letterhead, subject: string, daysAgo: number, text: string[], fate: Fate = {}) {
  return paper(
    'brief',
    { ...fate, title: subject, daysAgo },
    {
      from,
      details: [['Datum', fact('letter_date', dayAgo(daysAgo))]],
      heading: fact('subject', subject),
      intro: 'Sehr geehrte Frau Kessler,',
      text: [...text, 'Mit freundlichen Grüßen', from.name],
    },
  )
}

function bankStatement(daysAgo: number, balance: number) {
  // These bookings are the same in each statement and add up to -201.15. That is exactly the step
  // between the two balances passed in below, from 24519.92 to 24318.77, so a changed amount here
  // calls for a changed balance there. Rent and leasing repeat the monthly prices of their
  // contracts, 1650 and 389.
  const bookings: [string, number][] = [
    ['Löhne', -11840.2],
    ['Miete Werkstatt', -1650],
    ['Zahlung eines Kunden', 6664],
    ['Brandner Holzhandel', -1870.35],
    ['Stadtwerke Nord', -397.6],
    ['Leasing Transporter', -389],
    ['Zahlung eines Kunden', 9282],
  ]
  // The statement number is the date without its day, with the remaining dot turned into a slash:
  // month/year. Bookings start 26 days before the statement and follow four days apart, so the
  // seventh lies 2 days before it; an eighth would be dated after it.
  return paper(
    'kontoauszug',
    { title: `Kontoauszug ${monthAgo(daysAgo)}`, daysAgo },
    {
      from: bank,
      details: [
        ['Auszug', fact('statement_number', dayAgo(daysAgo).slice(3).replace('.', '/'))],
        ['Datum', fact('statement_date', dayAgo(daysAgo))],
      ],
      heading: 'Kontoauszug Geschäftskonto',
      intro: `IBAN ${fact('iban', 'DE00 0000 0000 0000 4711 00')}`,
      table: {
        head: ['Tag', 'Vorgang', 'Betrag'],
        rows: bookings.map(([what, amount], at) => ({
          cells: [dayAgo(daysAgo + 26 - at * 4).slice(0, 6), what, formatEur(amount)],
        })),
      },
      sums: [['Neuer Kontostand', fact('balance', formatEur(balance))]],
    },
  )
}

function payslip(name: string, daysAgo: number, gross: number) {
  const month = `${monthAgo(daysAgo)} ${yearAgo(daysAgo)}`
  // Shares of the gross pay, not percentages: 0.118 takes 11.8 %.
  const shares: [string, number][] = [
    ['Lohnsteuer', 0.118],
    ['Krankenversicherung', 0.085],
    ['Rentenversicherung', 0.093],
    ['Pflege- und Arbeitslosenversicherung', 0.037],
  ]
  // Each deduction is rounded to the cent before it is subtracted, so the printed rows add up to
  // the printed net pay. For 3280 they are 387.04, 278.80, 305.04 and 121.36, which leaves
  // 2187.76.
  const deductions = shares.map(([what, share]) => ({ what, amount: Math.round(gross * share * 100) / 100 }))
  const net = deductions.reduce((rest, { amount }) => rest - amount, gross)
  // Deductions are kept as positive amounts and negated just for the table. Their numbering starts
  // at 2 because the gross pay is row 1.
  return paper(
    'lohnabrechnung',
    { title: `Lohn ${name}, ${monthAgo(daysAgo)}`, daysAgo },
    {
      from: ott,
      details: [
        ['Mitarbeiter/in', fact('employee', name)],
        ['Datum', fact('document_date', dayAgo(daysAgo))],
      ],
      heading: `Lohnabrechnung ${fact('period', month)}`,
      table: {
        head: ['Pos.', 'Bezüge und Abzüge', 'Betrag'],
        rows: [
          { cells: ['1', 'Bruttolohn', fact('gross_pay', formatEur(gross))] },
          ...deductions.map(({ what, amount }, at) => ({
            cells: [String(at + 2), what, formatEur(-amount)],
          })),
        ],
      },
      sums: [['Auszahlung', fact('net_pay', formatEur(net))]],
    },
  )
}

/**
 * Sizes are ready text in German notation, so 3.840 means 3840 mm. Together with the row number
 * each triple fills the four columns of the head. The workshop is the sender here, so `to` has to
 * name the customer; without it `paper` would address the workshop itself.
 */
function measurement(
  project: string,
  to: string[],
  daysAgo: number,
  sizes: [what: string, width: string, height: string][],
) {
  // `project` is given twice on purpose of use: as a field of the paper and as a marked value in
  // the heading.
  return paper(
    'aufmass',
    { title: `Aufmaß ${project}`, daysAgo, project },
    {
      from: kessler,
      to,
      details: [
        ['Datum', fact('measure_date', dayAgo(daysAgo))],
        ['Gemessen von', 'Henrik Vogel'],
      ],
      heading: `Aufmaß ${fact('project', project)}`,
      table: {
        head: ['Pos.', 'Bauteil', 'Breite mm', 'Höhe mm'],
        rows: sizes.map((cells, at) => ({ cells: [String(at + 1), ...cells] })),
      },
      text: ['Alle Maße sind Fertigmaße. Der Boden fällt zur Außenwand um 6 mm ab.'],
    },
  )
}

/** Contracts, notices, letters, statements and what else an office keeps. */
export function officePapers(): DemoPaper[] {
  // The numbers of a contract are its age, its monthly price and the days left for notice. The
  // year in a tax subject is taken 365 days before the notice, as in 375 for a notice of 10 days,
  // so both numbers must move together. Repeated statements and payslips lie 31 days apart, which
  // no single month can hold, so their titles name different months.
  return [
    contract(haller, 'Wartungsvertrag', 'Absauganlage', 612, 79, 34),
    contract(verwaltung, 'Mietvertrag', 'Werkstatt', 722, 1650, 281),
    contract(versicherung, 'Versicherung', 'Betriebshaftpflicht', 488, 112.4, 158),
    contract(autohaus, 'Leasingvertrag', 'Transporter', 201, 389, 803),
    taxNotice(`Umsatzsteuer ${yearAgo(375)}`, 10, 31240, 30400),
    taxNotice(`Einkommensteuer ${yearAgo(515)}`, 150, 18912, 17600, { tags: ['bezahlt'] }),
    taxNotice(`Umsatzsteuer ${yearAgo(745)}`, 380, 28105, 27480, { tags: ['bezahlt'] }),
    letter(
      verwaltung,
      'Anlieferungen vor 7 Uhr',
      1,
      [
        'einige Bewohner bitten darum, dass der Lastwagen morgens erst ab 7 Uhr entladen wird. Wir wären Ihnen dankbar, wenn Sie das mit Ihren Lieferanten besprechen könnten.',
        `Bitte geben Sie uns bis zum ${fact('reply_by', dayAgo(-12))} kurz Bescheid.`,
      ],
      { folder: 'Eingang', unsure: ['reply_by'] },
    ),
    letter(innung, 'Einladung zur Gesellenprüfung', 57, [
      'die Gesellenstücke dieses Jahrgangs werden im Haus des Handwerks ausgestellt. Wir laden Sie und Ihre Auszubildenden herzlich dazu ein.',
    ]),
    letter(versicherung, 'Wasserschaden im Holzlager', 318, [
      'wir haben den Schaden geprüft und übernehmen die Kosten für die durchnässten Platten. Den Betrag von 1.240,00 € überweisen wir in diesen Tagen.',
    ]),
    bankStatement(26, 24318.77),
    bankStatement(57, 24519.92),
    payslip('Jonas Brand', 27, 3280),
    payslip('Henrik Vogel', 27, 4150),
    payslip('Jonas Brand', 58, 3280),
    measurement('Küche Hofer', CUSTOMERS.hofer, 46, [
      ['Wand mit Fenster', '3.840', '2.510'],
      ['Wand zum Flur', '2.965', '2.505'],
      ['Fensterbrüstung', '1.260', '925'],
      ['Nische Kühlschrank', '640', '2.100'],
    ]),
    measurement('Praxis Lindner', CUSTOMERS.lindner, 127, [
      ['Empfang', '3.620', '2.740'],
      ['Behandlungsraum 1', '2.410', '2.740'],
      ['Behandlungsraum 2', '2.395', '2.735'],
    ]),
  ]
}
