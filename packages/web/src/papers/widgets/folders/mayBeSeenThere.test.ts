import type { FolderRights } from '@vandrel/shared/wire/folders'
import { expect, it, vi } from 'vitest'
import { folderRightsApi } from '@/api/tables/folderRightsApi'
import { newAudienceText } from './mayBeSeenThere'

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

it.each([
  ['from admins to all', admins, all, true],
  ['from one person to two', one, two, true],
  ['from two people to one of them', two, one, false],
  ['from admins to one’s own', admins, own, false],
  ['from all to admins', all, admins, false],
])('tells of others only when somebody new sees a paper: %s', async (_way, now, there, isTold) => {
  vi.spyOn(folderRightsApi, 'folder').mockImplementation(async (id) => (id === 'now' ? now : there))
  expect((await newAudienceText({ paper: 'now' }, 'there')).includes('andere')).toBe(isTold)
})
