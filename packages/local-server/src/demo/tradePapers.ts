/*
 * Makes up the demo papers of a joinery, from offers and orders to delivery notes, invoices,
 * receipts, a reminder and a credit note. tradePapers strings together the lists of five builders:
 * three for customer projects, one for recurring costs and one for the rest. A builder keeps what
 * a set of papers shares in one object, spreads it into the calls to paperKinds, and overrides
 * single keys after the spread, so the order of keys matters. Ages are given as days back rather
 * than as dates. The item lists up here are shared between papers of the same deal, which is why
 * their lines agree.
 */
import { addressOf, CUSTOMERS, FIRMS } from './letterheads'
import {
  creditNote,
  deliveryNote,
  invoice,
  monthAgo,
  offer,
  order,
  receipt,
  reminder,
  type DemoPaper,
  type Position,
} from './paperKinds'

/**
 * kessler is the firm whose papers these are: it is the sender of whatever goes to CUSTOMERS and
 * of the orders, while the others send what comes in.
 */
const {
  kessler,
  brandner,
  vogt,
  lackwerk,
  lang,
  stadtwerke,
  autohaus,
  glas,
  funk,
  huber,
  entsorgung,
  haller,
  tankhof,
} = FIRMS

/**
 * Spread into a paper, this sets its tags as a whole. Tag lists don't merge: of two spreads that
 * both hold tags, only the later one counts.
 */
const PAID = { tags: ['bezahlt'] }
/**
 * Names bezahlt again because spreading PAID beside it would leave just one of the two lists.
 */
const GUARANTEED = { tags: ['bezahlt', 'Garantie'] }
/** Paid, and what it was for: the projects add up their costs by it. */
const paidFor = (kind: string) => ({ tags: ['bezahlt', kind] })

/**
 * An entry gives name, quantity, unit, price per unit and, where there is one, a note. Here they
 * come to 710.40 + 387.20 + 65.70 + 149.00 + 45.00 = 1,357.30. The carriage has to stay last, as
 * the delivery note takes just the first four entries.
 */
const KITCHEN_WOOD: Position[] = [
  ['Eiche Massivholzplatte 27 mm', 6, 'Stk', 118.4, '2.000 × 600 mm, durchgehende Lamelle'],
  ['Multiplex Birke 18 mm', 4, 'Stk', 96.8, '2.500 × 1.250 mm, BB/BB'],
  ['Kantenumleimer Eiche 24 mm', 3, 'Rl', 21.9, 'Rolle 50 m'],
  ['Hartwachsöl matt', 2, 'Geb', 74.5, 'Gebinde 2,5 l'],
  ['Anlieferung Werkstatt', 1, '', 45],
]
/**
 * 14 × 49.25 + 32 × 3.70 + 12 × 24.10 = 1,097.10, the same on the offer, the delivery note and the
 * invoice.
 */
const FITTINGS: Position[] = [
  ['Schubkastenauszug 500 mm', 14, 'Paar', 49.25, 'Vollauszug mit Dämpfung, 40 kg'],
  ['Topfscharnier 110°', 32, 'Stk', 3.7, 'mit Dämpfung und Montageplatte'],
  ['Griffleiste Edelstahl', 12, 'Stk', 24.1, 'gebürstet, 600 mm'],
]
/**
 * 1,855.00 + 489.60 + 67.20 = 2,411.80. Delivery note and invoice both list it in full.
 */
const COUNTER_WOOD: Position[] = [
  ['Ahorn furnierte Tischlerplatte 19 mm', 14, 'Stk', 132.5, '2.800 × 2.070 mm'],
  ['Schichtstoff weiß matt', 8, 'Stk', 61.2, 'desinfektionsmittelbeständig'],
  ['Leimholz Ahorn 40 mm', 1, 'Stk', 67.2],
]
/**
 * Quantities may be fractions: 0.9 m³ at 1,480 is 1,332.00, and the handrail adds 198.80.
 */
const STAIR_WOOD: Position[] = [
  ['Esche Blockware 52 mm', 0.9, 'm³', 1480, 'kammergetrocknet, Güte A'],
  ['Handlauf Esche rund 42 mm', 7, 'm', 28.4],
]
/**
 * 87.00 + 38.00 = 125.00, carried unchanged from the offer through to the reminder.
 */
