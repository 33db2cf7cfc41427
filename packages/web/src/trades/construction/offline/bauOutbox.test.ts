/*
 * Runs the outbox on the test environment's localStorage or a stub with limited room, with send
 * functions that resolve, reject or save again in the midst of a flush. Each test begins with an
 * emptied storage and anna signed in, because entries are filtered by their owner. An outbox
 * object holds no entries itself, so every list is read from the storage anew.
 */
import type { BauDiarySave, NewBauDefect } from '@vandrel/shared/wire/construction'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { setSessionOwner } from '@/api/session'
import { bauCache } from './bauCache'
import { bauOutbox } from './bauOutbox'

const DAY = '2026-03-12'
const diary = (workDone: string): BauDiarySave => ({
  ...{ staff: [], workDone, deliveries: '', hindrances: '', notes: '' },
  ...{ dictation: null, photoIds: [] },
})
/**
 * The title is also the client id and so the entry's id: a second defect with the same title would
 * replace the first.
 */
const defect = (title: string): NewBauDefect => ({
  ...{ title, location: '', trade: '', contractor: '', dueDate: null, clientId: title },
})
const signIn = (userId: string, tenantId = 'firm') => setSessionOwner({ userId, tenantId })
const refusal = (status: number) => new ApiError(status, `http_${status}`, 'Das ging nicht.')
const ok = () => Promise.resolve()

/** The device's storage with room for so many characters. */
function storageOfSize(size: number) {
  const kept: Record<string, string> = {}
  // Not enumerable, so that Object.entries below counts only what was stored.
  const define = (name: string, value: unknown) => Object.defineProperty(kept, name, { value })
  define('getItem', (key: string) => kept[key] ?? null)
  define('removeItem', (key: string) => delete kept[key])
  define('setItem', (key: string, text: string) => {
    const others = Object.entries({ ...kept, [key]: text })
    if (others.flat().join('').length > size) throw new DOMException('full', 'QuotaExceededError')
    kept[key] = text
  })
  vi.stubGlobal('localStorage', kept)
  return kept
}

beforeEach(() => {
  localStorage.clear()
  signIn('anna')
})
// The stub has no `clear`, so the next beforeEach would fail on it.
afterEach(() => vi.unstubAllGlobals())

it('keeps one entry for each day and one for each defect, in the order of saving', async () => {
  const outbox = bauOutbox()
  const first = outbox.putDiary('a', DAY, diary('Estrich'))
  outbox.addDefect('a', defect('Fliese'))
  outbox.addDefect('b', { ...defect('Tür'), clientId: 'already sent once' })
  // A 503 counts as unreached: the flush stops at the first entry and notes no attempt.
  await outbox.flush(() => Promise.reject(refusal(503)))
  // The day keeps its id but moves to the end, behind both defects.
  outbox.putDiary('a', DAY, diary('Estrich und Putz'))

  expect(outbox.pending('a')).toMatchObject([
    { kind: 'defect' },
    { id: first.id, attempts: 0, body: { clientId: first.id, workDone: 'Estrich und Putz' } },
  ])
  const sent = vi.fn(ok)
  expect(await outbox.flush(sent)).toEqual({ sent: 3, failed: 0, offline: false })
  expect(sent.mock.calls).toMatchObject([
    [{ body: { title: 'Fliese' } }],
    [{ id: 'already sent once' }],
    [{ date: DAY }],
  ])
  expect(outbox.list()).toEqual([])
})

// The third column is what is left of entry 'a'. A final refusal jumps straight to 8 attempts, the
// limit, while a 429 adds one; in both cases 'b' still goes out. The last three rows end the flush
// before 'b', so nothing is counted as sent or failed.
it.each([
  ['a refusal is final', refusal(422), { attempts: 8 }, false],
  ['a busy server may change its mind', refusal(429), { attempts: 1 }, false],
  ['a time-out costs no attempt', new ApiError(0, 'timeout', 'Zu langsam.'), { attempts: 0 }, true],
  ['nor does the page of a guest network', new ApiError(502, 'unusable_answer', '…'), { attempts: 0 }, true],
  ['nor a second factor to set up first', new ApiError(403, 'setup_required', '…'), { attempts: 0 }, true],
])('%s', async (_case, error, left, offline) => {
  const outbox = bauOutbox()
  for (const title of ['a', 'b']) outbox.addDefect('case', defect(title))
  const send = vi.fn(ok).mockRejectedValueOnce(error)
  expect(await outbox.flush(send)).toEqual({ sent: offline ? 0 : 1, failed: offline ? 0 : 1, offline })
  expect(outbox.list()[0]).toMatchObject(left)
})

