/*
 * Drives the capture actions on a mounted route, with the saving of files and the device's queue
 * replaced by small fakes. Most cases follow photos from `add` through the question whether they
 * are one document to one of its ends: joined, filed singly, closed, or cut off by leaving or by
 * the end of the session. What they guard is that photos are neither lost nor filed twice on the
 * way. The last ones cover shares from other apps and voice notes.
 */
import { todayIso } from '@vandrel/shared'
import { afterEach, expect, it, vi } from 'vitest'
import { ref } from 'vue'
import { beginNextSession, setSessionOwner } from '@/api/session'
import { filingApi } from '@/api/tables/filingApi'
import { placeOfProject } from '@/papers/scanner/captureTarget'
import { leftPages } from '@/papers/scanner/pages/leftPages'
import { readSharedFiles } from '@/platform/sharedFiles'
import { useAuthStore } from '@/stores/auth'
import { useOfflineStore } from '@/stores/offline'
import { useToast } from '@/stores/toasts'
import { noNetwork } from '@/testing/failures'
import { lateAnswer } from '@/testing/lateAnswer'
import { mountAt } from '@/testing/mountAt'
import { uploadFieldsOf } from '../list/captureItem'
import { useCaptureItems } from '../list/captureItems'
import { voiceNoteFile } from './captureFiles'
import { useCaptureActions } from './useCaptureActions'

vi.mock('@/platform/sharedFiles')
afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  setSessionOwner(null)
})

const filesNamed = (...names: string[]) => names.map((name) => new File([name], name))
const PHOTOS = filesNamed('a.jpg', 'b.PNG')

/**
 * Mounts the composable at the capture route and returns its state together with the fakes. Call
 * it before changing stores or the session owner, as the tests do.
 */
async function openScreen(query = '', day: string | null = null) {
  const { state, ...screen } = await mountAt('erfassen', query, () =>
    useCaptureActions({ caseId: ref('project'), day: ref(day), geoOn: ref(false) }),
  )
  // Like the real method, it gives back the files that could not be saved; here those are the ones
  // whose name starts with “bad”.
  const addFiles = vi
    .spyOn(useCaptureItems(), 'addFiles')
    .mockImplementation(async (files) => files.filter(({ name }) => name.startsWith('bad')))
  const offline = useOfflineStore()
  const queue = new Set<string>()
  vi.spyOn(offline, 'enqueue').mockImplementation(async ({ blob, fields }) => {
    // The name serves as the queue id. Only a joined capture has `photos` in its fields, so two
    // photos kept as one get the id “a.jpg + b.PNG”, while single files keep their own.
    const name = fields?.photos?.map((photo) => photo.name).join(' + ') ?? (blob as File).name
    queue.add(name)
    return name
  })
  const release = vi.spyOn(offline, 'release').mockReturnValue()
  vi.spyOn(offline, 'discard').mockImplementation(async (name) => void queue.delete(name))
  return { ...state, ...screen, addFiles, queue, release }
}
/**
 * The ids which the fake queue gives to `PHOTOS`, in the form in which `addFiles` receives them.
 */
const QUEUED = new Map(PHOTOS.map((photo) => [photo, photo.name]))

// The question needs a network, no zone, and 2 to 30 files that are all JPEG or PNG. These files
// have no MIME type, so the ending of the name decides, in either case; 31 is one too many.
it.each([
  ['two photos', PHOTOS, true, null, true],
  ['two photos without network', PHOTOS, false, null, false],
  ['two photos for a zone', PHOTOS, true, 'zone', false],
  ['photos and a PDF', filesNamed('a.jpg', 'b.jpg', 'c.pdf'), true, null, false],
  ['31 photos', filesNamed(...Array<string>(31).fill('a.jpg')), true, null, false],
])('asks, or saves at once: %s', async (_, files, online, zoneId, asks) => {
  const { add, combineOpen, addFiles } = await openScreen()
  useOfflineStore().online = online
  await add(files, 'camera', zoneId)
  expect(combineOpen.value).toBe(asks)
  expect(addFiles.mock.calls).toEqual(
    asks ? [] : [[files, { source: 'camera', caseId: 'project', zoneId }, expect.anything()]],
  )
})

