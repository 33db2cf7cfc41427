import type { CompanyRecord } from '@vandrel/shared/wire/company'
import { firmTable, type Firm } from '../core/session'

export const COMPANY_TEXTS = [
  'street',
  'zip',
  'city',
  'phone',
  'managingDirector',
  'vatId',
  'taxNumber',
  'iban',
  'state',
] as const

type Details = Pick<CompanyRecord, (typeof COMPANY_TEXTS)[number] | 'smallBusiness'>

/** One record per firm, under the firm's id. */
const companies = firmTable<Partial<Details> & { id: string }>('company')

const UNKNOWN = {
  ...Object.fromEntries(COMPANY_TEXTS.map((key) => [key, null])),
  smallBusiness: false,
} as Details

/** What stands in the firm's letterhead and decides its holidays and taxes. */
export function companyOf(firm: Firm): CompanyRecord {
  const { id: _id, ...details } = companies(firm).get(firm.tenant.id) ?? { id: '' }
  return { name: firm.tenant.name, ...UNKNOWN, ...details }
}

export function changeCompany(firm: Firm, changes: Partial<Details>) {
  const { id } = firm.tenant
  companies(firm).put({ ...companies(firm).get(id), ...changes, id })
}
