/*
 * Checks `useUpload` against a queue whose saving, sending and releasing are replaced by spies.
 * The name of a file decides its fate there, and `steps` records the order in which the queue was
 * called. The toasts are the real ones, so the tests compare the very texts that a user reads.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { beginNextSession, setSessionOwner } from '@/api/session'
import { useOfflineStore } from '../offline'
import { useToast } from '../toasts'
import { uploadSummaryText, useUpload } from './useUpload'

const filesNamed = (...names: string[]) => names.map((name) => new File([name], name))
const toastTexts = () => useToast().toasts.map(({ text }) => text)

let steps: string[]

/** A file's name tells the queue what to do with it. */
beforeEach(() => {
  setActivePinia(createPinia())
  // Goes over a copy, since dismissing may change the list under the loop.
  for (const { id } of [...useToast().toasts]) useToast().dismiss(id)
  steps = []
  const offline = useOfflineStore()
  vi.spyOn(offline, 'release').mockImplementation((name) => void steps.push(`release ${name}`))
  vi.spyOn(offline, 'enqueue').mockImplementation(async ({ fileName = '' }) => {
    if (fileName === 'unreadable') throw new Error('Die Datei ist nicht lesbar.')
    // The session changes while this file is being saved: the save itself still succeeds, but all
    // that follows belongs to another user.
    if (fileName === 'logout') {
      beginNextSession()
      setSessionOwner({ userId: 'tom', tenantId: 'firm' })
    }
    steps.push(`save ${fileName}`)
    // The name doubles as the client id, which is how `uploadQueued` and `release` know the file
    // again.
    return fileName
  })
  vi.spyOn(offline, 'uploadQueued').mockImplementation(async (clientId) => {
    steps.push(`send ${clientId}`)
    if (clientId === 'huge') throw new ApiError(413, 'too_large', 'Zu groß.')
    if (clientId === 'late') return { kind: 'queued', clientId, reason: 'network' }
    const document = { id: clientId, docType: 'rechnung', mime: '' }
    return { kind: 'uploaded', clientId, response: { document, duplicate: clientId === 'known' } }
  })
})

it('saves all files before it sends the first, and sums up', async () => {
  const { upload, busy } = useUpload()
  const done = upload(filesNamed('new', 'known', 'late'))
  expect(busy.value).toBe(true)

  // `uploaded` includes the known file, so the summary speaks of 2 - 1 = 1 new document.
  expect(await done).toMatchObject({ uploaded: 2, known: 1, queued: 1, failed: 0 })
  expect(busy.value).toBe(false)
  expect(steps).toEqual(['save new', 'save known', 'save late', 'send new', 'send known', 'send late'])
  expect(toastTexts()).toEqual([
    '1 Dokument hochgeladen – ich lese es jetzt. Ein Dokument hattest Du schon. Offline gespeichert – wird gesendet, sobald Netz da ist.',
  ])
})

it('names each file that failed, however many there are, and goes on with the others', async () => {
  const names = ['unreadable', 'unreadable', 'unreadable', 'huge']
  const { failures, uploaded } = await useUpload().upload(filesNamed(...names, 'new'))
  expect(uploaded).toBe(1)
  // The map is keyed by the file object, so three files of the same name remain three failures.
  expect([...failures.keys()].map(({ name }) => name)).toEqual(names)
  expect(steps).not.toContain('send unreadable')
  expect(toastTexts().slice(0, 2)).toEqual([
    'unreadable, unreadable, unreadable: Die Datei ist nicht lesbar.',
    'huge: Zu groß.',
  ])
})

it('keeps the remaining files for their owner at a logout, and sends none as the next user', async () => {
  const owner = { userId: 'mia', tenantId: 'firm' }
  setSessionOwner(owner)
  await useUpload().upload(filesNamed('logout', 'new'))
  // `new` is saved even after the logout, because the owner was noted before the first save. Both
  // are then released instead of sent.
  expect(steps).toEqual(['save logout', 'save new', 'release logout', 'release new'])
  expect(useOfflineStore().enqueue).toHaveBeenLastCalledWith(expect.objectContaining({ owner }))
  expect(toastTexts()).toEqual([])
})

it.each([
  [{ uploaded: 2, known: 2, queued: 0 }, '2 Dokumente hattest Du schon.'],
  [
    { uploaded: 3, known: 0, queued: 2 },
    '3 Dokumente hochgeladen – ich lese sie jetzt. 2 offline gespeichert – werden gesendet, sobald Netz da ist.',
  ],
  [{ uploaded: 0, known: 0, queued: 0 }, ''],
])('sums up %o', (counts, text) => {
  // With 2 uploaded and 2 known, no new document is left and the first sentence falls away. The
  // failed file never shows in the text.
  expect(uploadSummaryText({ ...counts, failed: 1 })).toBe(text)
})
