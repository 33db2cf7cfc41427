/*
 * Pins the exact German text: missing activity and all zeros give an empty string, and one and
 * several differ in their wording.
 */
import { expect, it } from 'vitest'
import { spaceActivityLine } from './spaceActivityLine'

it.each([
  [undefined, ''],
  [{ myTasks: 0, myOverdue: 0, newDocuments: 0 }, ''],
  [{ myTasks: 1, myOverdue: 0, newDocuments: 0 }, '1 Aufgabe für Dich'],
  [{ myTasks: 3, myOverdue: 1, newDocuments: 2 }, '3 Aufgaben für Dich, 1 überfällig · 2 neue Dokumente'],
  [{ myTasks: 0, myOverdue: 0, newDocuments: 1 }, '1 neues Dokument'],
])('tells of %o', (activity, line) => {
  expect(spaceActivityLine(activity)).toBe(line)
})
