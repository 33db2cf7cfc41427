export type FieldMap = Readonly<Record<string, unknown>>

export interface FieldConflict {
  key: string
  mine: unknown
  theirs: unknown
}

export interface FieldMerge {
  merged: Record<string, unknown>
  /** Fields that both sides changed differently; `merged` holds mine. */
  conflicts: FieldConflict[]
  /** Fields whose value came from theirs. */
  tookTheirs: string[]
}

/** Joins two versions of the same fields that were both changed since `base`. */
export function mergeFields(base: FieldMap, mine: FieldMap, theirs: FieldMap): FieldMerge {
  const merged: [string, unknown][] = []
  const conflicts: FieldConflict[] = []
  const tookTheirs: string[] = []

  for (const key of new Set([base, mine, theirs].flatMap(Object.keys))) {
    const [before, own, other] = [base, mine, theirs].map((fields) => ownValue(fields, key))
    const theyChanged = !isSame(other, before) && !isSame(other, own)
    const takesTheirs = theyChanged && isSame(own, before)

    if (takesTheirs) tookTheirs.push(key)
    else if (theyChanged) conflicts.push({ key, mine: own, theirs: other })

    const value = takesTheirs ? other : own
    if (value !== undefined) merged.push([key, value])
  }
  return { merged: Object.fromEntries(merged), conflicts, tookTheirs }
}

function ownValue(fields: FieldMap, key: string): unknown {
  return Object.hasOwn(fields, key) ? fields[key] : undefined
}

/** Compared as they are stored; a missing value counts as null. */
function isSame(a: unknown, b: unknown): boolean {
  return JSON.stringify(a ?? null) === JSON.stringify(b ?? null)
}
