/** One measured figure. With a `limit`, the run prints beside it what we aim at. */
export interface Measurement {
  what: string
  value: number
  unit: string
  limit?: number
}

export const median = (values: readonly number[]) =>
  values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? NaN
