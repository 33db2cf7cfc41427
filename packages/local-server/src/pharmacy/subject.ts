/*
 * Offers the temperature check and the recall search under /apotheke, and brings the demo data.
 * The pack check is registered before both routes, so a firm without the pack reaches neither. The
 * routes only validate the query; the results come from checkColdChain and findBatches.
 */
import { countCalendarDays } from '@vandrel/shared'
import { refuseGuests, type Subject } from '../core/subject'
import { Input } from '../http/input'
import { invalid } from '../http/refusal'
import { requirePack } from '../packs/packs'
import { checkColdChain } from './coldChain'
import { addDemoPharmacy } from './demoPharmacy'
import { findBatches } from './recall'

const SHORTEST_BATCH = 3
/**
 * Leaves room for a full leap year.
 */
const MOST_DAYS = 366

export default {
  routes(api) {
    api.use('/apotheke/*', requirePack('apotheke'))

    api.get('/apotheke/kuehlkette', refuseGuests('Temperaturprotokolle'), (c) => {
      const input = new Input(c.req.query())
      const [from, to] = [input.date('von'), input.date('bis')]
      // Also turns away a period that ends before it starts; a single day is fine.
      if (!from || !to || from > to) throw invalid('von', 'Wähl einen Zeitraum.')
      if (countCalendarDays(from, to) > MOST_DAYS) throw invalid('von', 'Wähl höchstens ein Jahr.')
      return c.json(checkColdChain(c.var.session, from, to))
    })

    api.get('/apotheke/rueckruf', (c) => {
      const input = new Input(c.req.query())
      const batches = input
        .text('charge', { label: 'Die Charge' })
        .split(',')
        .map((batch) => batch.trim())
        .filter(Boolean)
      // One batch that is too short refuses the whole search.
      if (batches.some((batch) => batch.length < SHORTEST_BATCH))
        throw invalid('charge', `Für jede Charge braucht es mindestens ${SHORTEST_BATCH} Zeichen.`)
      return c.json(findBatches(c.var.session, batches, input.optionalText('pzn', { max: 20 }) ?? ''))
    })
  },

  addDemoTo: { foundation: addDemoPharmacy },
  demoAfter: ['folders'],
} satisfies Subject
