import type { UserRole } from '@vandrel/shared/wire/session'

/** Someone of the firm, as the lists that open the person sheet know them. */
export interface FirmPerson {
  userId: string
  name: string
  role: UserRole
}

/** Who may stand in for someone, or take over from them. */
export const colleaguesOf = (people: readonly FirmPerson[], userId: string) =>
  people.filter((person) => person.userId !== userId && person.role !== 'guest')

/** Of whoever loses their access. Nothing passes these on, and customers stand before a dead link. */
export const LOST_WITH_ACCESS = 'Private Notizen und verschickte Links lassen sich danach nicht mehr öffnen.'
