/*
 * Drives the capture store through adding, saving, uploading, reading and removing files, while
 * fakes stand in for the device's queue, the document requests and the task count, and fake timers
 * for the clock. A test adds files whose names choose what the fakes do, lets time pass, then
 * looks at the stages of the items or at the calls noted in `steps`. What the server says of a
 * document is set in `statuses`; without an entry it is still being read.
 */
import type { DocumentStatus, UploadAnswer } from '@vandrel/shared/wire/documents'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { beginNextSession, setSessionOwner } from '@/api/session'
import { api } from '@/api/tables/api'
import type { CaptureSummary } from '@/offline/captureSummary'
import { acceptConfirm } from '@/stores/confirm'
import { useDocumentsStore } from '@/stores/documents'
import { useOfflineStore } from '@/stores/offline'
import { useShellStore } from '@/stores/shell/shell'
import { useToast } from '@/stores/toasts'
import { documentDetail, documentSummary } from '@/testing/documents'
import { noNetwork } from '@/testing/failures'
import { captorNow } from './captureItem'
import { useCaptureItems } from './captureItems'
import { READING_MAX_ERRORS, READING_MAX_MS, READING_POLL_MS } from './readingPoller'

let steps: string[]
let statuses: Record<string, DocumentStatus>

const answerFor = (id: string): UploadAnswer => ({
  clientId: id,
  document: documentSummary(id),
  duplicate: false,
})
const add = (...names: string[]) =>
  useCaptureItems().addFiles(
    names.map((name) => new File([name], name)),
    { source: 'upload' },
  )
/**
 * Keyed by name, so two files of the same name would show as one. The keys come in the order of
 * the items, newest first.
 */
const stages = () =>
  Object.fromEntries(useCaptureItems().items.map(({ fileName, stage }) => [fileName, stage]))
/**
 * Even with 0 ms pending promises get to run, which is enough for saves and uploads that no timer
 * holds up.
 */
const wait = (ms = 0) => vi.advanceTimersByTimeAsync(ms)

/** A file's name is its id in the queue and on the server, and tells the queue what to do with it. */
beforeEach(() => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  steps = []
  statuses = {}
  const offline = useOfflineStore()
  vi.spyOn(offline, 'release').mockImplementation((name) => void steps.push(`release ${name}`))
  vi.spyOn(offline, 'enqueue').mockImplementation(async ({ fileName = '', reserve }) => {
    if (fileName === 'unreadable') throw new DOMException('', 'NotReadableError')
    if (fileName === 'logout') beginNextSession()
    steps.push(`${reserve ? 'reserve' : 'save'} ${fileName}`)
    return fileName
  })
  vi.spyOn(offline, 'uploadQueued').mockImplementation(async (clientId) => {
    steps.push(`send ${clientId}`)
    if (clientId === 'slow') await new Promise((resolve) => setTimeout(resolve, 1000))
    if (clientId === 'huge') throw new ApiError(413, 'too_large', 'Zu groß.')
    if (!clientId.startsWith('late')) return { kind: 'uploaded', clientId, response: answerFor(clientId) }
    // The record has to be there before the answer: right after it the store compares its queued
    // items with the queue, and one with neither a record nor an upload since then would be
    // removed as discarded.
    offline.items = [...offline.items, { clientId } as CaptureSummary]
    return { kind: 'queued', clientId, reason: 'offline' }
  })
  vi.spyOn(useDocumentsStore(), 'loadDetail').mockImplementation(async (id) => {
    if (id === 'unreachable') throw noNetwork()
    if (id === 'deleted') throw new ApiError(404, 'not_found', 'Weg.')
    return documentDetail(id, { status: statuses[id] ?? 'processing' })
  })
  vi.spyOn(api.tasks, 'count').mockImplementation(async () => {
    return {
      open: 0,
      needsReview: Object.values(statuses).filter((status) => status === 'needs_review').length,
    }
  })
})
afterEach(() => {
  // Makes the store drop its items and the poller its readings, so that nothing is followed into
  // the next test.
  beginNextSession()
  setSessionOwner(null)
  vi.useRealTimers()
  vi.restoreAllMocks()
})