const SHARPENING: Position[] = [
  ['Kreissägeblatt schärfen', 6, 'Stk', 14.5, 'HM, 300 mm, 72 Zähne'],
  ['Hobelmesser schärfen', 4, 'Stk', 9.5, '510 mm'],
]
/**
 * Cabinet prices grow with the width: a base cabinet of 60 cm costs 290 + 60 × 4 = 530, a wall
 * cabinet of 60 cm 190 + 60 × 3 = 370. The return type on the arrow functions keeps each entry a
 * Position; without it TypeScript would widen the entries to arrays of strings and numbers. All 15
 * entries come to 13,127.00.
 */
const KITCHEN: Position[] = [
  ...[40, 60, 80, 90].map((width): Position => [
    `Unterschrank ${width} cm`,
    1,
    'Stk',
    290 + width * 4,
    'Korpus Multiplex Birke, Front Eiche geölt',
  ]),
  ...[40, 60, 90].map((width): Position => [
    `Hängeschrank ${width} cm`,
    1,
    'Stk',
    190 + width * 3,
    'zwei Einlegeböden, Licht im Unterboden',
  ]),
  ['Spülenschrank mit Abfallauszug', 1, 'Stk', 780, 'Boden wasserfest beschichtet'],
  ['Hochschrank für Backofen', 1, 'Stk', 1140, 'mit zwei Auszügen'],
  ['Vorratsschrank', 1, 'Stk', 1320, 'fünf Innenauszüge'],
  ['Kochinsel 180 × 95 cm', 1, 'Stk', 2860, 'Rückseite als offenes Regal'],
  ['Arbeitsplatte Buche 40 mm', 5.4, 'm', 215, 'Ausschnitte für Spüle und Kochfeld'],
  ['Sockelblende und Passleisten', 1, '', 310, 'vor Ort angepasst'],
  ['Abbau der alten Küche', 6, 'Std', 64, 'mit Entsorgung'],
  ['Lieferung und Montage', 28, 'Std', 64, 'zwei Tischler, zwei Tage'],
]
/**
 * 6,400 + 3 × 1,850 + 32 × 64 = 13,998, so the deposit of 5,600 billed on this offer is about 40
 * per cent.
 */
const RECEPTION: Position[] = [
  ['Empfangstresen Ahorn', 1, 'Stk', 6400, '3,60 m, mit abgesenktem Teil für Rollstühle'],
  ['Einbauschrank Behandlungsraum', 3, 'Stk', 1850, 'Schichtstoff weiß, abschließbar'],
  ['Montage', 32, 'Std', 64],
]
/**
 * 7,900 + 7 × 185 + 18 × 62 = 10,311, both offered and billed in the end, as this job has no
 * deposit.
 */
const STAIRS: Position[] = [
  ['Wangentreppe Esche, viertelgewendelt', 1, 'Stk', 7900, '14 Steigungen, seidenmatt lackiert'],
  ['Geländer mit Handlauf', 7, 'm', 185],
  ['Montage', 18, 'Std', 62],
]

/** What the firm offered, ordered, received, was billed and billed itself. */
export function tradePapers(): DemoPaper[] {
  // The papers come grouped by builder, not sorted by age.
  return [...kitchenJob(), ...surgeryJob(), ...stairsJob(), ...runningCosts(), ...purchases()]
}

