/*
 * Serves the measuring of a project: one route shows the progress against an order, the other
 * makes a progress or final invoice from what was measured. Both leave the arithmetic to the
 * measurement module; billing checks the order, turns measured quantities into invoice positions
 * and passes them on.
 */
import { totalToStore } from '@vandrel/shared'
import { billMeasured } from '../billing/followUps'
import { cases } from '../cases/cases'
import type { Api } from '../core/subject'
import { caseIdOf, editorDocs } from '../editor/editorDocs'
import { readInput } from '../http/input'
import { invalid, notFound } from '../http/refusal'
import { measure, ordersOf, progressOf, withLumpSums } from './measurement'

export function measurementRoutes(api: Api) {
  api.get('/bau/projects/:id/aufmass', (c) => {
    const { id } = cases(c.var.session).require(c.req.param('id'))
    return c.json(progressOf(c.var.session, id, c.req.query('offerId')))
  })

  api.post('/bau/billing/:id/from-aufmass', async (c) => {
    const { session } = c.var
    const type = (await readInput(c)).oneOf('type', ['abschlagsrechnung', 'schlussrechnung'])
    const order = editorDocs(session).require(c.req.param('id'))
    // The order must still be among the project's priced, uncancelled orders, not just exist.
    if (!ordersOf(session, caseIdOf(session, order) ?? '').includes(order))
      throw notFound('Dieses Angebot gibt es im Projekt nicht mehr.')

    const { measured, percent } = measure(session, order)
    // The rate is looked up in the order by description, the first match winning. Without one the
    // field is left out.
    const ownRateOf = (description: string) =>
      order.meta.positions?.find((position) => position.description === description)?.vatRate
    // Only the final invoice adds lump sums and discounts that nobody measures.
    const billed = type === 'schlussrechnung' ? withLumpSums(measured) : measured
    const positions = billed
      .filter((entry) => entry.measured !== 0)
      .map(({ position: { description, unit, unitPrice }, measured: quantity }) => {
        const vatRate = ownRateOf(description)
        const total = totalToStore({ quantity, unitPrice })
        return {
          description,
          quantity,
          unit,
          unitPrice,
          ...(total !== undefined && { total }),
          ...(vatRate !== undefined && { vatRate }),
        }
      })
    // Tests what was measured, not what would be billed; otherwise a lump sum alone would make a
    // final invoice.
    if (measured.every((entry) => entry.measured === 0))
      throw invalid('type', 'Es ist noch nichts aufgemessen, was sich abrechnen lässt.')
    const { id } = billMeasured(session, order, type, positions)
    return c.json({ doc: { id }, progress: { percent } }, 201)
  })
}
