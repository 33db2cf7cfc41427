const TESTS: Readonly<Record<string, (order: number) => boolean>> = {
  eq: (order) => order === 0,
  neq: (order) => order !== 0,
  gt: (order) => order > 0,
  gte: (order) => order >= 0,
  lt: (order) => order < 0,
  lte: (order) => order <= 0,
}

/** Whether two values fulfil "gt" and the like; `order` is below 0 when the first is smaller. Null for another word. */
export const orderFulfils = (order: number, op: string): boolean | null =>
  Object.hasOwn(TESTS, op) ? TESTS[op]!(order) : null
