/*
 * Turns the counts of a space into at most two phrases, tasks before documents, and joins those
 * whose count is above zero.
 */
import type { SpaceOverviewItem } from '@vandrel/shared/wire/spaces'

/** "3 Aufgaben für Dich, 1 überfällig · 2 neue Dokumente"; empty where nothing is new. */
export function spaceActivityLine(activity: Omit<SpaceOverviewItem, 'tenantId'> | null | undefined): string {
  if (!activity) return ''
  const { myTasks = 0, myOverdue = 0, newDocuments = 0 } = activity
  const parts: string[] = []
  if (myTasks > 0) {
    // Overdue tasks are told only within this phrase: myTasks 0 with myOverdue 2 adds nothing.
    const overdue = myOverdue > 0 ? `, ${myOverdue} überfällig` : ''
    parts.push(`${myTasks} ${myTasks === 1 ? 'Aufgabe' : 'Aufgaben'} für Dich${overdue}`)
  }
  if (newDocuments > 0)
    parts.push(`${newDocuments} ${newDocuments === 1 ? 'neues Dokument' : 'neue Dokumente'}`)
  return parts.join(' · ')
}
