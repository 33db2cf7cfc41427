/*
 * Fills the demo pharmacy with fridge and sales room temperatures for the open days among the last
 * 34, plus one delivery note. The readings give the cold chain check something to report, and the
 * batch numbers on the note give the recall search something to find.
 */
import { addDays, todayIso } from '@vandrel/shared'
import type { OtherDemos } from '../core/subject'
import { addPapers } from '../demo/addDemoPapers'
import { FIRMS } from '../demo/letterheads'
import { deliveryNote } from '../demo/paperKinds'
import { openDays } from './coldChain'
import { readings } from './logs'

const ADDRESS = ['Stiftung Lindenhof, Apotheke', 'Lindenhof 1', '74348 Lauffen am Neckar']

/** A month of temperatures with one warm afternoon and a forgotten day, and a delivery whose batches are named. */
export function addDemoPharmacy({ owner, member }: OtherDemos['foundation']) {
  const today = todayIso()
  const days = openDays(owner, addDays(today, -34), addDays(today, -1))
  for (const [at, date] of days.entries()) {
    // Counted from the end, so the warm day stays recent whenever the demo is set up.
    const isWarm = at === days.length - 4
    const fridge = { tMin: 3.4 + (at % 3) / 5, tMax: isWarm ? 9.5 : 5.2 + (at % 4) / 5 }
    const entry = { date, marked: isWarm, handled: false, documentId: null }
    // Only the fridge reading is left out; the other area still has one that day.
    if (at !== days.length - 7) readings(owner).add({ ...entry, ...fridge, area: 'Arzneimittelkühlschrank' })
    readings(owner).add({ ...entry, marked: false, tMin: 19.5, tMax: 22 + (at % 3) / 2, area: 'Offizin' })
  }
  addPapers(
    [owner, member],
    [
      deliveryNote({
        title: 'Pharmahandel Neckar 55871',
        from: FIRMS.pharma,
        to: ADDRESS,
        number: '55871',
        daysAgo: 12,
        positions: [
          ['Ibuprofen 400 mg, 50 Tabletten', 40, 'Pck', 3.2, 'PZN 02013219 · Charge X7K22A'],
          ['Insulin glargin, 5 Fertigpens', 12, 'Pck', 61.4, 'Kühlware 2–8 °C · Charge GL4471'],
        ],
      }),
    ],
  )
}
