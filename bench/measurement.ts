/** One measured figure. With a `limit`, the run prints beside it what we aim at. */
export interface Measurement {
  what: string
  value: number
  unit: string
  limit?: number
}
