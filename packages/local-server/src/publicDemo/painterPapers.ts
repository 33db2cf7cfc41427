/*
 * Writes the papers of a small painting firm, dated back from today, as a list that fill in
 * publicDemo.ts hands to addPapers. Most entries are rows of priced positions given to a helper
 * for their kind of paper. The contract and the tax notice say their dates and sums in sentences,
 * so two functions at the end put them together. Ages are counted in days, so a list built
 * tomorrow shows the same weeks one day later.
 */
import { formatEur } from '@vandrel/shared'
import { addressOf, CUSTOMERS, FIRMS } from '../demo/letterheads'
import {
  dayAgo,
  invoice,
  offer,
  paper,
  receipt,
  reminder,
  type DemoPaper,
  type Position,
} from '../demo/paperKinds'
import { fact } from '../demo/printLetter'

const { sommer, lackwerk, huber, geruest, stadtwerke, tankhof, funk, versicherung, finanzamt } = FIRMS

/**
 * The firm's own address, for papers that come in. Where sommer is the sender instead, the paper
 * goes out to a customer.
 */
const TO_US = addressOf(sommer)
/**
 * Spread into papers that are already settled. Nothing else in an entry says so: an old invoice
 * without this tag is simply an old invoice.
 */
const PAID = { tags: ['bezahlt'] }
/**
 * The same two names are written out again in publicDemo.ts, where fill creates the cases and
 * folders. Renaming a project here alone would leave its papers naming a case that isn't there.
 */
const [FACADE, SURGERY] = ['Fassade Aydin', 'Praxis Lindner']

/**
 * A position reads as text, quantity, unit, price per unit and an optional note. The first row
 * stands for 186 m² at 7.40, which is 1376.40; all four rows come to 5551.80.
 */
const FACADE_WORK: Position[] = [
  ['Fassade reinigen und grundieren', 186, 'm²', 7.4, 'Hochdruck, Tiefgrund'],
  ['Risse füllen und armieren', 24, 'm', 18.5],
  ['Anstrich Silikonharzfarbe', 186, 'm²', 16.9, 'zweifach, Farbton Sandstein'],
  ['Fensterfaschen absetzen', 14, 'Stk', 42, 'weiß, 12 cm'],
]
/**
 * Used by both the scaffolder's offer 553 and the invoice 1086, so what was billed matches what
 * was offered: 1659 and 336, together 1995. A change here alters both papers.
 */
const SCAFFOLD: Position[] = [
  ['Fassadengerüst stellen', 210, 'm²', 7.9, 'vier Wochen Standzeit'],
  ['Schutznetz', 210, 'm²', 1.6],
]
const PAINT: Position[] = [
  ['Silikonharzfarbe Sandstein', 9, 'Eimer', 94.5, '12,5 l'],
  ['Tiefgrund lösemittelfrei', 4, 'Kan', 38.9, '10 l'],
  ['Abdeckvlies', 3, 'Rl', 31.2, '50 m²'],
]

