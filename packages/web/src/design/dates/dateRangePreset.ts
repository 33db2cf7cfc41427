/**
 * Pairs a label with two ends, either of which may be null.
 */
export interface DateRangePreset {
  label: string
  from: string | null
  to: string | null
}
