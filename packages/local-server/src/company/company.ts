/*
 * Keeps one record of details per firm and completes it for reading. `changeCompany` stores only
 * what was entered, and `companyOf` fills the gaps from `UNKNOWN` and adds the names it derives.
 */
import { federalStateName, type CompanyTextField } from '@vandrel/shared'
import type { CompanyRecord } from '@vandrel/shared/wire/company'
import { everybody, firmTable, type Firm } from '../core/session'
import { senderName } from '../core/tenants'

type Details = Pick<CompanyRecord, CompanyTextField | 'state' | 'smallBusiness'>

/** One record per firm, under the firm's id. */
const companies = firmTable<Partial<Details> & { id: string }>('company', { visibleTo: everybody })

const UNKNOWN: Details = {
  street: null,
  zip: null,
  city: null,
  phone: null,
  managingDirector: null,
  vatId: null,
  taxNumber: null,
  iban: null,
  state: null,
  smallBusiness: false,
}

/** What stands in the firm's letterhead and decides its holidays and taxes. */
export function companyOf(firm: Firm): CompanyRecord {
  // The record's `id` is split off so that it doesn't end up in the answer.
  const { id: _id, ...details } = companies(firm).get(firm.tenant.id) ?? { id: '' }
  const stateName = federalStateName(details.state)
  return { name: senderName(firm), ...UNKNOWN, ...details, ...(stateName && { stateName }) }
}

export function changeCompany(firm: Firm, changes: Partial<Details>) {
  const { id } = firm.tenant
  // `id` comes last so that nothing in the changes can move the record to another key.
  companies(firm).put({ ...companies(firm).get(id), ...changes, id })
}
