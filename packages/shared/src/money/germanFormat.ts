import { daysBetween } from '../calendar/dates'

const MISSING = '–'

const euros = new Intl.NumberFormat('de-DE', { style: 'currency', currency: 'EUR', signDisplay: 'negative' })
const unitPrices = new Intl.NumberFormat('de-DE', {
  style: 'currency',
  currency: 'EUR',
  maximumFractionDigits: 4,
  signDisplay: 'negative',
})
const numbers = new Intl.NumberFormat('de-DE', { maximumFractionDigits: 2, signDisplay: 'negative' })
const twoDecimals = new Intl.NumberFormat('de-DE', {
  minimumFractionDigits: 2,
  maximumFractionDigits: 2,
  signDisplay: 'negative',
})
const quantities = new Intl.NumberFormat('de-DE', { maximumFractionDigits: 6, signDisplay: 'negative' })

/** "1.234,50 €"; a dash when there is no amount. */
export function formatEur(amount: number | null | undefined): string {
  return isMissing(amount) ? MISSING : euros.format(amount)
}

/** "0,014 €": a price keeps what it has below a cent, or the reader could not get the total beside it. */
export const formatUnitPrice = (price: number) => unitPrices.format(price)

/** "1.234,50": an amount without its currency, as it stands in a field. */
export const formatTwoDecimals = (amount: number) => twoDecimals.format(amount)

/** "1.000 €", but "99,50 €". */
export const formatAmountShort = (amount: number) =>
  Number.isInteger(amount) ? `${formatNumber(amount)} €` : formatEur(amount)

const CURRENCY_CODE = /^[A-Z]{3}$/
const currencyFormats = new Map<string, Intl.NumberFormat>()

/** "1.234,50 USD"; euros without a currency, and an empty text without an amount. */
export function formatAmount(amount: number | null | undefined, currency?: string | null): string {
  if (isMissing(amount)) return ''
  const code = currency?.toUpperCase() || 'EUR'
  if (code === 'EUR') return formatEur(amount)
  if (!CURRENCY_CODE.test(code)) return `${formatTwoDecimals(amount)} ${currency}`
  const format =
    currencyFormats.get(code) ??
    new Intl.NumberFormat('de-DE', { style: 'currency', currency: code, currencyDisplay: 'code' })
  currencyFormats.set(code, format)
  return format.format(amount)
}

/** "1.234,5"; a dash when there is no number. */
export function formatNumber(value: number | null | undefined): string {
  return isMissing(value) ? MISSING : numbers.format(value)
}

/** With all its decimals: on an invoice, 0,125 t at 800 € must be seen to make 100 €. */
export function formatQuantity(value: number): string {
  return quantities.format(value)
}

/** "05.03.2026" for a text that begins with an ISO date; any other text stays as it is. */
export function formatIsoDate(text: string | null | undefined): string {
  if (!text) return MISSING
  const [, year, month, day] = /^(\d{4})-(\d{2})-(\d{2})/.exec(text) ?? []
  return year ? `${day}.${month}.${year}` : text
}

/** "05.03.", but "05.03.2029" where the next 5 March would be taken for it. */
export const formatComingDay = (day: string, today: string) =>
  formatIsoDate(day).slice(0, daysBetween(today, day) < 365 ? 6 : undefined)

function isMissing(value: number | null | undefined): value is null | undefined {
  return value == null || Number.isNaN(value)
}
