/** The one person by which two lists differ. */
export const toggled = (before: readonly string[], after: readonly string[]) =>
  after.find((id) => !before.includes(id)) ?? before.find((id) => !after.includes(id))

/** Runs what concerns the same thing one after the other, in the order in which it was asked for. */
export function turnTaker() {
  const turns = new Map<string, Promise<void>>()
  return (key: string, work: () => Promise<void>): Promise<void> => {
    const turn = (turns.get(key) ?? Promise.resolve()).then(work)
    turns.set(key, turn)
    return turn
  }
}
