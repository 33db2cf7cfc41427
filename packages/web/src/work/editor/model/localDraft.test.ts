/*
 * Sends drafts through saving, loading and removal, and looks at what the device holds afterwards.
 * Each test begins with an empty localStorage and no database; only the one with the photos brings
 * a database in. A storage that is full or loses writes is played by a stub with just the methods
 * that the test needs.
 */
import { emptyDoc } from '@vandrel/shared'
import { IDBFactory } from 'fake-indexeddb'
import 'fake-indexeddb/auto'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { setSessionOwner } from '@/api/session'
import { openDeviceDb } from '@/offline/deviceDatabase'
import {
  draftDiffers,
  loadLocalDrafts,
  ownDrafts,
  removeLocalDrafts,
  saveLocalDraft,
  type LocalDraft,
} from './localDraft'

beforeEach(() => {
  localStorage.clear()
  vi.stubGlobal('indexedDB', undefined)
})
// This also brings back the real localStorage, which the next clear() needs: the stubs have no
// such method.
afterEach(() => void vi.unstubAllGlobals())

/**
 * It names no visit. Two such drafts of one user count as the same visit, so the later one
 * replaces the earlier in its slot.
 */
const draftOf = (userId: string, savedAt = 1000): LocalDraft => ({
  docId: 'brief',
  baseVersion: 1,
  title: 'Brief',
  kind: 'letter',
  content: emptyDoc(),
  savedAt,
  userId,
})

it('keeps the drafts of two users of one device apart', async () => {
  await saveLocalDraft(draftOf('anna'))
  expect(await loadLocalDrafts('brief', 'ben')).toEqual([])
  // Anna holds the document's key, so this one goes to the key that ends in "ben".
  expect(await saveLocalDraft(draftOf('ben'))).toBe(true)
  expect(await loadLocalDrafts('brief', 'ben')).toEqual([draftOf('ben')])

  await removeLocalDrafts('brief', 'ben')
  expect(await loadLocalDrafts('brief', 'ben')).toEqual([])
  expect(JSON.parse(localStorage.getItem('zandro.editor.draft.brief')!)).toEqual(draftOf('anna'))
})

it('finds the newest draft of each document that the user has written in this space', async () => {
  setSessionOwner({ userId: 'anna', tenantId: 'werkstatt' })
  const draft = { ...draftOf('anna'), tenantId: 'werkstatt' }
  await saveLocalDraft({ ...draft, visit: 'gestern' })
  // Without a visit it isn't the draft of "gestern", so it takes the next free slot. Both are
  // found, and the later savedAt wins.
  await saveLocalDraft({ ...draft, savedAt: 2000 })
  await saveLocalDraft({ ...draft, docId: 'privat', tenantId: 'privat' })
  await saveLocalDraft({ ...draftOf('anna'), docId: 'alt' }) // may belong to any space
  await saveLocalDraft({ ...draft, docId: 'fremd', userId: 'ben' })
  expect(await ownDrafts()).toEqual([{ ...draft, savedAt: 2000 }])
  // The owner lives in the session module and would otherwise carry over into the next test.
  setSessionOwner(null)
})

it('leaves no older draft behind when the other user has gone', async () => {
  await saveLocalDraft(draftOf('anna'))
  await saveLocalDraft(draftOf('ben'))
  await removeLocalDrafts('brief', 'anna')
  // Ben's first draft lay beside Anna's. With hers gone, this one takes the document's key, and
  // the copy beside it has to be deleted, or it would linger as an older draft.
  await saveLocalDraft(draftOf('ben', 2000))
  expect(Object.keys(localStorage)).toEqual(['zandro.editor.draft.brief'])
})

it('keeps the draft of one visit while those of another come and go, in the order of asking', async () => {
  const former = { ...draftOf('anna'), visit: 'gestern' }
  await saveLocalDraft(former)
  // Both are asked for without waiting in between. If the removal read before the save had
  // written, it would find nothing to remove, and the draft of 2000 would stay.
  await Promise.all([
    saveLocalDraft(draftOf('anna', 2000)),
    removeLocalDrafts('brief', 'anna', ({ visit }) => visit === undefined),
  ])
  expect(await loadLocalDrafts('brief', 'anna')).toEqual([former])
})

it('does not take a write that was dropped for kept', async () => {
  await saveLocalDraft(draftOf('anna'))
  // After the lost write the key isn't empty: it still holds the draft of 1000. Finding some draft
  // there therefore proves nothing, and the savedAt has to match.
  vi.stubGlobal('localStorage', { getItem: localStorage.getItem.bind(localStorage), setItem: () => {} })
  expect(await saveLocalDraft(draftOf('anna', 2000))).toBe(false)
})

it('goes without its origin where the device has no room for both', async () => {
  const setItem = (key: string, text: string) => {
    // JSON leaves out a property that is undefined, so the last attempt, with `origin: undefined`,
    // no longer contains the word and gets through.
    if (text.includes('origin')) throw new DOMException('Full', 'QuotaExceededError')
    localStorage.setItem(key, text)
  }
  // Taken before the stub is set: through the global name, setItem would call itself.
  const { localStorage } = window
  vi.stubGlobal('localStorage', {
    getItem: localStorage.getItem.bind(localStorage),
    setItem,
    removeItem() {},
  })
  expect(await saveLocalDraft({ ...draftOf('anna'), origin: [] })).toBe(true)
  expect(await loadLocalDrafts('brief', 'anna')).toEqual([draftOf('anna')])
})

it('keeps a report with many photos in the database, until it is removed', async () => {
  vi.stubGlobal('indexedDB', new IDBFactory())
  const { localStorage } = window
  vi.stubGlobal('localStorage', {
    getItem: localStorage.getItem.bind(localStorage),
    removeItem: localStorage.removeItem.bind(localStorage),
    setItem(key: string, text: string) {
      // The title alone has 8000 characters and is refused, while the short note with savedAt and
      // isLarge, which points to the database, still fits.
      if (text.length > 5000) throw new DOMException('Full', 'QuotaExceededError')
      localStorage.setItem(key, text)
    },
  })
  const report = { ...draftOf('anna'), title: 'Foto'.repeat(2000), origin: [] }
  expect(await saveLocalDraft(report)).toBe(true)
  expect(await saveLocalDraft({ ...report, savedAt: 2000 })).toBe(true)
  expect(await loadLocalDrafts('brief', 'anna')).toEqual([{ ...report, savedAt: 2000 }])
  expect(await loadLocalDrafts('brief', 'ben')).toEqual([])

  await removeLocalDrafts('brief', 'anna')
  expect(await loadLocalDrafts('brief', 'anna')).toEqual([])
  const drafts = openDeviceDb('vandrel-large-drafts', 'drafts')
  // The removal doesn't wait for the database to delete its entry, so the test asks until it is
  // empty.
  await expect.poll(() => drafts.getAll()).toEqual([])
})

it('compares the meta only when the draft has one', () => {
  const current = { ...draftOf('anna'), meta: { subject: 'Dach' } }
  // A draft without meta says nothing about it, whereas an empty meta says that the subject was
  // taken out.
  expect(draftDiffers(draftOf('anna'), current)).toBe(false)
  expect(draftDiffers({ ...draftOf('anna'), meta: {} }, current)).toBe(true)
  expect(draftDiffers({ ...draftOf('anna'), title: 'Brief ' }, current)).toBe(true)
})
