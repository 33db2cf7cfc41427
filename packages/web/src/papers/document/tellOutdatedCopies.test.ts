/*
 * Keeps two papers offline, lets the first look fail for want of network, then looks twice more
 * with answers. All runs share the module's time of the last look, so their order matters: a
 * failed look must not start the hour of rest, a successful one must.
 */
import 'fake-indexeddb/auto'
import type { DocumentVersion } from '@vandrel/shared/wire/documentRecord'
import { expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { docRecordApi } from '@/api/tables/docRecordApi'
import { keepOffline } from '@/offline/documents'
import { useToast } from '@/stores/toasts'
import { documentDetail } from '@/testing/documents'
import { tellOutdatedCopies } from './tellOutdatedCopies'

it('tells once of a kept plan that the office has replaced, as soon as there is a line', async () => {
  const keptAt = Date.parse('2026-12-30T10:00:00Z')
  for (const id of ['Grundriss', 'Schnitt']) await keepOffline(documentDetail(id), new Blob([id]), keptAt)
  const load = vi
    .spyOn(docRecordApi, 'loadVersions')
    .mockRejectedValue(new ApiError(0, 'network', 'Kein Netz.'))
  await tellOutdatedCopies()

  load.mockImplementation(async (id) => {
    // The copies were kept at 10:00 on the 30th: "Grundriss" changed an hour later, "Schnitt" 23
    // hours before, so only the first is outdated.
    const createdAt = id === 'Grundriss' ? '2026-12-30T11:00:00Z' : '2026-12-29T11:00:00Z'
    return { current: 1, locked: null, items: [{ current: true, createdAt } as DocumentVersion] }
  })
  await tellOutdatedCopies()
  await tellOutdatedCopies() // back in the app a minute later
  expect(useToast().toasts.map(({ text }) => text)).toEqual([
    '„Grundriss“ hat eine neue Version. Offline liegt hier noch die alte.',
  ])
})