// A chosen day also rules out the question, so two photos go straight to `addFiles`. The options
// carry noon of that day.
it('files each photo from the diary of an earlier day under that day', async () => {
  const { add, addFiles } = await openScreen('', '2026-12-29')
  await add(PHOTOS, 'camera')
  const fields = uploadFieldsOf({ createdAt: Date.now() }, addFiles.mock.calls[0]![1])
  expect(todayIso(new Date(fields.capturedAt!))).toBe('2026-12-29')
})

// The second press returns early because `combining` is already set. The two calls are therefore
// one press and its repeat after the network failure, which also marks the photos as possibly
// joined.
it('joins once for a double press, and tells who files singly that the joined ones may have arrived', async () => {
  const combine = vi.spyOn(filingApi, 'combine').mockRejectedValue(noNetwork())
  const { add, combineAsOne, combineSeparately, addFiles } = await openScreen()
  await add(PHOTOS, 'share')
  await Promise.all([combineAsOne(), combineAsOne()])
  const joining = [PHOTOS, { source: 'upload', caseId: 'project' }]
  expect(combine.mock.calls).toEqual([joining, joining]) // once more, since only the answer may have got lost
  await combineSeparately()
  expect(useToast().toasts.at(-1)?.text).toMatch('schon als ein Dokument angekommen')
  expect(addFiles).toHaveBeenCalledExactlyOnceWith(
    PHOTOS,
    expect.objectContaining({ source: 'share' }),
    expect.anything(),
  )
})

it('has photos in the queue before it asks, and files them when nobody answers', async () => {
  const { add, combineOpen, addFiles, queue, leave } = await openScreen()
  await add(PHOTOS, 'camera')
  expect([combineOpen.value, [...queue]]).toEqual([true, ['a.jpg', 'b.PNG']])
  // Disposing of the scope counts as “file them singly”. The queue ids go along with the files, so
  // that saving can refer to the copies already kept.
  await leave()
  expect(addFiles.mock.calls).toMatchObject([
    [PHOTOS, { source: 'camera', queued: QUEUED }, expect.anything()],
  ])
})

it('takes photos out of the queue that have become one document', async () => {
  vi.spyOn(filingApi, 'combine').mockResolvedValue({ document: { id: 'd', title: 'Scan' } } as never)
  const { add, combineAsOne, queue, leave, addFiles } = await openScreen()
  await add(PHOTOS, 'camera')
  await combineAsOne()
  await leave()
  expect([queue.size, addFiles.mock.calls.length]).toEqual([0, 0])
})

// A duplicate on the first answer was there before. After a lost answer, the duplicate may be the
// document that the first try created, so it is reported as a success.
it.each([
  [[], 'Dieses Dokument gibt es schon.'],
  [[noNetwork()], '2 Fotos sind jetzt ein Dokument: „Scan“.'],
])('calls photos known that were so before the press, not by its first try %j', async (lost, text) => {
  const combine = vi.spyOn(filingApi, 'combine')
  lost.forEach((failure) => combine.mockRejectedValueOnce(failure))
  combine.mockResolvedValueOnce({ document: { id: 'd', title: 'Scan' }, duplicate: true } as never)
  const { add, combineAsOne } = await openScreen()
  await add(PHOTOS, 'camera')
  await combineAsOne()
  expect(useToast().toasts.at(-1)?.text).toBe(text)
})