function kitchenJob() {
  const project = 'Küche Hofer'
  // Base of the supplier's papers. They share a chain name, which differs from that of the
  // customer's papers though the project is the same.
  const wood = { project, from: brandner, positions: KITCHEN_WOOD, chain: 'kitchen wood' }
  const fittings = { project, from: vogt, positions: FITTINGS, chain: 'kitchen fittings' }
  // Holds no positions, as the offer lists the whole kitchen and the deposit invoice a single
  // line.
  const job = { project, from: kessler, to: CUSTOMERS.hofer, chain: 'kitchen' }
  // Kept once because the invoice needs it both in its title and as its number.
  const number = '40-1187'
  // The wood runs from the offer 24 days back through the order (12) and the delivery (4) to
  // today's invoice. The order spreads the wood first and then turns the direction round: from
  // becomes the firm itself and to the supplier's address. With the spread last, the supplier
  // would be ordering from itself. The delivery note leaves out the carriage, which isn't goods,
  // while the invoice charges it. Its order number 20418 has to match the order's own.
  return [
    offer({ ...job, title: 'Angebot Küche Hofer', number: 'A-214', daysAgo: 41, positions: KITCHEN }),
    invoice({
      ...job,
      title: 'Hofer, Abschlag Küche',
      number: 'R-331',
      daysAgo: 9,
      termDays: 14,
      folder: 'Ausgangsrechnungen',
      positions: [['Abschlag auf Angebot A-214', 1, '', 4200, 'Material und Fertigung der Korpusse']],
    }),
    offer({ ...wood, title: 'Brandner, Angebot 8841', number: '8841', daysAgo: 24 }),
    order({
      ...wood,
      title: 'Bestellung 20418 bei Brandner',
      from: kessler,
      to: addressOf(brandner),
      number: '20418',
      daysAgo: 12,
    }),
    deliveryNote({
      ...wood,
      title: 'Brandner 40871',
      number: '40871',
      orderNumber: '20418',
      daysAgo: 4,
      zone: 'Wareneingang',
      positions: KITCHEN_WOOD.slice(0, 4),
    }),
    invoice({
      ...wood,
      tags: ['Holz'],
      title: `Brandner ${number}`,
      number,
      orderNumber: '20418',
      daysAgo: 0,
      skonto: true,
      folder: 'Rechnungen',
      unsure: ['skonto_date', 'skonto_percent'],
    }),
    offer({ ...fittings, title: 'Vogt, Angebot Beschläge', number: '3972', daysAgo: 30, folder: 'Angebote' }),
    deliveryNote({
      ...fittings,
      title: 'Vogt 61204',
      number: '61204',
      orderNumber: '20411',
      daysAgo: 6,
      zone: 'Wareneingang',
    }),
    invoice({
      ...fittings,
      tags: ['Beschläge'],
      title: 'Beschlagzentrum Vogt 4410',
      number: '4410',
      orderNumber: '20411',
      daysAgo: 2,
      skonto: true,
      folder: 'Rechnungen',
    }),
  ]
}

function surgeryJob() {
  const project = 'Praxis Lindner'
  // The order number sits in the base here, since delivery note and invoice both refer to it and
  // no offer or order shares the object.
  const wood = {
    project,
    from: brandner,
    positions: COUNTER_WOOD,
    chain: 'surgery wood',
    orderNumber: '20377',
  }
  const job = { project, from: kessler, to: CUSTOMERS.lindner, chain: 'surgery' }
  const number = '40-0964'
  // The glass invoice comes to 4 × 80.67 + 16 × 2.90 = 369.08. The credit note, 29 days younger,
  // takes back one pane with a negative price and a positive quantity, which leaves 288.41. Both
  // carry the chain name glass and the same tags, so the costs of the project can be set against
  // each other.
  return [
    offer({ ...job, title: 'Angebot Praxis Lindner', number: 'A-198', daysAgo: 122, positions: RECEPTION }),
    invoice({
      ...job,
      ...PAID,
      title: 'Lindner, Abschlag Tresen',
      number: 'R-318',
      daysAgo: 64,
      folder: 'Ausgangsrechnungen',
      positions: [['Abschlag auf Angebot A-198', 1, '', 5600]],
    }),
    deliveryNote({ ...wood, title: 'Brandner 40412', number: '40412', daysAgo: 19, zone: 'Wareneingang' }),
    invoice({
      ...wood,
      ...paidFor('Holz'),
      title: `Brandner ${number}`,
      number,
      daysAgo: 14,
      skonto: true,
      folder: 'Rechnungen',
    }),
    invoice({
      ...paidFor('Glas'),
      project,
      chain: 'glass',
      title: 'Glas Mayr 2291',
      from: glas,
      number: '2291',
      daysAgo: 47,
      positions: [
        ['Sicherheitsglas 8 mm für Vitrine', 4, 'Stk', 80.67, 'Kanten poliert'],
        ['Glasbodenträger', 16, 'Stk', 2.9],
      ],
    }),
    creditNote({
      ...paidFor('Glas'),
      project,
      chain: 'glass',
      title: 'Glas Mayr, Gutschrift Vitrine',
      from: glas,
      number: 'G-118',
      daysAgo: 18,
      folder: 'Rechnungen',
      positions: [['Scheibe mit Kratzer, zurückgenommen', 1, 'Stk', -80.67]],
    }),
  ]
}

