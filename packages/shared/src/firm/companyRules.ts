import type { CompanyRecord } from '../wire/company'
import type { UserRole } from '../wire/session'
import { compactIban, formatIban, isValidIban } from './bankAccount'
import { federalStates, type FederalState } from './federalStates'
import { compactVatId, isValidVatId } from './vatId'

/** In the order in which they are checked and sent. */
export const COMPANY_TEXT_FIELDS = [
  'street',
  'zip',
  'city',
  'phone',
  'managingDirector',
  'vatId',
  'taxNumber',
  'iban',
] as const

export type CompanyTextField = (typeof COMPANY_TEXT_FIELDS)[number]

/** What the settings page edits: texts as typed, empty where nothing is set. */
export interface CompanyForm extends Record<CompanyTextField, string> {
  /** A state's code, or empty. */
  state: string
  smallBusiness: boolean
}

export type CompanyErrors = Partial<Record<CompanyTextField | 'state', string>>

export const COMPANY_FIELD_MAX: Readonly<Record<CompanyTextField, number>> = {
  street: 120,
  zip: 10,
  city: 80,
  phone: 40,
  managingDirector: 120,
  vatId: 20,
  taxNumber: 30,
  iban: 40,
}

export const COMPANY_MESSAGES = {
  zip: 'Die Postleitzahl hat fünf Ziffern, z. B. 50667.',
  vatId: 'Diese USt-IdNr. ist nicht gültig, z. B. DE123456788.',
  iban: 'Diese IBAN ist nicht gültig. Bitte prüfe die Eingabe.',
  taxNumber: 'Die Steuernummer sieht nicht richtig aus, z. B. 21/815/08150.',
  phone: 'Bitte nur Ziffern, Leerzeichen und + ( ) / - eingeben.',
  state: 'Bitte wähle ein Bundesland aus der Liste.',
} as const

export const canEditCompany = (role: UserRole | null | undefined) => role === 'owner' || role === 'admin'

const countDigits = (text: string) => text.replace(/\D/g, '').length

export function isValidTaxNumber(text: string): boolean {
  const digits = countDigits(text)
  return /^[\d\s/]+$/.test(text) && digits >= 10 && digits <= 13
}

export const isValidPhone = (text: string) => /^\+?[\d\s()/-]+$/.test(text.trim()) && countDigits(text) >= 5

const FORMATS: [keyof typeof COMPANY_MESSAGES & CompanyTextField, (text: string) => boolean][] = [
  ['zip', (text) => /^\d{5}$/.test(text)],
  ['vatId', isValidVatId],
  ['iban', isValidIban],
  ['taxNumber', isValidTaxNumber],
  ['phone', isValidPhone],
]

/** A message for each field that can't be saved. Every field may stay empty. */
export function validateCompany(
  form: CompanyForm,
  states: readonly FederalState[] = federalStates,
): CompanyErrors {
  const errors: CompanyErrors = {}
  for (const field of COMPANY_TEXT_FIELDS) {
    const max = COMPANY_FIELD_MAX[field]
    if ((normalizeCompanyField(field, form[field])?.length ?? 0) > max) {
      errors[field] = `Höchstens ${max} Zeichen.`
    }
  }
  for (const [field, isValid] of FORMATS) {
    const text = normalizeCompanyField(field, form[field])
    if (text && !errors[field] && !isValid(text)) errors[field] = COMPANY_MESSAGES[field]
  }
  if (form.state && !states.some(({ code }) => code === form.state)) errors.state = COMPANY_MESSAGES.state
  return errors
}

/** A field as it is kept; null when it is empty. What is pasted from contacts has marks around it that nobody sees. */
export function normalizeCompanyField(field: CompanyTextField, text: string): string | null {
  const trimmed = text.replace(/\p{Cf}/gu, '').trim()
  if (field === 'iban') return compactIban(trimmed) || null
  return (field === 'vatId' ? compactVatId(trimmed) : trimmed) || null
}

export function companyToForm(record: CompanyRecord): CompanyForm {
  const texts = COMPANY_TEXT_FIELDS.map((field) => [field, record[field] ?? ''])
  return {
    ...(Object.fromEntries(texts) as Record<CompanyTextField, string>),
    state: record.state ?? '',
    smallBusiness: record.smallBusiness === true,
  }
}

/** What the form changes of the record; an account number typed with other blanks is no change. */
export function companyPatch(record: CompanyRecord, form: CompanyForm): Partial<CompanyRecord> {
  const patch: Partial<CompanyRecord> = {}
  for (const field of COMPANY_TEXT_FIELDS) {
    const value = normalizeCompanyField(field, form[field])
    if (value !== normalizeCompanyField(field, record[field] ?? '')) patch[field] = value
  }
  const state = form.state || null
  if (state !== (record.state ?? null)) patch.state = state
  if (form.smallBusiness !== undefined && form.smallBusiness !== (record.smallBusiness === true)) {
    patch.smallBusiness = form.smallBusiness
  }
  return patch
}

/** The field that a refusal of the server is about. */
export function companyErrorField(message: string): 'vatId' | 'iban' | null {
  if (/ust|umsatzsteuer/i.test(message)) return 'vatId'
  return /iban/i.test(message) ? 'iban' : null
}

/** The columns of the letterhead: address, contact, bank and tax. They follow the typing, valid or not. */
export function letterheadLines(name: string, form: CompanyForm): [string[], string[], string[]] {
  const { street, zip, city, phone, managingDirector, taxNumber, vatId, iban } = form
  const labelled = (label: string, text: string) => text && `${label} ${text}`
  const place = [zip.trim(), city.trim()].filter(Boolean).join(' ')
  const address = [name, street.trim(), place, labelled('Geschäftsführer:', managingDirector.trim())]
  const tax = labelled('USt-IdNr.', compactVatId(vatId)) || labelled('Steuer-Nr.', taxNumber.trim())
  return [
    address.filter(Boolean),
    [labelled('Tel.', phone.trim())].filter(Boolean),
    [labelled('IBAN', formatIban(iban)), tax].filter(Boolean),
  ]
}