// The 404 puts the entry at its limit, so the second flush counts it without calling `send`. Only
// the flag for a person's request gets past that.
it('counts a refused entry each time, but sends it only when asked to', async () => {
  const outbox = bauOutbox()
  outbox.addDefect('case', defect('a'))
  await outbox.flush(() => Promise.reject(refusal(404)))
  const send = vi.fn(ok)
  expect(await outbox.flush(send)).toEqual({ sent: 0, failed: 1, offline: false })
  expect(send).not.toHaveBeenCalled()
  expect(await outbox.flush(send, true)).toEqual({ sent: 1, failed: 0, offline: false })
  expect(outbox.list()).toEqual([])
})

it.each([
  ['arrives', ok],
  ['is refused', () => Promise.reject(refusal(422))],
])('keeps a day that is saved again while its first version %s', async (_case, answer) => {
  const outbox = bauOutbox()
  outbox.putDiary('case', DAY, diary('alt'))
  // Saves while the flush waits for the answer. The stored entry then differs from the one sent,
  // so success doesn't remove it and the 422 isn't noted on it.
  await outbox.flush(() => {
    outbox.putDiary('case', DAY, diary('neu'))
    return answer()
  })
  expect(outbox.list()).toMatchObject([{ attempts: 0, body: { workDone: 'neu' } }])
})

it('forgets what waited of a day once newer text is saved, and sends neither before the other', async () => {
  const outbox = bauOutbox()
  outbox.putDiary('case', DAY, diary('alt'))
  const order: string[] = []
  const arrive = (what: string) => async () => {
    await Promise.resolve()
    order.push(what)
  }
  const flushing = outbox.flush(arrive('alt'))
  await vi.waitUntil(() => order.length === 0)
  // Both go through the lock of the same entry id, so they can't overlap, and the newer text comes
  // last.
  await Promise.all([flushing, outbox.sendNow(outbox.putDiary('case', DAY, diary('neu')), arrive('neu'))])
  expect(order.at(-1)).toBe('neu')
  expect(outbox.list()).toEqual([])
})

// The last column is the number of attempts noted. Unlike a flush, `sendNow` passes the error on
// to its caller.
it.each([
  ['a stalled line', new ApiError(0, 'timeout', 'Zu langsam.'), 0],
  ['a server that restarts', refusal(503), 0],
  ['a fault of the server', refusal(500), 1],
  ['a refusal', refusal(422), 8],
])('keeps what was to be sent at once after %s', async (_case, error, attempts) => {
  const outbox = bauOutbox()
  const entry = outbox.putDiary('case', DAY, diary('Estrich'))
  await expect(outbox.sendNow(entry, () => Promise.reject(error))).rejects.toBe(error)
  expect(outbox.list()).toMatchObject([{ id: entry.id, attempts }])
})

it("shows and sends nobody else's entries and cached days", async () => {
  const outbox = bauOutbox()
  outbox.addDefect('case', defect('von Anna'))
  bauCache.defects.save([], 'case')
  // The same person in another firm is another owner.
  signIn('anna', 'private')
  const send = vi.fn(ok)
  await outbox.flush(send)
  expect([outbox.list(), bauCache.defects.load('case')]).toEqual([[], null])
  expect(send).not.toHaveBeenCalled()
  // Nothing was deleted, only hidden.
  signIn('anna')
  expect([outbox.list(), bauCache.defects.load('case')]).toMatchObject([[{ kind: 'defect' }], []])
})

it('drops the cache to make room, and else shows that an entry was not kept', () => {
  const kept = storageOfSize(1000)
  // Key and text take 983 of 1000 characters. The probe of 12 still fits, so the device is chosen,
  // but the diary entry fits only once the cache is cleared.
  kept['zandro.bau.cache.v1:overview:case'] = 'x'.repeat(950)
  const outbox = bauOutbox()
  expect(outbox.holds(outbox.putDiary('case', DAY, diary('Estrich')))).toBe(true)
  // No cache is left to clear, and the failed write leaves the earlier text in place.
  expect(outbox.holds(outbox.putDiary('case', DAY, diary('x'.repeat(900))))).toBe(false)
  expect(outbox.list()).toMatchObject([{ body: { workDone: 'Estrich' } }])
})

// The probe fails and no key is stored, so memory is chosen. That map belongs to the module, which
// is why a second outbox finds the entry.
it('lives in memory where the device stores nothing', () => {
  storageOfSize(0)
  bauOutbox().addDefect('case', defect('a'))
  expect(bauOutbox().list()).toHaveLength(1)
})

// One is no list, one can't be parsed, and one holds items without the fields of an entry.
it.each(['{"a":1}', 'broken', '[null,{"id":"a"}]'])('takes %s for an empty outbox', (stored) => {
  localStorage.setItem('zandro.bau.outbox.v1', stored)
  expect(bauOutbox().list()).toEqual([])
})
