/*
 * Drives the camera composable through the real delivery code, with a fake chat store and an
 * offline store whose `enqueue` and `uploadQueued` are replaced. The name of a file serves as its
 * client id, and so decides whether the upload is refused, queued or done. Each test calls
 * scanner() for a fresh chat and then scan(), and reads the results from the saved entries, the
 * sent question, the thread and the toasts.
 */
import { expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { beginNextSession } from '@/api/session'
import type { CaptureTarget } from '@/papers/scanner/captureTarget'
import { captureLocation, type GeoFix } from '@/platform/position'
import { useOfflineStore, type UploadOutcome } from '@/stores/offline'
import { mountInChat } from '@/testing/mountInChat'
import { useChatCamera } from './useChatCamera'

/**
 * vi.mock is lifted above the imports, so its factory can rely only on what vi.hoisted has made.
 * The wrapper object lets scanner() swap the chat while the factory reads the current one at each
 * call.
 */
const { store } = vi.hoisted(() => ({ store: { chat: { send: vi.fn(), pushLocal: vi.fn() } } }))
vi.mock('@/stores/chat', () => ({ useChatStore: () => store.chat }))
vi.mock('@/platform/position', () => ({ captureLocation: vi.fn(async () => null) }))

const pages = (...names: string[]) => names.map((name) => new File([name], name))

/** The name of a page tells what becomes of its upload. */
async function upload(clientId: string): Promise<UploadOutcome> {
  // Thrown by the upload and not by the saving, so a refused page still counts among the saved
  // ones.
  if (clientId === 'refused') throw new ApiError(413, 'too_large', 'Die Datei ist zu groß.')
  if (clientId.startsWith('offline')) return { kind: 'queued', clientId, reason: 'offline' }
  // There is no `duplicate` in the response, so captureEach reports the page as new.
  return { kind: 'uploaded', clientId, response: { document: { id: clientId, docType: '', mime: '' } } }
}

async function scanner() {
  store.chat = { send: vi.fn(), pushLocal: vi.fn() }
  // Assigned during the component's setup, which gives onScopeDispose the scope it needs.
  let camera!: ReturnType<typeof useChatCamera>
  const { settle, toasts } = await mountInChat(() => {
    camera = useChatCamera()
    return () => null
  })
  const enqueue = vi
    .spyOn(useOfflineStore(), 'enqueue')
    .mockImplementation(async ({ blob }) => (blob as File).name)
  vi.spyOn(useOfflineStore(), 'uploadQueued').mockImplementation(upload)

  async function scan(files: File[], target: CaptureTarget, pageCount = files.length) {
    // Called once the promise handed to `waitUntil` resolves, which is when the saving is over.
    const safe = vi.fn()
    const waitUntil = (saving: Promise<unknown>) => void saving.then(safe)
    // Not awaited, because one test keeps the location pending and would hang here.
    void camera.onCameraDone({ files, pageCount, target, note: 'Notiz', waitUntil })
    await settle()
    return safe
  }
  return {
    camera,
    scan,
    settle,
    toasts,
    chat: store.chat,
    saved: () => enqueue.mock.calls.map(([input]) => input),
  }
}

it('files the pages behind a refused one, and reports each outcome', async () => {
  const { scan, chat, toasts, saved } = await scanner()
  await scan(pages('refused', 'one', 'offline', 'offline too'), { kind: 'folder', id: 'f', name: 'Belege' })

  // Four entries for four pages, although deliverScan and captureEach both save them: the same
  // file isn't queued twice.
  expect(saved()).toHaveLength(4)
  expect(saved()[3]?.fields).toMatchObject({ source: 'camera', folderId: 'f' })
  // Of four pages only "one" has arrived, hence the singular "die Seite" and a single id.
  expect(chat.pushLocal).toHaveBeenCalledWith(
    'In „Belege“ abgelegt – ich lese die Seite und fülle die Felder.',
    [expect.objectContaining({ kind: 'documents', documentIds: ['one'], folderId: 'f' })],
  )
  // The refusal is told during the uploads, the sum of the queued pages after them.
  expect(toasts()).toEqual([
    'refused: Die Datei ist zu groß.',
    '2 offline gespeichert – sobald Netz da ist, lege ich sie in „Belege“.',
  ])
})

it('has all pages on the device before it looks for their place, and sends them with it', async () => {
  const { scan, settle, saved } = await scanner()
  let tell!: (place: GeoFix) => void
  // The location stays open until `tell` is called, which holds captureEach between saving and
  // uploading.
  vi.mocked(captureLocation).mockReturnValueOnce(new Promise((resolve) => (tell = resolve)))
  const addFields = vi.spyOn(useOfflineStore(), 'addFields').mockResolvedValue()
  const safe = await scan(pages('a', 'b'), { kind: 'folder', id: 'f', name: 'Belege' })

  expect(saved()).toHaveLength(2)
  expect(safe).toHaveBeenCalledOnce()
  expect(useOfflineStore().uploadQueued).not.toHaveBeenCalled()

  tell({ lat: 48, lng: 9, accuracy: 5 })
  await settle()
  expect(addFields).toHaveBeenCalledWith('b', { geo: '{"lat":48,"lng":9,"accuracy":5}' })
  expect(useOfflineStore().uploadQueued).toHaveBeenCalledTimes(2)
})

it('says nothing in the thread while no page has reached its zone', async () => {
  const { scan, chat, toasts, saved } = await scanner()
  await scan(pages('offline'), { kind: 'dropzone', id: 'z', name: 'Post' })

  expect(saved()[0]?.fields).toMatchObject({ zoneId: 'z' })
  // Without an uploaded document reportFiled pushes no message, and the toast alone tells of the
  // page.
  expect(chat.pushLocal).not.toHaveBeenCalled()
  expect(toasts()).toEqual(['1 offline gespeichert – sobald Netz da ist, kommen sie in die Zone „Post“.'])
})

// Of twelve pages, a to j go with the question, while k and l are surplus and take the way through
// the upload queue.
it('has all pages on the device, sends ten with their note, and files the rest', async () => {
  const { scan, chat, saved } = await scanner()
  const files = pages(...'abcdefghijkl')
  await scan(files, { kind: 'project', id: 'p', name: 'Halle 3' })

  // The ten carried pages are saved with the project too, so they would reach it even if their
  // question were never sent.
  expect(saved()).toMatchObject(files.map(() => ({ fields: { source: 'camera', caseId: 'p' } })))
  expect(vi.mocked(useOfflineStore().uploadQueued).mock.calls).toEqual([['k'], ['l']])
  expect(chat.send).toHaveBeenCalledExactlyOnceWith('Notiz', files.slice(0, 10), {
    source: 'camera',
    caseId: 'p',
    label: '12 Seiten · Projekt Halle 3',
  })
})

// The project comes from the question's context or, when that has none, from the open
// conversation. The eleventh page, k, is the surplus one.
it.each([
  ['that the question is about', { context: { caseId: 'p' } }],
  ['of the conversation', { context: null, activeConversation: { caseId: 'p' } }],
])('files in the project %s also the pages for which its question has no room', async (_, state) => {
  const { scan, chat } = await scanner()
  Object.assign(chat, state)
  const addFields = vi.spyOn(useOfflineStore(), 'addFields').mockResolvedValue()
  await scan(pages(...'abcdefghijk'), { kind: 'chat' })
  // The scan was saved for a chat target, without a project, so the project has to be added to the
  // entry later.
  expect(addFields).toHaveBeenCalledWith('k', expect.objectContaining({ caseId: 'p' }))
  expect(chat.send.mock.lastCall?.[2]).toMatchObject({ context: { caseId: 'p' } })
})

it('counts the pages that one PDF holds', async () => {
  const { scan, chat } = await scanner()
  await scan(pages('pdf'), { kind: 'project', id: 'p', name: 'Halle 3' }, 2)
  expect(chat.send.mock.lastCall?.[2]).toMatchObject({ label: '2 Seiten · Projekt Halle 3' })
})

it('leaves the pages to their owner when the session ends while they are saved', async () => {
  const { scan, chat, saved } = await scanner()
  vi.mocked(useOfflineStore().enqueue).mockImplementationOnce(async () => {
    // Ends the session in the middle of the saving, so that deliverScan finds it changed and
    // releases the page instead of sending it.
    beginNextSession()
    return 'a'
  })
  await scan(pages('a'), { kind: 'chat' })

  expect(chat.send).not.toHaveBeenCalled()
  // saveEach takes the owner before its first save, so the entry belongs to the user who scanned.
  expect(saved()).toMatchObject([{ owner: { userId: 'jonas' } }])
})

it('gives picked photos to the latest pick alone', async () => {
  const { camera, scan, chat } = await scanner()
  // The second pick opens the camera anew, which ends the first with an empty list.
  const picks = [camera.pickPhotos(), camera.pickPhotos(2)]
  expect(camera.cameraRoom.value).toBe(2)
  const files = pages('a')
  await scan(files, { kind: 'chat' })

  expect(await Promise.all(picks)).toEqual([[], files])
  // The target says chat, but in pick mode the files go to the waiting caller and nothing is
  // delivered.
  expect(chat.send).not.toHaveBeenCalled()
})
