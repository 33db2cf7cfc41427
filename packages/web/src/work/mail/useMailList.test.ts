/*
 * Runs the mail list against spied API calls and a fake clock, and checks which answers reach the
 * screen, which are dropped and when a request goes out at all. Answers are queued in the order in
 * which the list asks for them, so the order of the mock calls matters. Each test opens its list
 * in a fresh effect scope, whose end also ends its watchers and pending search.
 */
import type { MailMessage, MailPage } from '@vandrel/shared/wire/mail'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, nextTick } from 'vue'
import { noteOvertaken } from '@/api/changes'
import { ApiError } from '@/api/errors'
import { mailApi } from '@/api/tables/mailApi'
import { useMailList } from './useMailList'

const mailOf = (id: string) => ({ id, isRead: false }) as MailMessage
/**
 * Each letter is one mail: 'ab' gives the mails a and b, and shown() joins the ids back into such
 * a string.
 */
const pageOf = (ids: string, nextCursor: string | null = null): MailPage => ({
  items: [...ids].map(mailOf),
  nextCursor,
})

const list = vi.spyOn(mailApi, 'list')
const folders = vi.spyOn(mailApi, 'folders')
let scope = effectScope()
beforeEach(() => {
  vi.useFakeTimers()
  scope = effectScope()
})
afterEach(() => {
  // Stopped while the clock is still fake, so that a pending search is cancelled on the clock that
  // it was set on.
  scope.stop()
  vi.useRealTimers()
  list.mockReset()
  folders.mockReset()
})
const openList = () => scope.run(useMailList)!
const shown = (mails: ReturnType<typeof useMailList>) => mails.items.value.map(({ id }) => id).join('')

it('searches once for what was typed at one go', async () => {
  const mails = openList()
  list.mockResolvedValue(pageOf('a'))
  for (const text of ['V', 'Vo', 'Vogt ']) {
    mails.typed.value = text
    await nextTick()
    // Shorter than the rest of 350 ms that a search waits for, so each text replaces the one
    // before.
    await vi.advanceTimersByTimeAsync(100)
  }
  await vi.advanceTimersByTimeAsync(350)
  expect(list.mock.calls.map(([query]) => query.q)).toEqual(['Vogt'])
})

it('drops the late answer for a former folder, and mails that a page repeats', async () => {
  const mails = openList()
  // Replaced by the promise's own resolve below, so the test decides when the first request is
  // answered.
  let answerLate = (_: MailPage) => {}
  list.mockReturnValueOnce(new Promise((resolve) => (answerLate = resolve)))
  void mails.load()
  // The first request has already taken the pending promise, so these two go to the new folder's
  // first page and to more().
  list.mockResolvedValueOnce(pageOf('ab', 'b')).mockResolvedValueOnce(pageOf('bc'))
  mails.folder.value = 'other'
  await vi.advanceTimersByTimeAsync(0)
  // The former folder answers last. Without the check for the current run, x would replace a and
  // b.
  answerLate(pageOf('x'))
  await vi.advanceTimersByTimeAsync(0)
  expect(shown(mails)).toBe('ab')
  await mails.more()
  // Mail b is on both pages and is shown once.
  expect([shown(mails), mails.cursor.value]).toEqual(['abc', null])
})

it('shows no mails of the former folder when the new one can’t be loaded, nor leads on in it', async () => {
  const mails = openList()
  list.mockResolvedValueOnce(pageOf('ab', 'b'))
  await mails.load()
  list.mockRejectedValueOnce(new ApiError(0, 'network', 'Keine Verbindung.'))
  await mails.load()
  // The same question failed, so its mails and its cursor still hold.
  expect([shown(mails), mails.cursor.value]).toEqual(['ab', 'b'])

  list.mockRejectedValueOnce(new ApiError(0, 'network', 'Keine Verbindung.'))
  mails.folder.value = 'other'
  await nextTick()
  // The cursor goes as soon as the new load starts, before any answer, so more() can't use the old
  // one in the new folder.
  expect(mails.cursor.value).toBeNull()
  await vi.advanceTimersByTimeAsync(0)
  expect([shown(mails), mails.error.value]).toEqual(['', 'Keine Verbindung.'])
})

it('asks to connect again when only the folders say so, and counts unread mails down to 0', async () => {
  const mails = openList()
  list.mockResolvedValue(pageOf('ab'))
  folders.mockResolvedValueOnce([{ id: 'f', name: 'Inbox', wellKnown: 'inbox', unread: 1 }])
  mails.refresh()
  await vi.advanceTimersByTimeAsync(0)
  // The only unread mail is counted off here. The next patch would lead to -1 and is held at 0,
  // and the one after it changes nothing, as b is read by then.
  mails.patchLocal('a', { isRead: true })
  mails.patchLocal('b', { isRead: true })
  mails.patchLocal('b', { isRead: true })
  expect(mails.folders.value[0]?.unread).toBe(0)

  // The list itself still loads, so the code can only come from the folders. It must survive the
  // list's success, and goes when the next load begins.
  folders.mockRejectedValueOnce(new ApiError(409, 'microsoft_reauth', 'Bitte neu anmelden.'))
  mails.refresh()
  await vi.advanceTimersByTimeAsync(0)
  expect([mails.needsConnect.value, mails.errorCode.value]).toEqual([true, 'microsoft_reauth'])
  await mails.load()
  expect(mails.needsConnect.value).toBe(false)
})

it('counts a moved unread mail where it is now', async () => {
  const mails = openList()
  const unreadOf = (inbox: number, suppliers: number) => [
    { id: 'f', name: 'Inbox', wellKnown: 'inbox' as const, unread: inbox },
    { id: 's', name: 'Lieferanten', unread: suppliers },
  ]
  list.mockResolvedValue(pageOf('ab'))
  // The first answer is from before the move, the second from after it.
  folders.mockResolvedValueOnce(unreadOf(2, 0)).mockResolvedValueOnce(unreadOf(1, 1))
  mails.refresh()
  await vi.advanceTimersByTimeAsync(0)
  // The count isn't worked out locally: removing the mail asks for the folders again.
  mails.removeLocal('a')
  await vi.advanceTimersByTimeAsync(0)
  expect(mails.folders.value.map(({ unread }) => unread)).toEqual([1, 1])
})

it('looks again when a mail was moved unheard, and leaves older mails under their reader', async () => {
  const mails = openList()
  async function showAfterMove(ids: string) {
    list.mockResolvedValueOnce(pageOf(ids, 'b'))
    // Reports a move that this list didn't make itself.
    noteOvertaken('/api/mail/messages/a/move')
    await vi.advanceTimersByTimeAsync(200)
    return shown(mails)
  }
  list.mockResolvedValueOnce(pageOf('ab', 'b'))
  await mails.load()
  expect(await showAfterMove('b')).toBe('b')

  // 25 more mails make 26 with b, one above the page size. From there on a report reloads only the
  // folders.
  const older = 'cdefghijklmnopqrstuvwxyz0'
  list.mockReset().mockResolvedValueOnce(pageOf(older))
  await mails.more()
  // The empty page stays unused. Had the list been loaded again, nothing would be shown.
  expect(await showAfterMove('')).toBe('b' + older)
})