it('saves on while an upload takes its time, uploads in order, and gives back what it could not save', async () => {
  const unsaved = await add('slow', 'unreadable', 'huge', '')
  expect(unsaved.map(({ name }) => name)).toEqual(['unreadable'])
  // The fake never reports progress, so a file stays at `waiting` during its upload too.
  expect(stages()).toEqual({ slow: 'waiting', unreadable: 'failed', huge: 'waiting', Erfassung: 'waiting' })

  await wait(1000)
  expect(steps.filter((step) => step.startsWith('send'))).toEqual([
    'send slow',
    'send huge',
    'send Erfassung',
  ])
  expect(stages()).toMatchObject({ slow: 'reading', huge: 'failed', Erfassung: 'reading' })
  expect(useCaptureItems()).toMatchObject({ active: 2, finished: 2 })
})

it('asks only for the documents that have left the list of those being read, and not for ever', async () => {
  const list = vi
    .spyOn(api.documents, 'list')
    .mockResolvedValue({ items: ['a', 'b'].map((id) => documentSummary(id)) } as never)
  await add('a', 'b', 'c')
  await wait()
  statuses.c = 'filed'
  const loadDetail = vi.mocked(useDocumentsStore().loadDetail).mockClear()
  await wait(READING_POLL_MS)
  expect(loadDetail.mock.calls).toEqual([['c', { force: true }]])
  expect(stages()).toEqual({ a: 'reading', b: 'reading', c: 'done' })

  // `a` and `b` never leave the list, so only the time limit ends them: with the 1,500 ms from
  // above 601,500 have passed, more than the allowed 600,000.
  await wait(READING_MAX_MS)
  expect(useCaptureItems().active).toBe(0)
  list.mockClear()
  await wait(10 * READING_POLL_MS)
  expect(list).not.toHaveBeenCalled()
})

it('goes on with the others when one was deleted meanwhile', async () => {
  vi.spyOn(api.documents, 'list').mockResolvedValue({ items: [documentSummary('a')] } as never)
  await add('a', 'deleted')
  // One pass longer than it takes to give up: if the 404 counted as a failed pass, `a` would have
  // ended with a notice by now.
  await wait((READING_MAX_ERRORS + 1) * READING_POLL_MS)
  expect(stages()).toEqual({ a: 'reading', deleted: 'done' })
})

it('counts a document that waits for a review as soon as it is read', async () => {
  await add('doubtful')
  await wait()
  statuses.doubtful = 'needs_review'
  await wait(2 * READING_POLL_MS)
  expect(useShellStore().needsReview).toBe(1)
})

it('gives up with a notice when the server stays silent', async () => {
  await add('unreachable')
  // The request right after the upload fails too but isn't counted. Seven failed passes leave the
  // item alone, the eighth ends it.
  await wait((READING_MAX_ERRORS - 1) * READING_POLL_MS)
  expect(stages()).toEqual({ unreachable: 'reading' })
  await wait(READING_POLL_MS)
  expect(useCaptureItems().items).toMatchObject([
    { stage: 'done', error: expect.stringContaining('trotzdem gespeichert') },
  ])
})

it('takes up what the queue sent later, and does not call a discarded file sent', async () => {
  await add('late-sent', 'late-discarded', 'late-still')
  await wait()
  const offline = useOfflineStore()
  offline.lastUploaded = [answerFor('late-sent')]
  // One upload since the items were queued, so only the newest answer is looked at. It belongs to
  // `late-sent`, and `late-discarded` is removed.
  offline.uploadedTick += 1
  offline.items = offline.items.slice(2)
  await wait()
  expect(stages()).toEqual({ 'late-sent': 'reading', 'late-still': 'queued' })
})

it('gives the project that is chosen later to what is saved by then, and to what could not be sent at that moment', async () => {
  const addFields = vi.spyOn(useOfflineStore(), 'addFields').mockResolvedValue()
  await add('sent')
  await wait()
  const saving = add('slow', 'late')
  useCaptureItems().chooseCase('kitchen')
  await saving
  await wait(1000)
  const asked = addFields.mock.calls.map(([name, { caseId }]) => `${name} ${caseId}`)
  // `sent` has its document already and gets nothing. The others get the project just before their
  // upload, and `late` once more when its record turns up in the queue without one.
  expect(asked).toEqual(['slow kitchen', 'late kitchen', 'late kitchen'])
})

