/*
 * Runs the offline store against a fake server and an in-memory IndexedDB, and checks what
 * arrives, what stays on the device and what the user learns. A test opens one or more windows,
 * each a fresh Pinia over the same database, steers the server through `failures`, `during` and
 * `isUp`, and reads the result from `arrived`, the store or the database itself. Only `Date` is
 * faked: waiting periods pass through `passTime`, while promises and timers run for real, so
 * background passes have to be awaited with `vi.waitFor` or `settled`.
 */
import type { DocumentCaseRef } from '@vandrel/shared/wire/documents'
import 'fake-indexeddb/auto'
import { IDBFactory } from 'fake-indexeddb'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { nextTick, watch } from 'vue'
import { currentToken } from '@/api/client'
import { ApiError, unusableAnswer } from '@/api/errors'
import { transportError } from '@/api/exchange'
import type { UploadOptions } from '@/api/uploadDocument'
import { databaseQueueStore } from '@/offline/databaseQueueStore'
import { fakeLocks } from '@/testing/fakeLocks'
import { useAuthStore } from '../auth'
import { acceptConfirm, cancelConfirm, confirmState } from '../confirm'
import { useToast } from '../toasts'
import { useOfflineStore } from '.'

/**
 * The month counts from zero, so this is 4 May, 08:00 UTC. The clock stands there until a test
 * moves it.
 */
const START = Date.UTC(2026, 4, 4, 8)

/**
 * Status 0 stands for a request without an HTTP answer, and the code then tells why. Without a
 * code, 413 gives `http_413`. The message is the same for all, so tests can recognise a refusal by
 * its text.
 */
const refusal = (status: number, code = `http_${status}`) => new ApiError(status, code, 'Das geht nicht.')
const NO_ANSWER = refusal(0, 'network')
const BUSY = refusal(503, 'busy')

/**
 * The id is the one that tests push into `projects` to make the server file a paper under this
 * project.
 */
const KITCHEN: DocumentCaseRef = { id: 'open', kind: 'project', name: 'Küche', number: null }

/** Stands for the server: notes what arrives, and fails with what `failures` holds for the next uploads. */
function fakeServer() {
  // Entries read like `a.jpg by mia`: the token is the user's id, so each line also shows with
  // whose sign-in the file came.
  const arrived: string[] = []
  // Taken from the front, one for each upload that gets past `during`. An empty list and a `null`
  // entry both let the upload through.
  const failures: (Error | null)[] = []
  const projects: unknown[] = []
  // `upload` and `probe` read the hooks from this object at call time, so a test can replace
  // `during` or `isUp` even while an upload is under way.
  const server = {
    arrived,
    projects,
    failures,
    isUp: true,
    /** Runs while an upload is under way. */
    during: async (_signal?: AbortSignal | null): Promise<unknown> => undefined,
    async upload(file: File, fields: Record<string, unknown>, { signal }: UploadOptions) {
      // Read before `during`, so a user who signs in while the upload runs does not change whose
      // upload it was.
      const token = currentToken()
      // Comes before the failure is taken: if `during` throws, `failures` stays untouched and its
      // first entry waits for a later upload.
      await server.during(signal)
      const failure = failures.shift()
      if (failure) throw failure
      arrived.push(`${file.name} by ${token}`)
      // A `caseId` that is not in `projects` is no error here. The paper is accepted and the
      // answer names no project.
      const project = projects.includes(fields.caseId) ? KITCHEN : null
      return {
        document: { id: `doc-${fields.clientId}`, docType: 'rechnung', mime: file.type, case: project },
      }
    },
    probe: async () => server.isUp,
  }
  return server
}

let server: ReturnType<typeof fakeServer>
/**
 * Collects the stores of a test so that `afterEach` can stop them all. A helper that opens a store
 * has to add it here.
 */
let windows: ReturnType<typeof useOfflineStore>[] = []

const signIn = (userId = 'mia', tenantId = 'firm') =>
  useAuthStore().setSession({
    token: userId,
    user: { id: userId, name: userId, email: '', role: 'member', developer: false },
    tenant: { id: tenantId, name: tenantId, slug: tenantId, sandbox: false },
  })