it('files photos once when the answer got lost after their screen was left', async () => {
  const { add, combineAsOne, queue, leave, addFiles } = await openScreen()
  await add(PHOTOS, 'camera')
  const { promise, refuse } = lateAnswer<never>()
  const combine = vi.spyOn(filingApi, 'combine').mockReturnValueOnce(promise)
  combine.mockResolvedValueOnce({ document: { id: 'd', title: 'Scan' } } as never)
  const joining = combineAsOne()
  // The request is still open here, so leaving must not file anything: `combining` holds that back
  // until the repeat has succeeded and emptied the queue.
  await leave()
  refuse(noNetwork())
  await joining
  expect([queue.size, addFiles.mock.calls.length]).toEqual([0, 0])
})

// `calls` is both the expected number of requests and the switch between the cases. With 0 the
// session ends while the photos are still being joined in the queue, so no request goes out under
// the next session.
it.each([
  ['the screen is left', 2],
  ['the session ends meanwhile', 0],
])('has photos wait as one capture, as was chosen, when no answer comes and %s', async (_ending, calls) => {
  const combine = vi.spyOn(filingApi, 'combine').mockRejectedValue(noNetwork())
  const { add, combineAsOne, queue, leave, addFiles, release } = await openScreen()
  const owner = { userId: 'miriam', tenantId: 'firm' }
  setSessionOwner(owner)
  await add(PHOTOS, 'camera')
  const joining = combineAsOne()
  if (!calls) beginNextSession()
  await joining
  expect([...queue]).toEqual(['a.jpg + b.PNG']) // what the next start of the app finds
  if (calls) await leave()
  expect(release).toHaveBeenCalledExactlyOnceWith('a.jpg + b.PNG')
  const fields = expect.objectContaining({ capturedAt: expect.any(String) }) // the day on which deadlines begin
  expect(useOfflineStore().enqueue).toHaveBeenLastCalledWith(expect.objectContaining({ owner, fields }))
  expect([combine.mock.calls.length, addFiles.mock.calls.length]).toEqual([calls, 0])
})

it('gives photos back when their question was closed by a slip', async () => {
  const { add, combineAsk, combineOpen, addFiles, queue } = await openScreen()
  await add(PHOTOS, 'upload')
  combineOpen.value = false
  // Checked without waiting: closing has to clear the question and start the discards in the same
  // tick.
  expect([combineAsk.value, addFiles.mock.calls.length, queue.size]).toEqual([null, 0, 0])

  useToast().toasts.at(-1)?.action?.onClick()
  // Undo runs `add` again, which queues the photos before it asks, so the question comes back a
  // little later.
  await vi.waitFor(() => expect(combineAsk.value?.files).toEqual(PHOTOS))
})

it('gives scanned pages back to the scanner when their question was closed by a slip', async () => {
  const { add, combineOpen, addFiles, queue } = await openScreen()
  setSessionOwner({ userId: 'jonas', tenantId: 'firm' })
  await add(PHOTOS, 'camera')
  combineOpen.value = false
  // The pages are handed to the scanner before their queue entries are discarded, so an empty
  // queue means that they have arrived there.
  await vi.waitFor(() => expect(queue.size).toBe(0))
  const place = placeOfProject('project')
  expect(await leftPages()).toMatchObject(PHOTOS.map((original) => ({ original, place })))
  expect(addFiles).not.toHaveBeenCalled()
})

it('keeps the photos when the page of a guest Wi-Fi answers in place of the server', async () => {
  // The request itself succeeds, but its body is HTML. That has to count as a failure, or the
  // question would be closed and the photos dropped.
  vi.stubGlobal('fetch', async () => new Response('<html>Willkommen</html>'))
  const { add, combineAsOne, combineAsk } = await openScreen()
  await add(PHOTOS, 'camera')
  await combineAsOne()
  expect(combineAsk.value?.files).toEqual(PHOTOS)
})

