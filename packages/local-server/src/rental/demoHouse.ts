/*
 * Builds a demo house with its flats, a case, two orders and the printed bills that belong to
 * them. The steps hang on each other: the bills name the case as their project, the repair bill
 * carries the number of a finished order, and the cost kinds can be set only once the papers
 * exist. All days are counted back from today, so the costs fall in the previous calendar year
 * whenever the demo is made.
 */
import { daysBetween, todayIso } from '@vandrel/shared'
import { addCase } from '../cases/newCase'
import type { OtherDemos } from '../core/subject'
import { addPapers } from '../demo/addDemoPapers'
import { FIRMS } from '../demo/letterheads'
import { invoice, type Position } from '../demo/paperKinds'
import type { Letterhead } from '../demo/printLetter'
import { documents } from '../documents/documents'
import { packsOf } from '../packs/projectFolders'
import { addOrder, orders } from './orders'
import { units } from './units'

const DAY_MS = 24 * 3_600_000
const HOUSE = 'Lindenhof 3'
const ADDRESS = ['Stiftung Lindenhof', HOUSE, '74348 Lauffen am Neckar']

/**
 * Flat, tenant, floor area, persons and share, in the order in which the loop below unpacks them.
 * The shares add up to 210 + 240 + 330 + 220 = 1000.
 */
const FLATS = [
  ['EG links', 'Sabine Kurz', 62.5, 2, 210],
  ['EG rechts', 'Mehmet Aksoy', 71, 3, 240],
  ['1. OG', 'Familie Hartung', 98.4, 4, 330],
  ['Dachgeschoss', null, 54, null, 220],
] as const

/** What the house cost last year: the day, the kind of cost, and the bill. */
const COSTS: [day: string, kind: string | null, from: Letterhead, position: Position][] = [
  [
    '03-14',
    '13 Sach- und Haftpflichtversicherung',
    FIRMS.versicherung,
    ['Gebäudeversicherung', 1, 'Jahr', 684],
  ],
  ['06-30', '8 Straßenreinigung und Müll', FIRMS.entsorgung, ['Restmüll und Papier', 4, 'Quartale', 93.5]],
  ['11-20', '2 Wasserversorgung', FIRMS.stadtwerke, ['Trinkwasser', 312, 'm³', 2.18]],
  ['12-02', '11 Beleuchtung (Allgemeinstrom)', FIRMS.stadtwerke, ['Strom Treppenhaus', 640, 'kWh', 0.31]],
  ['09-09', null, FIRMS.kessler, ['Haustür richten', 1, 'Stk', 148]],
]

/** A rented house with a vacant flat, the bills of its last year, and two orders to craftsmen. */
export async function addDemoHouse({ owner, member }: OtherDemos['foundation']) {
  for (const [einheit, mieter, flaeche, personen, mea] of FLATS) {
    // A vacant flat keeps null here, as && stops at the missing tenant. Otherwise the last word of
    // the name in small letters becomes the mailbox.
    const email = mieter && `${mieter.split(' ').at(-1)!.toLowerCase()}@post.example`
    const tenancy = { einzug: mieter ? '2022-04-01' : null, auszug: null }
    units(owner).add({ objekt: HOUSE, einheit, mieter, email, flaeche, personen, mea, ...tenancy })
  }
  addCase(owner, await packsOf(owner), { kind: 'object', name: HOUSE, number: null })

  const done = addOrder(member, {
    ...{ objekt: HOUSE, einheit: null, handwerker: FIRMS.haller.name, schaetzung: 400 },
    beschreibung: 'Der Lüfter im Treppenhaus brummt. Bitte prüfen und, wenn nötig, tauschen.',
  })
  const broken = addOrder(member, {
    ...{ objekt: HOUSE, einheit: 'EG links', handwerker: FIRMS.glas.name, schaetzung: null },
    beschreibung: 'Scheibe im Küchenfenster ist gesprungen.',
  })
  const daysAgo = (days: number) => new Date(Date.now() - days * DAY_MS).toISOString()
  // Backdated to 24 days ago, so that the order is older than its bill, which is dated 6 days ago.
  orders(member).patch(done.id, { status: 'erledigt', createdAt: daysAgo(24) })
  orders(member).patch(broken.id, { createdAt: daysAgo(2) })

  const lastYear = Number(todayIso().slice(0, 4)) - 1
  // The skipped second entry is the cost kind, which is set later. With 2025 as last year, '03-14'
  // gives the number 2025-0314 and as many days back as lead to 2025-03-14.
  const bills = COSTS.map(([day, , from, position]) => ({
    ...{ from, to: ADDRESS, project: HOUSE, tags: ['bezahlt'], positions: [position] },
    title: `${position[0]} ${lastYear}`,
    number: `${lastYear}-${day.replace('-', '')}`,
    daysAgo: daysBetween(`${lastYear}-${day}`, todayIso()),
  }))
  const repair = {
    ...{ title: 'Lüfter im Treppenhaus', from: FIRMS.haller, to: ADDRESS, number: '26-1187', daysAgo: 6 },
    ...{ orderNumber: done.nummer, project: HOUSE },
    positions: [['Rohrlüfter mit Einbau', 1, 'Stk', 372.5] satisfies Position],
  }
  addPapers([owner, member], [...bills, repair].map(invoice))
  // The title is the only link back to a paper, so it must be put together here just as it was for
  // the bills above.
  for (const [, betrkv, , [what]] of COSTS) {
    const [bill] = documents(owner).where('title', `${what} ${lastYear}`)
    // The values already on the paper are spread first and so survive the patch. The bill with a
    // null kind is skipped below and gets neither value.
    const fieldValues = { ...bill?.fieldValues, betrkv, anlage_v: 'Betriebskosten (umlagefähig)' }
    if (bill && betrkv) documents(owner).patch(bill.id, { fieldValues })
  }
}
