/*
 * Runs the zone composable with the file sources and the upload queue replaced by stubs, and
 * checks what the user is told afterwards. Each test gets a fresh Pinia, and the results are read
 * from the chat messages and toasts.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { ApiError } from '@/api/errors'
import { useChatStore } from '@/stores/chat'
import { useOfflineStore, type UploadOutcome } from '@/stores/offline'
import { useToast } from '@/stores/toasts'
import { filingZone } from '@/testing/folders'
import { useComposerZones } from './useComposerZones'

/**
 * Hoisted because `vi.mock` calls move above the imports, and their factories need this function
 * by then. Each call gives new files a, b and c.
 */
const threeFiles = vi.hoisted(() => async () => ['a', 'b', 'c'].map((name) => new File([name], name)))
vi.mock('@/platform/files', () => ({ pickFiles: threeFiles }))
vi.mock('@/platform/photos', () => ({ capturePhotos: threeFiles }))

beforeEach(() => setActivePinia(createPinia()))

it.each(['camera', 'upload'] as const)('files the rest after a refusal (%s)', async (source) => {
  // Toasts still showing would upset the exact list compared below. The loop walks a copy, as
  // dismissing may change the list.
  for (const { id } of [...useToast().toasts]) useToast().dismiss(id)
  const offline = useOfflineStore()
  const enqueue = vi.spyOn(offline, 'enqueue').mockImplementation(async ({ fileName }) => `saved-${fileName}`)
  const upload = vi.spyOn(offline, 'uploadQueued')
  // One outcome for each file in turn: a is uploaded, b is refused, c stays queued for lack of a
  // network.
  upload
    .mockResolvedValueOnce({ kind: 'uploaded', response: { document: { id: 'first' } } } as UploadOutcome)
    .mockRejectedValueOnce(new ApiError(413, 'too_large', 'Zu groß für die Zone.'))
    .mockResolvedValueOnce({ kind: 'queued', clientId: 'third', reason: 'network' })
  const zones = effectScope().run(() => useComposerZones(ref(false)))!

  zones.zoneChooser.value = filingZone('zone', { name: 'Belege' })
  await zones.chooseZone(source)

  expect(enqueue.mock.calls[0]?.[0].fields).toMatchObject({ source, zoneId: 'zone' })
  // Vitest numbers calls across all mocks, so this counts the saves made before the first upload.
  // All three must be there, so that a failing upload finds the other files already saved.
  const savedBeforeUpload = enqueue.mock.invocationCallOrder.filter(
    (at) => at < upload.mock.invocationCallOrder[0]!,
  )
  expect(savedBeforeUpload).toHaveLength(3)
  expect(useChatStore().messages.at(-1)?.cards).toMatchObject([{ title: 'Belege', documentIds: ['first'] }])
  expect(useToast().toasts.map(({ text }) => text)).toEqual([
    'b: Zu groß für die Zone.',
    '1 offline gespeichert – sobald Netz da ist, kommen sie in die Zone „Belege“.',
  ])
  expect(zones.zoneBusy.value).toBeNull()
})

it('never says of a file that the firm had that it lies in the zone now', async () => {
  const offline = useOfflineStore()
  vi.spyOn(offline, 'enqueue').mockImplementation(async ({ fileName }) => fileName!)
  // Only a counts as new, while b and c come back as duplicates. Hence two messages: one for the
  // filed paper, one for those already known.
  vi.spyOn(offline, 'uploadQueued').mockImplementation(
    async (id) =>
      ({ kind: 'uploaded', response: { document: { id }, duplicate: id !== 'a' } }) as UploadOutcome,
  )
  const zones = effectScope().run(() => useComposerZones(ref(false)))!
  zones.zoneChooser.value = filingZone('zone', { name: 'Belege' })
  await zones.chooseZone('upload')

  const [filed, known] = useChatStore().messages.slice(-2)
  expect(filed?.cards).toMatchObject([{ documentIds: ['a'] }])
  expect([known?.text, known?.cards]).toMatchObject([
    expect.stringContaining('hattest Du schon'),
    [{ documentIds: ['b', 'c'] }],
  ])
})
