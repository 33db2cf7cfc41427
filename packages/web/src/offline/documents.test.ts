// @vitest-environment node
import 'fake-indexeddb/auto'
import type { DocumentDetail } from '@vandrel/shared/wire/documents'
import { openDB } from 'idb'
import { afterEach, expect, it, vi } from 'vitest'
import { beginNextSession } from '@/api/session'
import {
  canKeepOffline,
  clearOfflineDocs,
  dropOfflineCopy,
  keepOffline,
  offlineCopyInfo,
  readOfflineDetail,
  readOfflineFile,
  refreshOfflineCopy,
} from './documents'

/**
 * Matches the unit in which `documents.ts` counts its limits, so a size built from it lands
 * exactly on the edge.
 */
const MIB = 1024 * 1024

const detail = (id: string, more?: Partial<DocumentDetail>) =>
  ({
    id,
    title: 'Plan',
    fileName: 'plan.pdf',
    mime: 'application/pdf',
    sha256: 'v1',
    ...more,
  }) as DocumentDetail
const file = new Blob(['Grundriss'])
/**
 * `keepOffline` judges a file by `size` alone, so overriding that on a one-byte blob tests the
 * limits without allocating megabytes.
 */
const fileOfSize = (size: number) => Object.defineProperty(new Blob(['x']), 'size', { value: size })
const refusal = (part: string) => ({ ok: false, reason: expect.stringContaining(part) })

afterEach(async () => {
  // The stub has to go first: without Web Crypto, `clearOfflineDocs` returns early and the copies
  // would leak into the next test.
  vi.unstubAllGlobals()
  await clearOfflineDocs()
})

it('keeps file and detail locked, and gives nothing of a copy that was altered', async () => {
  await keepOffline(detail('1', { summary: 'Befund' }), file, 7)
  // `toEqual` also proves that `sum` and the locked bytes aren't handed out. The size is that of
  // the plain file: "Grundriss" has 9 bytes.
  expect(await offlineCopyInfo('1')).toEqual({
    id: '1',
    title: 'Plan',
    fileName: 'plan.pdf',
    mime: 'application/pdf',
    size: 9,
    docSha256: 'v1',
    savedAt: 7,
  })
  expect(await (await readOfflineFile('1', 'v1'))?.text()).toBe('Grundriss')
  expect(await readOfflineDetail('1')).toMatchObject({ summary: 'Befund' })

  const database = await openDB('zandro-offline-docs')
  const stored = await database.get('docs', '1')
  expect(await new Blob([stored.file, stored.detail]).text()).not.toMatch(/Grundriss|Befund/)
  // Each part fails in its own way: the file still decrypts but no longer matches `sum`, while the
  // 40 zero bytes yield no detail and `readCopy` turns the error into null.
  await database.put('docs', { ...stored, sum: 'another', detail: new ArrayBuffer(40) })
  database.close()
  expect([await readOfflineFile('1'), await readOfflineDetail('1')]).toEqual([null, null])
})

it('holds 25 MB a file and 150 MB in all, not counting the copy that is replaced', async () => {
  expect(await keepOffline(detail('1'), fileOfSize(25 * MIB + 1))).toEqual(refusal('zu groß'))
  // Six ids of 25 MiB make exactly 150, which is still allowed. The second "6" counts the 125 of
  // the others plus its own 25, not 175. After that even 9 bytes are too many.
  for (const id of '1234566')
    expect(await keepOffline(detail(id), fileOfSize(25 * MIB))).toEqual({ ok: true })
  expect(await keepOffline(detail('7'), file)).toEqual(refusal('ist voll'))
})

it('holds 30 documents, and another once one is taken out', async () => {
  for (let n = 0; n < 30; n++) await keepOffline(detail(`${n}`), file)
  expect(await keepOffline(detail('new'), file)).toEqual(refusal('Höchstens 30'))
  // Replacing "3" counts 29 others, so it passes although the store is full.
  expect(await keepOffline(detail('3'), file)).toEqual({ ok: true })
  await dropOfflineCopy('3')
  expect(await keepOffline(detail('new'), file)).toEqual({ ok: true })
})

it('follows a changed detail, but not that of a replaced file, nor of one that is being read again', async () => {
  await keepOffline(detail('1'), file, 7)
  await refreshOfflineCopy(detail('1', { title: 'Neu' }))
  expect(await offlineCopyInfo('1')).toMatchObject({ title: 'Neu', savedAt: 7 })
  expect(await readOfflineDetail('1')).toMatchObject({ title: 'Neu' })

  await refreshOfflineCopy(detail('1', { status: 'processing', title: 'Wird noch einmal gelesen' }))
  await refreshOfflineCopy(detail('1', { sha256: 'v2', title: 'Neuer Plan' }))
  expect(await readOfflineDetail('1')).toMatchObject({ title: 'Neu' })
})

it('leaves nothing behind when a logout overtakes keeping or refreshing', async () => {
  await keepOffline(detail('1'), file)
  // Not awaited, so that `keepOffline` has noted the old session before the next one begins. It
  // then rejects, which `allSettled` absorbs, and the refresh must not write back a cleared copy.
  const late = Promise.allSettled([refreshOfflineCopy(detail('1')), keepOffline(detail('2'), file)])
  beginNextSession()
  await clearOfflineDocs()
  await late
  expect([await offlineCopyInfo('1'), await offlineCopyInfo('2')]).toEqual([null, null])
})

it('keeps nothing on a device that cannot encrypt', async () => {
  vi.stubGlobal('crypto', {})
  expect(canKeepOffline()).toBe(false)
  expect(await keepOffline(detail('1'), file)).toEqual(refusal('nicht sicher'))
})
