/*
 * Checks how a handover preview becomes headed groups: empty ones vanish, and long ones are cut.
 */
import type { HandoverItem, HandoverPreview } from '@vandrel/shared/wire/people'
import { expect, it } from 'vitest'
import { shownGroups } from './handoverGroups'

const items = (count: number): HandoverItem[] =>
  Array.from({ length: count }, (_, at) => ({ id: String(at), title: `Nr. ${at}` }))

it('shows the first eight of a group and counts the rest', () => {
  // Nine tasks are one over the limit, so `more` is 1; eight groups just fit and leave 0.
  // `inventory` isn't given at all and must be left out too.
  const preview: HandoverPreview = {
    ...{
      tasks: items(9),
      approvals: [],
      deadlines: [],
      folders: [],
      rules: [],
      groups: items(8),
      standIns: [],
    },
    total: 17,
    personalApprovals: 0,
  }
  expect(shownGroups(preview).map(({ heading, items: { length }, more }) => [heading, length, more])).toEqual(
    [
      ['Aufgaben (9)', 8, 1],
      ['Gruppen (8)', 8, 0],
    ],
  )
})
