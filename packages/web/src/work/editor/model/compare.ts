import { isRecord } from '@vandrel/shared'

/** A text to compare values by: the order of keys and empty values make no difference. */
export const canonicalJson = (value: unknown): string => JSON.stringify(canonical(value) ?? null)

function canonical(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(canonical)
  if (!isRecord(value)) return value
  const entries = Object.keys(value)
    .sort()
    .map((key) => [key, canonical(value[key])] as const)
  return Object.fromEntries(entries.filter(([, inner]) => !isEmpty(inner)))
}

const isEmpty = (value: unknown) =>
  value == null || (typeof value === 'object' && Object.keys(value).length === 0)

/** The indices of a longest common subsequence. Among equally long ones, that which skips entries of `a` first. */
export function lcsPairs(a: readonly string[], b: readonly string[]): [number, number][] {
  const width = b.length + 1
  const lengths = new Uint32Array((a.length + 1) * width)
  const longestFrom = (i: number, j: number) => lengths[i * width + j] ?? 0

  for (let i = a.length - 1; i >= 0; i--) {
    for (let j = b.length - 1; j >= 0; j--) {
      lengths[i * width + j] =
        a[i] === b[j] ? longestFrom(i + 1, j + 1) + 1 : Math.max(longestFrom(i + 1, j), longestFrom(i, j + 1))
    }
  }

  const pairs: [number, number][] = []
  for (let i = 0, j = 0; i < a.length && j < b.length;) {
    if (a[i] === b[j]) pairs.push([i++, j++])
    else if (longestFrom(i + 1, j) >= longestFrom(i, j + 1)) i++
    else j++
  }
  return pairs
}
