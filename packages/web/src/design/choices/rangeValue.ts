/** The value in German figures, as fine as the step. */
export function rangeValueText(value: number, step: number, suffix = ''): string {
  const maximumFractionDigits = String(step).split('.')[1]?.length ?? 0
  return value.toLocaleString('de-DE', { maximumFractionDigits }) + suffix
}

/** Where the value lies on the scale, from 0 to 1. */
export function rangeShare(value: number, min: number, max: number): number {
  return max > min ? Math.min(1, Math.max(0, (value - min) / (max - min))) : 0
}
