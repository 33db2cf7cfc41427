/*
 * Checks that the beginning of a first or last name, typed in plain letters, finds that one
 * member, while the assistant's group stays empty.
 */
import type { TeamMember } from '@vandrel/shared/wire/team'
import { expect, it } from 'vitest'
import { channelMentions } from './channelMentions'

it.each([
  ['Yild', 'Cem Yıldız'],
  ['oez', 'Anneke Öztürk'],
  ['cem', 'Cem Yıldız'],
])('finds by "@%s" %s', (typed, name) => {
  const members = ['Cem Yıldız', 'Anneke Öztürk', 'Jonas Weber'].map((one) => ({ id: one, name: one }))
  const found = channelMentions(typed, members as TeamMember[]).flatMap(({ items }) => items)
  expect(found.map(({ label }) => label)).toEqual([name])
})
