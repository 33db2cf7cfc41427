/**
 * Describes a firm's master data; all but `name` and `smallBusiness` can be null or absent, so
 * check before use.
 */
export interface CompanyRecord {
  name: string
  street: string | null
  zip: string | null
  city: string | null
  phone: string | null
  managingDirector: string | null
  vatId: string | null
  taxNumber: string | null
  iban: string | null
  state: string | null
  stateName?: string
  smallBusiness: boolean
  states?: { code: string; name: string }[]
}
