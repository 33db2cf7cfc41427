/** Money is summed in whole cents, where nothing gets lost; half a cent is rounded up. */
export function toCents(euros: number): number {
  return Math.round(euros * 100)
}

export function toEuros(cents: number): number {
  return cents / 100 + 0 // + 0 turns a negative zero into zero
}

/** So many percent of an amount, in whole cents. */
export function percentOfCents(cents: number, percent: number): number {
  return timesInCents(percent, cents / 10_000)
}

const QUANTITY_DECIMALS = 6
const PRICE_DECIMALS = 4
const UNITS_PER_CENT = 10n ** BigInt(QUANTITY_DECIMALS + PRICE_DECIMALS - 2)
/** From here on, `toFixed` writes exponents. */
const BEYOND_MONEY = 1e21

const withoutPoint = (value: number, decimals: number) => BigInt(value.toFixed(decimals).replace('.', ''))

/**
 * A quantity times a price, in whole cents. It is reckoned in whole numbers, as on paper: as binary fractions,
 * 0.29 × 7.50 lies below the half cent that it has. Quantities count with six decimals, prices with four.
 */
export function timesInCents(quantity: number, price: number): number {
  if (Math.max(Math.abs(quantity), Math.abs(price)) >= BEYOND_MONEY) return Math.round(quantity * price * 100)
  const product = withoutPoint(quantity, QUANTITY_DECIMALS) * withoutPoint(price, PRICE_DECIMALS)
  const cents = product + UNITS_PER_CENT / 2n
  const isBelowZero = cents < 0n && cents % UNITS_PER_CENT !== 0n // where a division would round up
  return Number(cents / UNITS_PER_CENT - (isBelowZero ? 1n : 0n))
}