/** Some weeks of a painter's papers. Their folders follow from the firm's own rules. */
export function painterPapers(): DemoPaper[] {
  // Shared by the firm's own invoices, which give 14 days to pay. R-208 is 6 days old and has 8
  // days left, while R-201 is 31 days old, past its term by 17 days, and therefore carries PAID.
  const bill = { from: sommer, termDays: 14 }
  // An offer and the invoice that follows from it carry the same chain value: A-112 and R-208
  // share 'facade', 553 and 1086 share 'scaffold'. In both pairs the offer has the greater
  // daysAgo, so that it comes before its invoice.
  return [
    offer({
      from: sommer,
      to: CUSTOMERS.aydin,
      title: 'Angebot Fassade Aydin',
      number: 'A-112',
      daysAgo: 34,
      project: FACADE,
      chain: 'facade',
      positions: FACADE_WORK,
    }),
    invoice({
      ...bill,
      to: CUSTOMERS.aydin,
      title: 'Aydin, Abschlag Fassade',
      number: 'R-208',
      daysAgo: 6,
      project: FACADE,
      chain: 'facade',
      positions: [['Abschlag auf Angebot A-112', 1, '', 2400, 'Gerüst und Grundierung']],
    }),
    offer({
      from: geruest,
      to: TO_US,
      title: 'Gerüstbau Enz, Angebot 553',
      number: '553',
      daysAgo: 27,
      project: FACADE,
      chain: 'scaffold',
      positions: SCAFFOLD,
    }),
    invoice({
      from: geruest,
      to: TO_US,
      title: 'Gerüstbau Enz 1086',
      number: '1086',
      daysAgo: 9,
      termDays: 14,
      project: FACADE,
      chain: 'scaffold',
      positions: SCAFFOLD,
    }),
    invoice({
      from: lackwerk,
      to: TO_US,
      title: 'Lackwerk Süd 7731',
      number: '7731',
      daysAgo: 0,
      skonto: true,
      project: FACADE,
      unsure: ['skonto_date'],
      positions: PAINT,
    }),
    invoice({
      ...bill,
      ...PAID,
      to: CUSTOMERS.lindner,
      title: 'Lindner, Wartezimmer',
      number: 'R-201',
      daysAgo: 31,
      project: SURGERY,
      positions: [
        ['Wände spachteln und streichen', 96, 'm²', 14.8, 'Latexfarbe, abwaschbar'],
        ['Türzargen lackieren', 6, 'Stk', 68],
      ],
    }),
    invoice({
      ...PAID,
      from: lackwerk,
      to: TO_US,
      title: 'Lackwerk Süd 7604',
      number: '7604',
      daysAgo: 36,
      project: SURGERY,
      positions: [['Latexfarbe seidenmatt', 5, 'Eimer', 88.4, '12,5 l']],
    }),
    offer({
      from: sommer,
      to: CUSTOMERS.krone,
      title: 'Angebot Saal Gasthaus Krone',
      number: 'A-115',
      daysAgo: 12,
      positions: [
        ['Decke und Wände streichen', 240, 'm²', 11.2],
        ['Holzvertäfelung lasieren', 38, 'm²', 27.5],
      ],
    }),
    invoice({
      from: huber,
      to: TO_US,
      title: 'Werkzeug Huber 5620',
      number: '5620',
      daysAgo: 4,
      positions: [
        ['Langhalsschleifer', 1, 'Stk', 389, 'mit Absaugung'],
        ['Schleifscheiben P120', 2, 'Pkg', 24.9],
      ],
    }),
    invoice({
      ...PAID,
      from: stadtwerke,
      to: TO_US,
      title: 'Stadtwerke, Abschlag Lager',
      number: '88-2041',
      daysAgo: 20,
      positions: [['Strom und Wasser, Abschlag', 1, '', 142]],
    }),
    reminder({
      from: funk,
      to: TO_US,
      title: 'Neckarfunk, 1. Mahnung',
      number: '30177',
      daysAgo: 5,
      positions: [['Mobilfunk, vier Anschlüsse', 1, '', 74.6]],
    }),
    receipt({
      ...PAID,
      from: tankhof,
      to: TO_US,
      title: 'Tankhof, Diesel',
      number: '0417',
      daysAgo: 2,
      positions: [['Diesel', 48, 'l', 1.38]],
    }),
    liabilityInsurance(),
    taxPrepayment(),
  ]
}

/**
 * The values sit inside running sentences, each wrapped in fact with the key it is known by. A
 * negative number of days lies ahead: the contract ends in 109 days and can be cancelled for
 * another 18, which is 91 days before its end. The age of 300 days stands twice, for the paper and
 * for its printed date, and both have to change together.
 */
function liabilityInsurance() {
  return paper(
    'vertrag',
    { title: 'Betriebshaftpflicht', daysAgo: 300 },
    {
      from: versicherung,
      to: TO_US,
      details: [
        ['Datum', fact('document_date', dayAgo(300))],
        ['Beginn', fact('start_date', dayAgo(293))],
      ],
      heading: fact('contract_type', 'Betriebshaftpflicht'),
      intro: `Zwischen ${fact('counterparty', versicherung.name)} und dem Malerbetrieb Sommer wird vereinbart:`,
      text: [
        `Der Beitrag beträgt ${fact('amount', formatEur(86.4))} und ist ${fact('payment_interval', 'monatlich')} zu zahlen.`,
        `Der Vertrag läuft bis ${fact('end_date', dayAgo(-109))}. Er verlängert sich um ein Jahr, wenn er nicht bis zum ${fact('cancellation_deadline', dayAgo(-18))} gekündigt wird.`,
      ],
    },
  )
}

/**
 * Both deadlines are still ahead when the list is built: payment in 11 days and objection in 16,
 * which is 31 days after the notice's own date. As with the insurance, the age of 15 days is given
 * twice and has to agree.
 */
function taxPrepayment() {
  return paper(
    'bescheid',
    { title: 'Bescheid Gewerbesteuer', daysAgo: 15 },
    {
      from: finanzamt,
      to: TO_US,
      details: [['Datum', fact('notice_date', dayAgo(15))]],
      heading: `Bescheid über ${fact('subject', 'Gewerbesteuer')}`,
      sums: [['Noch zu zahlen', fact('amount_due', formatEur(612))]],
      text: [
        `Bitte zahlen Sie bis zum ${fact('payment_due', dayAgo(-11))}.`,
        `Gegen diesen Bescheid können Sie bis zum ${fact('objection_deadline', dayAgo(-16))} Einspruch einlegen.`,
      ],
    },
  )
}