it.each(['the picker is open', 'the question is open'])(
  'saves the photos for their owner when the session ends while %s',
  async (moment) => {
    const owner = { userId: 'miriam', tenantId: 'firm' }
    const { add, combineOpen, addFiles } = await openScreen()
    setSessionOwner(owner)

    // `add` notes the owner before it waits for the picker. Even a promise that is already
    // resolved continues only after the session has changed below, so the files must still go to
    // “miriam”.
    const underWay = add(Promise.resolve(PHOTOS), 'camera')
    if (moment !== 'the picker is open') await underWay
    beginNextSession()
    setSessionOwner({ userId: 'jonas', tenantId: 'firm' })
    await underWay

    expect(addFiles.mock.calls).toMatchObject([[PHOTOS, { source: 'camera' }, { owner }]])
    expect(combineOpen.value).toBe(false)
  },
)

it('uploads a share only when told to, and keeps what it could not save', async () => {
  const clear = vi.fn(async () => {})
  vi.mocked(readSharedFiles).mockResolvedValue({
    files: filesNamed('a.pdf', 'bad.pdf'),
    title: '',
    text: '',
    url: '',
    clear,
  })
  const screen = await openScreen('shared=1&caseId=project')
  await screen.takeShared()
  expect([screen.query(), screen.sharedTitle.value]).toEqual([
    { caseId: 'project' },
    '2 Dateien geteilt – hochladen?',
  ])
  expect(screen.addFiles).not.toHaveBeenCalled()

  await screen.acceptShared()
  // Only the file that failed stays on offer. The share is not cleared before nothing of it is
  // left or the user rejects it, and rejecting saves nothing again.
  expect(screen.shared.value?.files.map(({ name }) => name)).toEqual(['bad.pdf'])
  expect(clear).not.toHaveBeenCalled()

  await screen.rejectShared()
  expect([screen.shared.value, clear.mock.calls.length, screen.addFiles.mock.calls.length]).toEqual([
    null,
    1,
    1,
  ])
})

it('tells a guest that a share can’t be handed in, instead of asking', async () => {
  const clear = vi.fn(async () => {})
  const share = { files: filesNamed('a.pdf'), title: '', text: '', url: '', clear }
  vi.mocked(readSharedFiles).mockResolvedValue(share)
  const screen = await openScreen('shared=1')
  useAuthStore().user = { id: 'guest', name: 'Gast', email: '', role: 'guest' }
  await screen.takeShared()
  expect([screen.shared.value, useToast().toasts.at(-1)?.text]).toEqual([
    null,
    'Als Gast kannst Du nichts hochladen.',
  ])
  // The share is cleared although nothing was taken.
  expect(clear).toHaveBeenCalledOnce()
})

it('takes a share once when its screen is left and opened again before it is saved', async () => {
  const clear = vi.fn(async () => {})
  vi.mocked(readSharedFiles).mockResolvedValue({
    files: PHOTOS.slice(1),
    title: '',
    text: '',
    url: '',
    clear,
  })
  const { promise, give } = lateAnswer<File[]>()
  const first = await openScreen('shared=1')
  await first.takeShared()
  first.addFiles.mockReturnValue(promise)
  const saving = first.acceptShared()
  await first.leave()

  const second = await openScreen()
  await second.acceptShared()
  expect(second.addFiles).not.toHaveBeenCalled()
  give([])
  await saving
  expect(second.shared.value).toBeNull()
})

// Blanks before a line break and empty lines go, but the indent of “Leim kaufen” stays, since only
// the whole text is trimmed. The month counts from 0, so 2 is March, and the colon of the time
// becomes a hyphen in the file name.
it('writes a voice note without empty lines, and none of silence', async () => {
  const note = voiceNoteFile(' Fenster messen  \n\n Leim kaufen\n', new Date(2026, 2, 5, 9, 7))!
  expect(note.name).toBe('Sprachnotiz 05.03.2026 09-07.txt')
  expect(await note.text()).toBe(
    'Sprachnotiz vom 05.03.2026, 09:07 Uhr (diktiert)\n\nFenster messen\n Leim kaufen\n',
  )
  expect(voiceNoteFile(' \n \n')).toBeNull()
})
