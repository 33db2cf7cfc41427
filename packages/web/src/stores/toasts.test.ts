/*
 * Checks how long toasts stay and which one gives way when more than three are shown, on a faked
 * clock. The list, its timers and the running number belong to the module, not to a test, so each
 * test has to leave the list empty for the next one.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { toastError, useToast, type ToastRequest } from './toasts'

const { toasts, show, dismiss, info, error } = useToast()
const texts = () => toasts.map((toast) => toast.text)
const undo = { label: 'Rückgängig', onClick: () => {} }

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  // Loops over a copy, because `dismiss` removes entries from the list itself. It runs before the
  // real clock returns, as the timers were set on the faked one.
  for (const { id } of [...toasts]) dismiss(id)
  vi.useRealTimers()
})

// Without a time of its own, a toast gets 3800 ms, or 6000 ms if it is an error or has a button. A
// given duration beats both, as the last row shows.
it.each<[string, ToastRequest, number]>([
  ['a plain text', 'Gespeichert.', 3800],
  ['an error', { text: 'Das ging nicht.', tone: 'error' }, 6000],
  ['a toast with a button', { text: 'Verschoben.', action: undo }, 6000],
  ['a time of its own', { text: 'Das ging nicht.', tone: 'error', duration: 1000 }, 1000],
])('shows %s for its time', (_case, request, duration) => {
  show(request)
  vi.advanceTimersByTime(duration - 1)
  expect(toasts).toHaveLength(1)
  vi.advanceTimersByTime(1)
  expect(toasts).toHaveLength(0)
})

it('lets no time run while the app is hidden', () => {
  const hidden = vi.spyOn(document, 'hidden', 'get')
  const look = (isHidden: boolean) => {
    hidden.mockReturnValue(isHidden)
    document.dispatchEvent(new Event('visibilitychange'))
  }
  info('Verschoben.', { action: undo })
  vi.advanceTimersByTime(5000)
  // Stops the first toast after 5000 of its 6000 ms; the error that follows starts no timer at
  // all. Back in view both get their full 6000 ms, so they go together.
  look(true)
  error('Das ging nicht.')
  vi.advanceTimersByTime(60_000)
  look(false)
  vi.advanceTimersByTime(5999)
  expect(texts()).toEqual(['Verschoben.', 'Das ging nicht.'])
  vi.advanceTimersByTime(1)
  expect(toasts).toHaveLength(0)
  hidden.mockRestore()
})

it('keeps the newest three, and lets none that stays give way to a passing one', () => {
  const stays = (text: string) => show({ text, duration: 0 })
  stays('Foto')
  vi.advanceTimersByTime(60_000)
  for (const text of ['zwei', 'drei', 'vier']) info(text)
  expect(texts()).toEqual(['Foto', 'drei', 'vier'])
  for (const text of ['Aufnahme', 'Version']) stays(text)
  info('fünf')
  // A passing word can't push out the three that stay, yet it is shown itself, so the list may
  // hold four for a while.
  expect(texts()).toEqual(['Foto', 'Aufnahme', 'Version', 'fünf'])
  stays('Hinweis')
  // Two go for one here: first "fünf", which weighs least, then "Foto", the oldest among equals,
  // until three are left.
  expect(texts()).toEqual(['Aufnahme', 'Version', 'Hinweis'])
})

it('pushes out no way back for passing words', () => {
  info('Seite gelöscht.', { action: undo })
  for (const text of ['zwei', 'drei', 'vier']) info(text)
  expect(texts()).toEqual(['Seite gelöscht.', 'drei', 'vier'])
})

it('lets the only copy of something give way to no hint that stays', () => {
  for (const text of ['Foto', 'Aufnahme', 'Aufgabe']) error(text, { duration: 0, isOnlyCopy: true })
  for (const text of ['Zu groß.', 'Leer.']) error(text, { duration: 0 })
  // "Zu groß." stays as a fourth until "Leer.", of equal weight, replaces it; the three only
  // copies are never touched.
  expect(texts()).toEqual(['Foto', 'Aufnahme', 'Aufgabe', 'Leer.'])
})

it('lets the shorthand decide text and tone, and gives every toast a new number', () => {
  // The cast gets `tone` and `text` past the types, to show that the shorthand's own values win
  // over the options.
  const first = error('Fehler', { duration: 0, tone: 'success', text: 'anders' } as never)
  expect(toasts[0]).toMatchObject({ text: 'Fehler', tone: 'error', duration: 0 })
  dismiss(first)
  expect(info('Neu')).toBe(first + 1)
})

it('tells a failure in German', () => {
  toastError(new ApiError(409, 'conflict', 'Die Nummer ist schon vergeben.'))
  expect(toasts[0]).toMatchObject({ text: 'Die Nummer ist schon vergeben.', tone: 'error' })
})

it('says once what several calls failed for', () => {
  const offline = new ApiError(0, 'network', 'Keine Verbindung.')
  toastError(offline)
  toastError(new ApiError(409, 'conflict', 'Die Nummer ist schon vergeben.'))
  toastError(offline)
  // The repeated message moves to the end, because the earlier toast is dismissed and a new one
  // with its full time is raised.
  expect(texts()).toEqual(['Die Nummer ist schon vergeben.', 'Keine Verbindung.'])
})
