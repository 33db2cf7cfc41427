/*
 * Runs the outbox of filled-in forms against the browser's text storage and an IndexedDB in
 * memory, which is imported first so that it exists when the outbox module sets up its database.
 * The tests follow an entry from being added to being sent, given up or brought back, and check
 * that it stays with its owner. One outbox serves them all; it reads the storage anew on each
 * call, so clearing that storage empties it between tests.
 */
import 'fake-indexeddb/auto'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { beginNextSession, setSessionOwner } from '@/api/session'
import { getFormOutbox } from './formOutbox'

const outbox = getFormOutbox()
const entry = (id: string) => ({ id, formId: 'urlaub', formName: 'Urlaubsantrag', caseId: null, data: {} })
const signIn = (userId: string, tenantId = 'firm') => setSessionOwner({ userId, tenantId })
const refusal = (status: number) => new ApiError(status, `http_${status}`, 'Das ging nicht.')
const ids = () => outbox.list().map(({ id }) => id)

beforeEach(() => {
  localStorage.clear()
  signIn('anna')
})
afterEach(() => vi.unstubAllGlobals())

it('keeps a form for its owner alone, in whose name it was begun', async () => {
  outbox.add(entry('krank'))
  // An entry that names its `userId` keeps that owner, although Anna is signed in when it is
  // added.
  outbox.add({ ...entry('von Ben'), userId: 'ben', tenantId: 'firm' }) // his session ended before the answer came
  signIn('ben')
  expect(ids()).toEqual(['von Ben'])
  const send = vi.fn().mockResolvedValue(null)
  expect(await outbox.flush(send)).toEqual({ sent: 1, failed: 0, offline: false })
  signIn('anna', 'another firm')
  expect(outbox.count()).toBe(0)
  signIn('anna')
  expect(ids()).toEqual(['krank'])
})

it('says when the device has no room, and keeps what it has', () => {
  outbox.add(entry('a'))
  const { getItem } = localStorage
  // Only writing fails. Reading still goes to the real storage, so the list shows what was kept
  // before.
  vi.stubGlobal('localStorage', {
    getItem: getItem.bind(localStorage),
    setItem() {
      throw new DOMException('full', 'QuotaExceededError')
    },
  })
  expect([outbox.add(entry('b')), ids()]).toEqual([false, ['a']])
})

it.each([
  ['a lost line', new ApiError(0, 'network', 'Kein Netz.')],
  ['a second factor to set up first', new ApiError(403, 'setup_required', '…')],
])('stops at %s without an attempt, and once for two callers', async (_case, failure) => {
  for (const id of ['a', 'b', 'c']) outbox.add(entry(id))
  const send = vi.fn().mockResolvedValueOnce(null).mockRejectedValue(failure)
  // The second caller joins the flush that is running and gets its result with `sent` set to 0, so
  // the same form is not announced twice.
  expect(await Promise.all([outbox.flush(send), outbox.flush(send)])).toEqual([
    { sent: 1, failed: 0, offline: true },
    { sent: 0, failed: 0, offline: true },
  ])
  // Form b met the failure and c was not tried. Neither loses one of its attempts, since the
  // server has refused nothing.
  expect(outbox.list()).toMatchObject([
    { id: 'b', attempts: 0 },
    { id: 'c', attempts: 0 },
  ])
})

it('sends nothing more once somebody else is signed in', async () => {
  outbox.add(entry('a'))
  outbox.add(entry('b'))
  // The session changes while a is on its way. It is still removed once sent, whereas b meets the
  // session check before its turn and stays for Anna.
  const send = vi.fn(async () => {
    beginNextSession()
    signIn('ben')
  })
  await outbox.flush(send)
  signIn('anna')
  expect(ids()).toEqual(['b'])
})

// A final refusal sets the attempts to 8 at once, so the form is sent a single time. The others
// add one per pass and are sent in passes 1 to 8.
it.each([
  [422, 1],
  [403, 1],
  [429, 8],
  [401, 8],
  [500, 8],
])('gives a form up after refusals with %i: %i', async (status, attempts) => {
  outbox.add(entry('a'))
  const send = vi.fn().mockRejectedValue(refusal(status))
  // Passes 9 and 10 send nothing, but a form that was given up still counts as failed.
  for (let pass = 0; pass < 10; pass++) expect((await outbox.flush(send)).failed).toBe(1)
  expect(send).toHaveBeenCalledTimes(attempts)
  expect(outbox.list()).toMatchObject([{ attempts: 8, error: 'Das ging nicht.' }])
})

it('brings back a form when the browser died before it had written it to the disk', async () => {
  outbox.add(entry('signed'))
  outbox.add(entry('discarded'))
  outbox.remove('discarded')
  // Only the text storage is lost; the copy in IndexedDB remains. Fresh modules then start the
  // outbox as a new page would.
  localStorage.clear()
  vi.resetModules()
  // The session module has to be loaded anew as well, because the new outbox reads its owner from
  // that instance and not from the one imported above.
  const [session, next] = [await import('@/api/session'), await import('./formOutbox')]
  session.setSessionOwner({ userId: 'anna', tenantId: 'firm' })
  const found = () => next.getFormOutbox().list()
  // The copies arrive some time after the start. Those of earlier tests may come back too, so the
  // test looks for single entries and not for an exact list.
  await vi.waitFor(() => expect(found()).toContainEqual(expect.objectContaining(entry('signed'))))
  expect(found().map(({ id }) => id)).not.toContain('discarded')
})

it('brings nothing back that was sent before the database had answered', async () => {
  outbox.add(entry('sent'))
  vi.resetModules()
  const [session, next] = [await import('@/api/session'), await import('./formOutbox')]
  session.setSessionOwner({ userId: 'anna', tenantId: 'firm' })
  const again = next.getFormOutbox()
  // The new outbox has asked the database for its copies but has no answer yet. It noted at its
  // start that this form was known, and so does not take the copy for a lost one.
  await again.flush(async () => null)
  // Without this pause the check could pass simply because the copies had not been read yet.
  await new Promise((done) => setTimeout(done, 50))
  expect(again.list().map(({ id }) => id)).not.toContain('sent')
})

it('begins anew with a form that is added again, and reads anything else as empty', () => {
  outbox.add(entry('a'))
  outbox.add(entry('b'))
  outbox.add(entry('a'))
  // Adding an id again drops the old entry and appends the new one, so a moves behind b.
  expect(ids()).toEqual(['b', 'a'])
  localStorage.setItem('zandro.forms.outbox.v1', '{"a":1}')
  expect(outbox.list()).toEqual([])
})
