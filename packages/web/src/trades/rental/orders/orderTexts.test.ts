/*
 * Checks the one-line summary of a craftsman's order, built from a bare order plus the details
 * that each case adds.
 */
import type { CraftsmanOrder } from '@vandrel/shared/wire/rental'
import { expect, it } from 'vitest'
import { orderText } from './orderTexts'

const order: CraftsmanOrder = {
  ...{ id: '1', nummer: 'HA-2026-0001', objekt: 'Ahornweg 2', einheit: null, handwerker: 'Weiß' },
  ...{ beschreibung: '', status: 'beauftragt', createdAt: '2026-03-12T10:00:00Z', dokumente: [] },
  ...{ schaetzung: null, rechnungSumme: null, abweichung: null },
}

// An invoice above the estimate gets a plus, one below it a minus, and a difference of 0 isn't
// mentioned.
it.each<[string, Partial<CraftsmanOrder>]>([
  ['Ahornweg 2 · seit 12.03.2026', {}],
  ['Ahornweg 2, EG · seit 12.03.2026 · Schätzung 250,00 €', { einheit: 'EG', schaetzung: 250 }],
  [
    'Ahornweg 2 · seit 12.03.2026 · Rechnung 300,00 € (+50,00 € zur Schätzung)',
    { rechnungSumme: 300, abweichung: 50 },
  ],
  [
    'Ahornweg 2 · seit 12.03.2026 · Rechnung 200,00 € (-50,00 € zur Schätzung)',
    { rechnungSumme: 200, abweichung: -50 },
  ],
  ['Ahornweg 2 · seit 12.03.2026 · Rechnung 250,00 €', { rechnungSumme: 250, abweichung: 0 }],
])('tells "%s"', (text, details) => {
  // Amounts are formatted with a non-breaking space before the euro sign, which is replaced so
  // that the expected texts can be typed normally.
  expect(orderText({ ...order, ...details }).replaceAll('\u00a0', ' ')).toBe(text)
})
