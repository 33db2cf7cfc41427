import type { Find } from './post'

/**
 * For one action on many records. What the first try has done would be refused now, and be told to have stayed, so only
 * the rest goes out again.
 */
export const withRest = <Made>(
  ids: readonly string[],
  findDone: () => Promise<string[]>,
  sendRest: (left: string[], done: string[]) => Promise<Made>,
): Find<Made> => ({
  async find() {
    const settled = new Set(await findDone())
    const done = ids.filter((id) => settled.has(id))
    const left = ids.filter((id) => !settled.has(id))
    return done.length > 0 ? sendRest(left, done) : undefined
  },
})