function stairsJob() {
  const project = 'Treppe Aydin'
  // Positions belong to the base, because offer and final invoice list the same work.
  const job = { project, from: kessler, to: CUSTOMERS.aydin, positions: STAIRS, chain: 'stairs' }
  const wood = { project, from: brandner, positions: STAIR_WOOD, chain: 'stairs wood', orderNumber: '20102' }
  const number = '40-0412'
  // A finished job, so both invoices are paid. From the offer 410 days back to the final invoice
  // 296 days back, the wood arrives (358) and is billed (352) in between.
  return [
    offer({ ...job, title: 'Angebot Treppe Aydin', number: 'A-151', daysAgo: 410 }),
    invoice({
      ...job,
      ...PAID,
      title: 'Aydin, Schlussrechnung Treppe',
      number: 'R-262',
      daysAgo: 296,
      folder: 'Ausgangsrechnungen',
    }),
    deliveryNote({
      ...wood,
      title: 'Brandner 37755',
      number: '37755',
      daysAgo: 358,
      folder: 'Lieferscheine',
    }),
    invoice({
      ...wood,
      ...PAID,
      title: `Brandner ${number}`,
      number,
      daysAgo: 352,
      skonto: true,
      folder: 'Rechnungen',
    }),
  ]
}

function runningCosts() {
  // The newest bill, at index 0, is the open one: spreading false adds no keys, so it gets no
  // tags. The title names the month 28 days before the bill, as power is billed afterwards. Number
  // and consumption fall with age: index 2 gives ST-85246 and 1,180 - 90 = 1,090 kWh.
  const power = [1, 92, 275, 457, 640].map((daysAgo, at) =>
    invoice({
      ...(at > 0 && PAID),
      title: `Stadtwerke Nord, Strom ${monthAgo(daysAgo + 28)}`,
      from: stadtwerke,
      number: `ST-${88120 - at * 1437}`,
      daysAgo,
      termDays: 14,
      positions: [
        ['Strom Werkstatt', 1180 - at * 45, 'kWh', 0.28, 'Zähler 4471 0092'],
        ['Grundpreis', 1, 'Monat', 16.32],
      ],
    }),
  )
  // Bills of the same 54.58 with differing numbers: NF-550931, NF-542721 and NF-534511. Their
  // title names the month of the bill itself, without the shift that the power bills have.
  const phone = [21, 52, 386].map((daysAgo, at) =>
    invoice({
      ...PAID,
      title: `Telefon und Internet ${monthAgo(daysAgo)}`,
      from: funk,
      number: `NF-${550931 - at * 8210}`,
      daysAgo,
      positions: [
        ['Glasfaser Geschäft 300', 1, 'Monat', 42],
        ['Mobilfunk Werkstatt', 1, 'Monat', 12.58],
      ],
    }),
  )
  // Older receipts have lower numbers and fewer litres: 61.4, 58.4 and 55.4. The number is turned
  // into a string, as the other papers give theirs.
  const fuel = [3, 38, 171].map((daysAgo, at) =>
    receipt({
      title: `Tankbeleg ${monthAgo(daysAgo)}`,
      from: tankhof,
      number: String(70412 - at * 913),
      daysAgo,
      zone: 'Tankbelege',
      positions: [['Diesel', 61.4 - at * 3, 'l', 1.42, 'Säule 3, Transporter']],
    }),
  )
  return [...power, ...phone, ...fuel]
}

