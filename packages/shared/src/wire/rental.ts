import type { CraftsmanOrderStatus } from '../property/craftsmanOrders'
import type { CostAllocationKey } from '../property/operatingCosts'

/** A rental unit. */
export interface HvUnit {
  id: string
  /** Name of the property. */
  objekt: string
  /** Name of the unit within its property. */
  einheit: string
  /** `null` while it is vacant. */
  mieter: string | null
  email: string | null
  /** Square metres. */
  flaeche: number | null
  personen: number | null
  /** Co-ownership share. */
  mea: number | null
  einzug: string | null
  auszug: string | null
}

export type HvUnitDetails = Omit<HvUnit, 'id'>

export interface AllocationRequest {
  objekt: string
  totalCents: number
  key: CostAllocationKey
  from: string
  to: string
  /** Metered consumption by unit id; only with the key `verbrauch`. */
  values?: Record<string, number>
}

/** A tenancy in the period, or the time in which a unit was vacant. */
export interface AllocationRow {
  id: string
  einheit: string
  mieter: string | null
  days: number
}

export interface Allocation {
  units: AllocationRow[]
  shares: { id: string; cents: number }[]
  totalCents: number
}

export type CraftsmanOrderRole = 'foto' | 'schaden' | 'rechnung'

export interface CraftsmanOrder {
  id: string
  /** Passed on to the craftsman, who writes it on the invoice. */
  nummer: string
  objekt: string
  einheit: string | null
  handwerker: string
  beschreibung: string
  status: CraftsmanOrderStatus
  createdAt: string
  /** Euros, as are the next two. */
  schaetzung: number | null
  rechnungSumme: number | null
  /** The invoice without the estimate. */
  abweichung: number | null
  dokumente: { documentId: string; rolle: CraftsmanOrderRole; title: string }[]
}

export type CraftsmanOrderDetails = Pick<
  CraftsmanOrder,
  'objekt' | 'einheit' | 'handwerker' | 'beschreibung' | 'schaetzung'
>

/** An invoice that may belong to an order. */
export interface InvoiceSuggestion {
  documentId: string
  title: string
  /** Euros. */
  amount: number | null
  /** Where the order's number was found. */
  by: 'bestellnummer' | 'text'
  quote: string
}