/** Opens the app in a window of its own, with the device's database. */
async function openApp(userId = 'mia', tenantId = 'firm') {
  // A fresh Pinia gives a store with no memory of the earlier ones, which makes a second call in a
  // test either a restart or a second window. It has to be active before any store is used.
  setActivePinia(createPinia())
  await signIn(userId, tenantId)
  const store = useOfflineStore()
  windows.push(store)
  // The store keeps the very function passed as `upload`, so a spy on it must be set before this
  // call. `probe` is looked up at each call and can be spied on later. Without `watchNetwork`, the
  // store hears of network changes only through `setOnline`.
  await store.init({ upload: server.upload, probe: () => server.probe(), watchNetwork: false })
  return store
}

const photo = (name: string) => new File([`bytes of ${name}`], name, { type: 'image/jpeg' })

/**
 * When `flushing` turns false, callers that waited for the pass may still have steps to run. The
 * extra `setImmediate` lets those promise steps finish before a test checks that nothing more was
 * sent.
 */
const settled = (store: ReturnType<typeof useOfflineStore>) =>
  vi.waitFor(() => expect(store.flushing).toBe(false)).then(() => new Promise((done) => setImmediate(done)))

/**
 * Moves the clock but fires no timer, so a test has to start the next pass itself.
 */
const passTime = (ms: number) => vi.setSystemTime(Date.now() + ms)

beforeEach(() => {
  // With `setTimeout` and `setImmediate` faked too, `vi.waitFor`, `settled` and the database would
  // depend on someone moving the timers.
  vi.useFakeTimers({ toFake: ['Date'], now: START })
  // An empty database for each test, shared by all the windows opened within it.
  globalThis.indexedDB = new IDBFactory()
  server = fakeServer()
})