function purchases() {
  // 2093 is the invoice's number, and the reminder keeps it to name the bill it asks for. Offer,
  // order and delivery note override it with their own.
  const sharpening = { from: lang, number: '2093', positions: SHARPENING, chain: 'sharpening' }
  // The annotation is needed, as a bare literal would be widened and no longer fit Position. The
  // order of entries matters too: the older invoices cut their lines from it by slice.
  const varnish: Position[] = [
    ['Treppenlack seidenmatt', 3, 'Geb', 96.8, 'Gebinde 5 l'],
    ['Hartwachsöl matt', 3, 'Geb', 74.5],
    ['Schleifvlies fein', 25, 'Stk', 2.62],
  ]
  // 189.00 + 1.58 × 50 = 268.00.
  const container: Position[] = [
    ['Container 7 m³ Altholz', 1, 'Stk', 189, 'Stellen und Abholen'],
    ['Verwertung', 1.58, 't', 50],
  ]
  // The reminder follows its invoice by 40 days. Of the two old varnish invoices, 71399 is voided
  // and lists the last two entries (289.00), while 71408, three days younger, replaces it with the
  // first two (513.90). Purchases with a guarantee are old on purpose of their notes: 36 months
  // are about 1,095 days, so tools bought 540 days back are still covered for some 555.
  return [
    offer({ ...sharpening, title: 'Sägen-Lang, Angebot Schärfdienst', number: '702', daysAgo: 61 }),
    order({
      ...sharpening,
      title: 'Bestellung 20340 bei Sägen-Lang',
      from: kessler,
      to: addressOf(lang),
      number: '20340',
      daysAgo: 54,
    }),
    deliveryNote({ ...sharpening, title: 'Sägen-Lang 1188', number: '1188', daysAgo: 46 }),
    invoice({ ...sharpening, title: 'Sägen-Lang 2093', daysAgo: 44 }),
    reminder({ ...sharpening, title: 'Sägen-Lang, 1. Mahnung', daysAgo: 4 }),
    invoice({
      title: 'Lackwerk Süd 77120',
      from: lackwerk,
      number: '77120',
      daysAgo: 6,
      termDays: 9,
      positions: varnish,
    }),
    invoice({
      ...PAID,
      title: 'Lackwerk Süd 71408',
      from: lackwerk,
      number: '71408',
      daysAgo: 233,
      positions: varnish.slice(0, 2),
    }),
    invoice({
      title: 'Lackwerk Süd 71399',
      from: lackwerk,
      number: '71399',
      daysAgo: 236,
      positions: varnish.slice(1),
      voided: 'Falsche Menge, durch 71408 ersetzt',
    }),
    invoice({
      ...PAID,
      title: 'Autohaus Remstal, Inspektion',
      from: autohaus,
      number: 'W-30871',
      daysAgo: 8,
      positions: [
        ['Inspektion Transporter 90.000 km', 2.5, 'Std', 112],
        ['Motoröl und Filter', 1, '', 118.2],
        ['Wischerblätter', 1, 'Satz', 42.4],
      ],
    }),
    invoice({
      ...GUARANTEED,
      title: 'Werkzeug Huber 5512',
      from: huber,
      number: '5512',
      daysAgo: 29,
      positions: [
        ['Tauchsäge 1.200 W mit Führungsschiene', 1, 'Stk', 689, '36 Monate Garantie'],
        ['Absaugmobil Klasse M', 1, 'Stk', 361, '36 Monate Garantie'],
      ],
    }),
    invoice({
      ...GUARANTEED,
      title: 'Werkzeug Huber 3907',
      from: huber,
      number: '3907',
      daysAgo: 540,
      positions: [
        ['Akkuschrauber 18 V', 2, 'Stk', 249, '36 Monate Garantie'],
        ['Korpuszwinge 1.000 mm', 8, 'Stk', 46.5],
      ],
    }),
    invoice({
      ...GUARANTEED,
      title: 'Haller, Absauganlage',
      from: haller,
      number: 'LH-1044',
      daysAgo: 705,
      positions: [
        ['Absauganlage 4 kW mit Brikettpresse', 1, 'Stk', 11800, '60 Monate Garantie'],
        ['Rohrleitung und Montage', 1, '', 2340],
      ],
    }),
    invoice({
      ...PAID,
      title: 'Entsorgung Neckartal, Container',
      from: entsorgung,
      number: 'E-20931',
      daysAgo: 33,
      positions: container,
    }),
    invoice({
      ...PAID,
      title: 'Krone, Tische für die Gaststube',
      from: kessler,
      to: CUSTOMERS.krone,
      number: 'R-204',
      daysAgo: 590,
      positions: [
        ['Wirtshaustisch Ahorn 160 × 80 cm', 8, 'Stk', 740],
        ['Eckbank', 6.2, 'm', 410],
      ],
    }),
    offer({
      title: 'Angebot Krone, Thekenumbau',
      from: kessler,
      to: CUSTOMERS.krone,
      number: 'A-219',
      daysAgo: 11,
      positions: [
        ['Thekenfront Eiche geräuchert', 4.2, 'm', 620],
        ['Gläserregal mit Licht', 1, 'Stk', 1480],
      ],
    }),
    invoice({
      title: 'Entsorgung Neckartal, Sägespäne',
      from: entsorgung,
      number: 'E-21377',
      daysAgo: 5,
      folder: 'Eingang',
      positions: [['Abholung Sägespäne', 4, 'm³', 22.5]],
    }),
    deliveryNote({
      title: 'Lackwerk Süd 90311',
      from: lackwerk,
      number: '90311',
      daysAgo: 7,
      folder: 'Eingang',
      positions: varnish,
      unsure: ['delivery_date'],
    }),
  ]
}
