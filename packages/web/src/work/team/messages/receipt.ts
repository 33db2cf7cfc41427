/*
 * Words the receipt below a message from the list of those who have read it.
 */
import { firstNameOf } from '@vandrel/shared'
import type { TeamChannel, TeamMember } from '@vandrel/shared/wire/team'

const MOST_NAMES = 3

/** "Gelesen von Leyla, Tobias, Paul und 2 weiteren" */
export function receiptText(kind: TeamChannel['kind'], readers: readonly Pick<TeamMember, 'name'>[]): string {
  if (readers.length === 0) return 'Gesendet'
  if (kind === 'direct') return 'Gelesen'
  const names = readers.slice(0, MOST_NAMES).map(({ name }) => firstNameOf(name))
  // Five readers give three first names and "und 2 weiteren"; with three or fewer nothing is left
  // over.
  const others = readers.length - names.length
  return `Gelesen von ${names.join(', ')}${others > 0 ? ` und ${others} weiteren` : ''}`
}