afterEach(() => {
  // Ends the stores first, so that no pass of an old window runs on into the next test and its new
  // server.
  windows.forEach((store) => store.dispose())
  windows = []
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

it('sends a capture and keeps nothing of it', async () => {
  const store = await openApp()
  const progress = vi.fn()
  const outcome = await store.capture(photo('a.jpg'), { source: 'camera' }, { onProgress: progress })

  // The fake server's answer has no `clientId` at its top level, so this also checks that one is
  // added on the way. `uploadQueued` relies on it to find an earlier answer in `lastUploaded`.
  expect(outcome).toMatchObject({ kind: 'uploaded', response: { clientId: outcome.clientId } })
  expect(server.arrived).toEqual(['a.jpg by mia'])
  expect([store.items, store.uploadedTick, store.lastUploaded.length]).toEqual([[], 1, 1])
  expect(await databaseQueueStore().all()).toEqual([])
})

it('ends the upload of a file that is discarded meanwhile', async () => {
  // The upload hangs until its signal aborts, then fails as a called-off request would.
  server.during = (signal) =>
    new Promise((_, reject) => signal?.addEventListener('abort', () => reject(transportError(false, signal))))
  const store = await openApp()
  const sending = store.capture(photo('a.jpg'))
  await vi.waitFor(() => expect(store.items[0]?.status).toBe('uploading'))
  // The expectation is attached before `discard` aborts the upload. Otherwise the rejection could
  // come while nobody handles it.
  await Promise.all([
    expect(sending).rejects.toMatchObject({ isAborted: true }),
    store.discard(store.items[0]!.clientId),
  ])
  expect([server.arrived, store.items]).toEqual([[], []])
})

it('brings what was captured without network to the server after a restart, each file once and in order', async () => {
  const cellar = await openApp()
  cellar.setOnline(false)
  for (const name of ['a.jpg', 'b.jpg', 'c.jpg']) {
    expect(await cellar.capture(photo(name))).toMatchObject({ kind: 'queued', reason: 'offline' })
    // The clock stands still by itself. Without this step all three captures would carry the same
    // time, and the order checked below would rest on nothing.
    passTime(1)
  }
  expect([cellar.pendingCount, server.arrived]).toEqual([3, []])
  const device = databaseQueueStore()
  const [first] = await device.all()
  // A record left at `uploading` has no sender any more. The next start must take it up again
  // instead of regarding it as being sent.
  await device.update({ ...first!, status: 'uploading' }) // the app was killed while it sent this one

  const office = await openApp()
  await vi.waitFor(() => expect(office.items).toEqual([]))
  expect(server.arrived).toEqual(['a.jpg by mia', 'b.jpg by mia', 'c.jpg by mia'])
})

// Of the three uploads, `''` asks for no project and `open` gets one. Only `closed` asks for a
// project and comes back without it, so exactly one toast is expected.
it('says when a paper had to do without its project, which was closed meanwhile', async () => {
  const store = await openApp()
  const { toasts } = useToast()
  server.projects.push('open')
  for (const caseId of ['', 'open', 'closed']) await store.capture(photo('a.jpg'), { caseId })
  expect(toasts).toMatchObject([{ text: expect.stringContaining('Ohne Projekt abgelegt') }])
})

describe('a waiting user', () => {
  // A 413 is final, and a file from elsewhere would leave the queue. These two sources have no
  // other copy, so `uploadQueued` throws the error but keeps the record as failed.
  it.each(['camera', 'voice'] as const)('keeps what the %s took and the server refuses', async (source) => {
    const store = await openApp()
    server.failures.push(refusal(413))
    await expect(store.capture(photo('scan.jpg'), { source })).rejects.toThrow('Das geht nicht.')
    expect(store.items).toMatchObject([{ fileName: 'scan.jpg', status: 'failed' }])
  })

  // Each row holds the failure, what the caller gets and how many records stay on the device. A
  // string is the message of a thrown error, an object the returned outcome. The last three rows
  // belong together: the code `aborted` counts as called off with status 0 only, while a 503 with
  // that code or an `AbortError` of the database leaves the file queued for another try.
  it.each([
    ['no answer', NO_ANSWER, { kind: 'queued', reason: 'network' }, 1],
    ['a busy server', BUSY, { kind: 'queued', reason: 'server' }, 1],
    ['an ended session', refusal(401), 'Das geht nicht.', 1],
    ['a setup to finish first', refusal(403, 'setup_required'), 'Das geht nicht.', 1],
    ['a file that is refused', refusal(415), 'Das geht nicht.', 0],
    ['an upload called off', refusal(0, 'aborted'), 'Das geht nicht.', 0],
    ['a server that gave up', refusal(503, 'aborted'), { reason: 'server' }, 1],
    [
      'an abort of the database, which is none of the user',
      new DOMException('', 'AbortError'),
      { reason: 'server' },
      1,
    ],
  ])('learns of %s', async (_case, failure, expected, left) => {
    const store = await openApp()
    server.failures.push(failure)
    // Turns a rejection into its message, so rows that throw and rows that return can share the
    // checks below.
    const outcome = await store.capture(photo('a.jpg')).catch((error: Error) => error.message)
    if (typeof expected === 'string') expect(outcome).toBe(expected)
    else expect(outcome).toMatchObject(expected)
    expect(await databaseQueueStore().all()).toHaveLength(left)
  })

  it('shares the file with a pass that is already sending it', async () => {
    const store = await openApp()
    const clientId = await store.enqueue({ blob: photo('a.jpg') })
    server.during = async () => {
      // Makes the hook work once: uploads after this one pass straight through.
      server.during = async () => {}
      // The pass holds the claim on this file, so the waiting user is told `queued` instead of
      // starting a second upload.
      expect(await store.uploadQueued(clientId)).toMatchObject({ kind: 'queued', reason: 'network' })
    }
    await store.flush()
    // The record has left the queue by now, and the answer comes from `lastUploaded`. An id found
    // in neither place gives `missing`.
    expect(await store.uploadQueued(clientId)).toMatchObject({ kind: 'uploaded', clientId })
    await expect(store.uploadQueued('never there')).rejects.toMatchObject({ code: 'missing' })
    expect(server.arrived).toHaveLength(1)
  })
})

describe('a pass', () => {
  it('puts a file aside after the sixth failure of the server, and counts nothing else', async () => {
    const store = await openApp()
    // Only the `BUSY` answers count. The silent server and the ended session leave the number at
    // 2, so after seven passes it is 5, and one more `BUSY` makes six.
    server.failures.push(BUSY, BUSY, NO_ANSWER, refusal(401), BUSY, BUSY, BUSY)
    await store.enqueue({ blob: photo('a.jpg') })
    const attempts: number[] = []
    while (server.failures.length > 0) {
      await store.flush({ force: true })
      attempts.push(store.items[0]!.attempts)
      passTime(900_000)
    }
    expect(attempts).toEqual([1, 2, 2, 2, 3, 4, 5])

    server.failures.push(BUSY)
    await store.flush()
    expect(store.items[0]).toMatchObject({ status: 'failed', attempts: 6, lastError: 'Das geht nicht.' })
    passTime(900_000)
    // Even `force` passes over a failed file, since it brings forward pending ones only.
    // `retryAll` sets it back to pending with no attempts, and then it goes out.
    await store.flush({ force: true })
    expect([store.failedCount, store.pendingCount, server.arrived]).toEqual([1, 0, []])

    await store.retryAll()
    await vi.waitFor(() => expect(server.arrived).toHaveLength(1))
  })

  // These failures come from the line or from something in front of the server. None may count
  // towards the six that put a file aside.
  it.each([
    ['on a line that only stalls', refusal(0, 'timeout')],
    ['in the Wi-Fi of a hotel, whose own page answers', unusableAnswer()],
    ['while the server restarts behind its proxy', refusal(502)],
  ])('never gives up a file %s', async (_case, failure) => {
    const store = await openApp()
    server.during = async () => {
      if (!server.isUp) throw failure
    }
    server.failures.push(BUSY) // the first answer of the server's own
    await store.enqueue({ blob: photo('a.jpg') })
    // Passes 0 to 7 meet the outage. `during` throws before `failures` is read, so `BUSY` is still
    // there for pass 8, and pass 9 delivers the file.
    for (let pass = 0; pass < 10; pass++) {
      server.isUp = pass >= 8
      await store.flush()
      passTime(900_000)
    }
    expect([store.failedCount, server.arrived]).toEqual([0, ['a.jpg by mia']])
  })

  it.each([{ zoneId: 'talks' }, { folderId: 'talks' }])(
    'brings a file whose place is gone to the inbox, where others look, only on the user’s word: %o',
    async (place) => {
      // Has to stand before `openApp`, which hands the function itself to the store.
      const upload = vi.spyOn(server, 'upload')
      const store = await openApp()
      server.failures.push(refusal(404))
      await expect(store.capture(photo('a.jpg'), { source: 'upload', ...place })).rejects.toThrow()

      // Not awaited here: `retryAll` ends only after the dialog is answered, which happens below.
      const denied = store.retryAll()
      await vi.waitFor(() => expect(confirmState.current?.request.details).toEqual(['a.jpg']))
      cancelConfirm()
      await denied
      await settled(store)
      // The one call is the first, refused upload. After a no, the record is left as it was,
      // failed and with its place marked as gone.
      expect([upload.mock.calls.length, store.failedCount]).toEqual([1, 1])

      const allowed = store.retryAll()
      await vi.waitFor(() => expect(confirmState.current).not.toBeNull())
      await acceptConfirm()
      await allowed
      await vi.waitFor(() => expect(server.arrived).toEqual(['a.jpg by mia']))
      // The second argument holds the fields as sent: both places are cleared, whichever of them
      // the file had.
      expect(upload.mock.lastCall![1]).toMatchObject({ zoneId: null, folderId: null })
    },
  )

  // The wait is 5 seconds after the first failure and 15 after the second. Each is tested one
  // millisecond early and then on time: at 4999 the second `BUSY` is still unused, at 5000 it is
  // taken.
  it('waits longer after each failure of the server', async () => {
    const store = await openApp()
    server.failures.push(BUSY, BUSY)
    await store.enqueue({ blob: photo('a.jpg') })
    await store.flush()
    passTime(4999)
    await store.flush()
    expect(server.failures).toHaveLength(1)
    passTime(1)
    await store.flush()
    passTime(14_999)
    await store.flush()
    expect(server.arrived).toHaveLength(0)
    passTime(1)
    await store.flush()
    expect(server.arrived).toHaveLength(1)
  })

  it('sends at once what waits for a later attempt when the user asks for it, not when the network is back', async () => {
    const store = await openApp()
    server.failures.push(BUSY)
    await store.capture(photo('a.jpg'))
    // `setOnline` starts a forced pass too, but leaves `nextTryAt` alone, so the file goes on
    // waiting. The store's public `flush` with `force` first sets that time to now.
    store.setOnline(true)
    await settled(store)
    expect(server.arrived).toEqual([])
    await store.flush({ force: true })
    expect(server.arrived).toHaveLength(1)
  })

  // After no answer, nothing is sent or asked for 15 seconds. Then a probe goes first, and a
  // failed one starts another 15 seconds. `b.jpg` would have been accepted at once, so the empty
  // `arrived` shows that the first silence ended the whole pass.
  it('leaves a silent server in peace and asks before it sends again', async () => {
    const store = await openApp()
    const probe = vi.spyOn(server, 'probe')
    server.failures.push(NO_ANSWER)
    server.isUp = false
    for (const name of ['a.jpg', 'b.jpg']) await store.enqueue({ blob: photo(name) })
    await store.flush()
    passTime(14_999)
    await store.flush()
    expect(probe).not.toHaveBeenCalled()
    passTime(1)
    await store.flush()
    passTime(14_999)
    await store.flush()
    expect([probe.mock.calls.length, server.arrived]).toEqual([1, []])

    server.isUp = true
    passTime(1)
    await store.flush()
    expect(server.arrived).toHaveLength(2)
  })

  it('leaves reserved files to their screen until that releases them', async () => {
    const store = await openApp()
    const clientId = await store.enqueue({ blob: photo('a.jpg'), reserve: true })
    // Not even a forced pass takes a reserved file, as its screen is still going to upload or
    // release it.
    await store.flush({ force: true })
    expect(server.arrived).toEqual([])
    store.release(clientId)
    await vi.waitFor(() => expect(server.arrived).toHaveLength(1))
  })

  it('is followed by the one that the user asked for meanwhile', async () => {
    const store = await openApp()
    await store.enqueue({ blob: photo('a.jpg') })
    server.failures.push(NO_ANSWER)
    server.during = async () => {
      server.during = async () => {}
      // The running upload waits for this call, so a forced flush during a pass must return
      // without waiting for that pass, or both would hang. The clock does not move, so the second
      // pass also has to ignore the pause after a silent server.
      await store.flush({ force: true })
    }
    await store.flush()
    expect(server.arrived).toHaveLength(1)
  })
})

it('sends each file from one window only, and both windows see it go', async () => {
  // Keeps the rest of `navigator` through the prototype and replaces just `locks`, through which
  // both windows see each other's claims.
  vi.stubGlobal('navigator', Object.create(navigator, { locks: { value: fakeLocks() } }))
  const one = await openApp()
  one.setOnline(false)
  for (const name of ['a.jpg', 'b.jpg', 'c.jpg']) await one.capture(photo(name))
  // Real milliseconds, long enough for the uploads of the two windows to overlap.
  server.during = () => new Promise((done) => setTimeout(done, 20))
  const other = await openApp()
  one.setOnline(true)

  await vi.waitFor(() => expect([one.items, other.items]).toEqual([[], []]))
  // Sorted, because which window gets which file is left open. A file sent twice would still show
  // as an extra entry.
  expect(server.arrived.toSorted()).toEqual(['a.jpg by mia', 'b.jpg by mia', 'c.jpg by mia'])
})

describe('on a shared device', () => {
  // The last column is the count told while the other session is open: files of another user are
  // not mentioned, those of the same user in another firm are. After the logout both cases give 1.
  it.each([
    ['another user', 'tom', 'firm', 0],
    ['another firm of the same user', 'mia', 'private', 1],
  ])('keeps files from %s until their owner is back', async (_case, userId, tenantId, told) => {
    const store = await openApp()
    store.setOnline(false)
    await store.capture(photo('a.jpg'))
    await signIn(userId, tenantId)
    await vi.waitFor(() => expect(store.items).toEqual([]))
    store.setOnline(true)
    await settled(store)
    expect(server.arrived).toEqual([])
    expect(await store.countForOtherFirms()).toBe(told)
    await useAuthStore().logout() // perhaps for good: the sign-in screen tells of it
    expect(await store.countForOtherFirms()).toBe(1)

    await signIn()
    await vi.waitFor(() => expect(server.arrived).toEqual(['a.jpg by mia']))
  })

  // The answer to the first upload comes when Tom is already signed in. It must neither mark that
  // file as failed nor let the pass go on to `b.jpg` with his token.
  it('ends a pass when somebody else signs in, and blames no file for it', async () => {
    const store = await openApp()
    store.setOnline(false)
    for (const name of ['a.jpg', 'b.jpg']) {
      await store.capture(photo(name))
      passTime(1)
    }
    server.failures.push(refusal(404)) // the other user has no such upload
    server.during = async () => {
      server.during = async () => {}
      await signIn('tom')
    }
    store.setOnline(true)
    await vi.waitFor(() => expect(server.failures).toEqual([]))
    await settled(store)
    expect([server.arrived, store.items, store.lastUploaded]).toEqual([[], [], []])
    // Read from the database, since the store shows Tom none of these records.
    expect((await databaseQueueStore().all()).map(({ status }) => status)).toEqual(['pending', 'pending'])

    await signIn()
    await vi.waitFor(() => expect(server.arrived).toEqual(['a.jpg by mia', 'b.jpg by mia']))
  })

  // The same abort removes the file in the table above, where the session goes on. Here the logout
  // has ended the session before the failure arrives, so the file stays for its owner.
  it('keeps a file whose screen aborts the upload as the logout closes it', async () => {
    const store = await openApp()
    server.failures.push(refusal(0, 'aborted'))
    server.during = () => useAuthStore().logout()
    await expect(store.capture(photo('a.jpg'))).rejects.toMatchObject({ code: 'aborted' })
    expect(await databaseQueueStore().all()).toMatchObject([{ ownerId: 'mia', status: 'pending' }])
  })

  it('saves a file for its owner though another user has come meanwhile', async () => {
    const store = await openApp('tom')
    await store.enqueue({ blob: photo('a.jpg'), owner: { userId: 'mia', tenantId: 'firm' } })
    await store.flush({ force: true })
    expect([store.items, server.arrived]).toEqual([[], []])

    await signIn()
    await vi.waitFor(() => expect(server.arrived).toEqual(['a.jpg by mia']))
  })

  it('never sends a file with the sign-in of somebody else', async () => {
    const store = await openApp()
    const clientId = await store.enqueue({ blob: photo('a.jpg') })
    // Switches the user at the moment the file is marked as uploading, just before it is sent. The
    // watcher has to be `sync`: a deferred one might run only after the upload has begun. No
    // failure is queued on the server, so the 401 must come from the store's side.
    const changeOver = ([item]: typeof store.items) => item?.status === 'uploading' && void signIn('tom')
    watch(() => store.items, changeOver, { flush: 'sync' })
    await expect(store.uploadQueued(clientId)).rejects.toMatchObject({ status: 401 })
    expect(server.arrived).toEqual([])
  })

  it('gives files to their owner when the device knew only that somebody is signed in', async () => {
    const store = await openApp()
    store.setOnline(false)
    const auth = useAuthStore()
    const { user } = auth
    // The session goes on without a known user, so the capture is saved without an owner. When the
    // name returns, the store's watcher sees a user where there was none and adopts such files.
    auth.user = null
    await store.capture(photo('a.jpg'))
    auth.user = user
    await vi.waitFor(async () => expect((await databaseQueueStore().all())[0]?.ownerId).toBe('mia'))
    store.setOnline(true)
    await vi.waitFor(() => expect(server.arrived).toHaveLength(1))
  })

  it('gives them also the file that is being sent when the server tells their name', async () => {
    const store = await openApp()
    const auth = useAuthStore()
    const { user } = auth
    auth.user = null
    // Gives the watcher time to see the missing user. Set back within the same tick, the name
    // would look unchanged and nothing would be adopted.
    await settled(store)
    server.during = async () => {
      server.during = async () => {}
      auth.user = user
      // Lets the watcher adopt the file while it is still being sent. The failure that follows is
      // written to the same record and must not take the new owner away again, which
      // `pendingCount` shows.
      await nextTick()
    }
    server.failures.push(NO_ANSWER)
    expect(await store.capture(photo('a.jpg'))).toMatchObject({ kind: 'queued', reason: 'network' })
    expect(store.pendingCount).toBe(1)
    void store.flush({ force: true })
    await vi.waitFor(() => expect(server.arrived).toEqual(['a.jpg by mia']))
  })

  it('takes records of an earlier version, which know no firm, as those of the current one', async () => {
    const store = await openApp()
    store.setOnline(false)
    await store.capture(photo('a.jpg'))
    const device = databaseQueueStore()
    // Takes the firm out of the stored record and writes the rest back, so the device holds a
    // record without `tenantId`.
    const [{ tenantId: _unknown, ...record }] = (await device.all()) as [
      Awaited<ReturnType<typeof device.all>>[0],
    ]
    await device.update(record)
    store.setOnline(true)
    await vi.waitFor(() => expect(server.arrived).toHaveLength(1))
  })
})

describe('on a failing device', () => {
  const broken = async () => Promise.reject(new DOMException('', 'QuotaExceededError'))

  async function openOn(store: object) {
    setActivePinia(createPinia())
    await signIn()
    const offline = useOfflineStore()
    windows.push(offline)
    // Lays the failing methods over a working store, so a test breaks exactly the ones it names.
    const whole = { ...databaseQueueStore(), ...store }
    await offline.init({ store: whole, upload: server.upload, probe: server.probe, watchNetwork: false })
    return offline
  }

  it('holds a file in memory, says so, and still sends it', async () => {
    const store = await openOn({ add: broken })
    store.setOnline(false)
    await store.capture(photo('a.jpg'))
    expect([store.storageDegraded, store.pendingCount]).toEqual([true, 1])
    store.setOnline(true)
    await vi.waitFor(() => expect(server.arrived).toHaveLength(1))
  })

  // The record can be neither deleted nor marked as sent, so the device still holds it. The store
  // has to remember the upload itself, or the second pass would send the file again.
  it('sends a file once even when it can not be removed', async () => {
    const store = await openOn({ delete: broken, update: broken })
    await store.capture(photo('a.jpg'))
    await store.flush({ force: true })
    expect([server.arrived.length, store.items]).toEqual([1, []])
  })

  it('asks again before it gives the device up', async () => {
    const { all } = databaseQueueStore()
    // Only the first read fails. The capture must then be found in the real database, which shows
    // that one failure did not move the queue into memory.
    const store = await openOn({ all: vi.fn(all).mockImplementationOnce(broken) })
    store.setOnline(false)
    await store.capture(photo('a.jpg'))
    expect(await databaseQueueStore().all()).toHaveLength(1)
  })

  it('works from memory when the queue can not be read', async () => {
    const store = await openOn({ all: broken, add: broken })
    store.setOnline(false)
    await store.capture(photo('a.jpg'))
    // The file is held in memory here too, but a queue that can't be read at all does not set
    // `storageDegraded`, unlike the failed write above.
    expect([store.pendingCount, store.storageDegraded]).toEqual([1, false])
  })
})
