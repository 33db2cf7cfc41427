/** Does the work for each item, a few at a time, and ends when none is under way. The first failure is thrown then. */
export async function fewAtOnce<Item>(
  count: number,
  items: readonly Item[],
  work: (item: Item) => Promise<unknown>,
): Promise<void> {
  const queue = items.values() // shared: each takes the next one
  const takeTurns = async () => {
    for (const item of queue) await work(item)
  }
  const turns = await Promise.allSettled(Array.from({ length: count }, takeTurns))
  const failed = turns.find((turn) => turn.status === 'rejected')
  if (failed) throw failed.reason
}
