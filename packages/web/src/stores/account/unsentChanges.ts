/**
 * The fields of a record that the user has changed and the server has not taken yet. A field stays until the very
 * change that set it last was taken, however many requests are under way and in whatever order they end.
 */
export function createUnsentChanges<Fields extends object>() {
  const changedIn = new Map<keyof Fields, number>()
  let values: Partial<Fields> = {}
  let newest = 0

  return {
    all: (): Partial<Fields> => ({ ...values }),

    /** Gives the number of the change, for `confirm` and `isNewest`. */
    add(patch: Partial<Fields>): number {
      newest += 1
      values = { ...values, ...patch }
      for (const field of Object.keys(patch) as (keyof Fields)[]) changedIn.set(field, newest)
      return newest
    },

    /** The server has taken this change. */
    confirm(change: number) {
      for (const [field, last] of changedIn) {
        if (last !== change) continue
        changedIn.delete(field)
        delete values[field]
      }
    },

    /** An answer to an older change knows nothing of the newer ones. */
    isNewest: (change: number) => change === newest,

    /** Gives a test whether nothing was changed since. */
    watch() {
      const seen = newest
      return () => seen === newest
    },

    clear() {
      changedIn.clear()
      values = {}
    },
  }
}
