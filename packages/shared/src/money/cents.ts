/** Money is summed in whole cents, where nothing gets lost; half a cent is rounded up. */
export function toCents(euros: number): number {
  return Math.round(euros * 100)
}

export function toEuros(cents: number): number {
  return cents / 100 + 0 // + 0 turns a negative zero into zero
}

/** So many percent of an amount, in whole cents. */
export function percentOfCents(cents: number, percent: number): number {
  return Math.round((cents * percent) / 100)
}