it('gives the first project that is chosen to what is just being sent in vain, and none to what lies in a zone', async () => {
  const offline = useOfflineStore()
  const captures = useCaptureItems()
  const addFields = vi.spyOn(offline, 'addFields').mockResolvedValue()
  await add('late')
  await captures.addFiles([new File(['x'], 'late-zone')], { source: 'upload', zoneId: 'receipts' })
  await wait()
  const show = (status: CaptureSummary['status']) =>
    (offline.items = ['late', 'late-zone'].map((clientId) => ({ clientId, status }) as CaptureSummary))
  show('uploading')
  captures.chooseCase('kitchen')
  captures.chooseCase('bath')
  await wait()
  addFields.mockClear()
  // Once the record is no longer `uploading`, the watcher over the queue hands over the project
  // again, still the first choice. `late-zone` was given none, because it had its place from the
  // start.
  show('pending')
  await wait()
  expect(addFields.mock.calls).toEqual([['late', { caseId: 'kitchen' }]])
})

it('does not call a discarded file sent after more uploads than the queue remembers', async () => {
  await add('late-discarded')
  await wait()
  const offline = useOfflineStore()
  offline.lastUploaded = Array.from({ length: 20 }, (_, index) => answerFor(`other-${index}`))
  // 25 uploads, but only 20 answers to look through. Each of them names another file, so none can
  // belong to this one; an answer without a client id would have kept the item listed.
  offline.uploadedTick += 25
  offline.items = []
  await wait()
  expect(stages()).toEqual({})
})

it('saves for their owner the files that a logout overtakes, and shows none to the next user', async () => {
  const owner = { userId: 'miriam', tenantId: 'firm' }
  setSessionOwner(owner)
  const captor = captorNow()
  await add('logout', 'next')
  setSessionOwner({ userId: 'jonas', tenantId: 'firm' })
  // The captor from before the logout goes along, so the file is saved for the first owner while
  // its row is taken out at once.
  await useCaptureItems().addFiles([new File(['x'], 'picked-late')], { source: 'camera' }, captor)
  await wait()
  expect(vi.mocked(useOfflineStore().enqueue).mock.calls).toMatchObject(Array(3).fill([{ owner }]))
  // `logout` is not yet `waiting` when the session ends, so its release comes from the save, which
  // finds the item gone from the list.
  expect(steps.filter((step) => !step.startsWith('reserve'))).toEqual([
    'release logout',
    'release next',
    'release picked-late',
  ])
  expect(stages()).toEqual({})
})

it('leaves what is saved to the queue at logout, and saves nothing more when its owner is not known', async () => {
  // No owner is set here. `slow` and `second` are released as the session ends, `logout` after its
  // save; `never` comes later and is skipped, since it would be stamped with the wrong owner.
  await add('slow', 'second', 'logout', 'never')
  await wait(1000)
  expect(stages()).toEqual({})
  expect(steps).toEqual(expect.arrayContaining(['release second', 'release logout']))
  expect(steps.filter((step) => /never|send (second|logout)/.test(step))).toEqual([])
})

it('drops only what has arrived, the oldest first, to stay at 30, and tells of a refused file until that is read', async () => {
  Object.assign(statuses, { read: 'filed', 'read-too': 'filed' })
  await add('huge', 'read', 'read-too', ...Array.from({ length: 27 }, (_, index) => `late-${index}`))
  await wait()
  await add('late-a')
  // The 31st item pushes out `read`, the older of the two that are done, though `huge` is older
  // still.
  expect(Object.keys(stages()).slice(-2)).toEqual(['read-too', 'huge'])
  await add('late-b', 'late-c')
  expect(stages()).toMatchObject({ huge: 'failed' })
  // 32 items less `read-too`, the last one that was done: the limit gives way, because queued and
  // failed items aren't dropped.
  expect(useCaptureItems().items).toHaveLength(31)
  expect(useToast().toasts).toMatchObject([{ text: 'huge: Zu groß.', duration: 0 }])
})

it.each([
  ['takes a refused photo out of the queue with its row', 'failed', 1],
  ['leaves one there that waits for a sign-in', 'pending', 0],
] as const)('%s', async (_case, status, calls) => {
  const discard = vi.spyOn(useOfflineStore(), 'discard').mockResolvedValue()
  await add('huge')
  await wait()
  useOfflineStore().items = [{ clientId: 'huge', status } as CaptureSummary]
  // Not awaited yet, since with a `failed` record it waits for the confirmation below.
  const discarding = useCaptureItems().discard(useCaptureItems().items[0]!.id)
  if (calls > 0) expect(useCaptureItems().items).toHaveLength(1) // a slip of the thumb asks first
  await acceptConfirm()
  await discarding
  expect([useCaptureItems().items.length, discard.mock.calls.length]).toEqual([0, calls])
})
