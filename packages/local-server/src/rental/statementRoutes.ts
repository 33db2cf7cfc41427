/*
 * Opens two routes for the landlord's cost statement: one gathers a year's costs of a house, the
 * other turns a period and a list of costs into drafts. Both check the input, leave the work to
 * other modules and send the result back as JSON. The drafts rest on the costs in the body, not on
 * what the first route found.
 */
import { isRecord } from '@vandrel/shared'
import type { OperatingCostBody } from '@vandrel/shared/wire/rental'
import type { Api } from '../core/subject'
import { Input, readInput } from '../http/input'
import { invalid } from '../http/refusal'
import { ALLOCATION_KEYS, readCents, readPeriod } from './allocationRoutes'
import { collectCosts } from './costPapers'
import { draftStatements } from './statements'

const HOUSE = { label: 'Das Haus', max: 200 }
const COSTS_MAX = 200

/** The yearly statement of operating costs, below the landlord's routes. */
export function statementRoutes(api: Api) {
  api.get('/vermieter/nebenkosten/kosten', (c) => {
    const input = new Input(c.req.query())
    const year = input.text('jahr', { label: 'Das Jahr' })
    // Takes 2000 to 2099; the year stays a string.
    if (!/^20\d\d$/.test(year)) throw invalid('jahr', 'Das Jahr ist ungültig.')
    return c.json(collectCosts(c.var.session, year, input.text('objekt', HOUSE)))
  })

  api.post('/vermieter/nebenkosten/entwurf', async (c) => {
    const input = await readInput(c)
    const objekt = input.text('objekt', HOUSE)
    return c.json(draftStatements(c.var.session, { objekt, ...readPeriod(input), kosten: readCosts(input) }))
  })
}

function readCosts({ values: { kosten } }: Input): OperatingCostBody['kosten'] {
  // A single entry that isn't a record refuses the whole list, as do an empty list and one of more
  // than 200 entries.
  if (!Array.isArray(kosten) || kosten.length === 0 || kosten.length > COSTS_MAX || !kosten.every(isRecord))
    throw invalid('kosten', 'Trag mindestens eine Kostenart mit Betrag ein.')
  // Each cost gets an Input of its own, so its fields go through the same readers as those of the
  // body.
  return kosten.map((cost) => {
    const input = new Input(cost)
    return {
      kostenart: input.text('kostenart', { label: 'Die Kostenart', max: 120 }),
      totalCents: readCents(input, 'totalCents'),
      key: input.oneOf('key', ALLOCATION_KEYS),
    }
  })
}
