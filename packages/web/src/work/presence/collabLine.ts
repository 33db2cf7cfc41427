/*
 * Picks the other editors out of a presence and puts them into one sentence.
 */
import { firstNameOf } from '@vandrel/shared'
import type { EditPresence } from '@vandrel/shared/wire/presence'

export type CoEditor = EditPresence['editors'][number]

/** Everybody but this user; whoever came first stands first. */
export function othersOf(presence: EditPresence | null, userId: string | null | undefined): CoEditor[] {
  // filter makes a new array, so the sort below doesn't reorder the presence itself.
  const others = presence?.editors.filter((editor) => editor.userId !== userId) ?? []
  return others.sort((one, other) => one.since.localeCompare(other.since))
}

export function collabLine(others: readonly CoEditor[]): string {
  const [first, second] = others.map(({ name }) => firstNameOf(name))
  if (first === undefined) return ''
  if (second === undefined) return `${first} bearbeitet gerade mit`
  // Two are both named; with four, the first is named and "3 weitere" follows.
  return `${first} und ${others.length === 2 ? second : `${others.length - 1} weitere`} bearbeiten gerade mit`
}
