/*
 * Checks the sentences that tell who newly reads a paper after a move or on arrival. Folder rights
 * and members are answered by spies, while the comparison of audiences runs for real. The tests
 * look for two separate parts, one about others in general and one that names guests, since either
 * can appear without the other.
 */
import type { DocumentDetail } from '@vandrel/shared/wire/documents'
import type { FolderRights } from '@vandrel/shared/wire/folders'
import type { FirmMember } from '@vandrel/shared/wire/people'
import { beforeEach, expect, it, vi } from 'vitest'
import { folderRightsApi } from '@/api/tables/folderRightsApi'
import { membersApi } from '@/api/tables/membersApi'
import { sessionEnded } from '@/api/exchange'
import { guestsOfNewPaper, newAudienceText } from './mayBeSeenThere'

/**
 * The name serves as user id as well, which lets the people here match the members below.
 */
const rightsOf = (effective: FolderRights['effective'], ...names: string[]): FolderRights => ({
  ...{
    folderId: 'f',
    mode: null,
    from: null,
    isDefault: false,
    sensitive: false,
    project: null,
    canEdit: true,
  },
  effective,
  people: names.map((name) => ({ userId: name, name })),
})
const [all, admins, own] = [rightsOf('company'), rightsOf('admins'), rightsOf('private', 'Miriam')]
const [one, two] = [rightsOf('people', 'Miriam'), rightsOf('people', 'Miriam', 'Jonas')]
/**
 * Hofer is the guest in this project, so a move into it is news to him unless he could read the
 * paper before.
 */
const site = {
  ...rightsOf('members'),
  project: { folderId: 'site', members: [{ userId: 'Jonas' }, { userId: 'Hofer' }] },
}
/**
 * Lists the same two people as the project, but by name and without a project.
 */
const sharedOut = rightsOf('people', 'Jonas', 'Hofer')
const OTHERS = 'Dort sehen es andere'
const GUEST = 'Dort lesen Gäste mit: Hofer.'

const people = { Miriam: 'owner', Jonas: 'member', Hofer: 'guest' } as const
beforeEach(() => {
  const items = Object.entries(people).map(([name, role]) => ({ userId: name, name, role, isMe: false }))
  vi.spyOn(membersApi, 'members').mockResolvedValue({ items: items as FirmMember[], canManage: true })
})

// The last row has the same two readers before and after. A list of people and a project are still
// compared as different audiences, so others are told of, but Hofer read it before and isn't named
// again.
it.each([
  ['from admins to all', admins, all, [OTHERS]],
  ['from one person to two', one, two, [OTHERS]],
  ['from two people to one of them', two, one, []],
  ['from admins to one’s own', admins, own, []],
  ['from all to admins', all, admins, []],
  ['from all to a project that a customer sees', all, site, [GUEST]],
  ['from admins to a project that a customer sees', admins, site, [OTHERS, GUEST]],
  ['from one place to another that the customer sees', sharedOut, site, [OTHERS]],
])('tells of others only when somebody new sees a paper: %s', async (_way, now, there, told) => {
  vi.spyOn(folderRightsApi, 'folder').mockImplementation(async (id) => (id === 'now' ? now : there))
  const text = await newAudienceText({ paper: 'now' }, 'there')
  // Filtering the two known parts gives exactly those present, so an unexpected one fails as well
  // as a missing one.
  expect([OTHERS, GUEST].filter((part) => text.includes(part))).toEqual(told)
})

it('names the guest also to whoever moves what they know together with what lay nowhere', async () => {
  vi.spyOn(folderRightsApi, 'folder').mockResolvedValue(site)
  // Both folders have the same rights, so "known" alone would name nobody. The null of "scan"
  // means it had no readers, which makes Hofer new to it.
  expect(await newAudienceText({ known: 'now', scan: null }, 'there')).toContain(GUEST)
})

// Only the first folder has a project. In the second Hofer reads too, yet the text stays empty.
it.each([
  ['in a project', site, ` ${GUEST}`],
  ['beside others of its kind, which the tax adviser reads', sharedOut, ''],
])('names the guests who read a new paper %s', async (_where, rights, told) => {
  vi.spyOn(folderRightsApi, 'folder').mockResolvedValue(rights as FolderRights)
  expect(await guestsOfNewPaper({ folder: { id: 'f' } } as DocumentDetail)).toBe(told)
})

it('lets nothing be told of a move once its user has signed out', async () => {
  // Other failures of this request leave the sentence empty; the end of the session must reject
  // instead, so that the caller shows no message.
  vi.spyOn(folderRightsApi, 'folder').mockRejectedValue(sessionEnded())
  await expect(newAudienceText({ paper: 'now' }, 'there')).rejects.toThrow('Abgebrochen.')
})
