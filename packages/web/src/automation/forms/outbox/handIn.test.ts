/*
 * Follows one filling from the moment it is handed in until the server answers, fails or refuses.
 * It lies in the outbox while it is under way, and the answer decides whether it leaves, waits for
 * a later flush or goes back to its writer as an error. The tests hold the server's answer back or
 * choose it, then compare what the caller gets with what is left on the device. Forms that changed
 * or lost their project meanwhile are covered as well.
 */
import { makeFormField } from '@vandrel/shared'
import type { FormRecord, FormSubmissionAnswer } from '@vandrel/shared/wire/forms'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { setSessionOwner } from '@/api/session'
import { api } from '@/api/tables/api'
import { useFormsStore } from '@/stores/automation/forms'
import { useToast } from '@/stores/toasts'
import { keepUnfinished, unfinishedOf } from '../unfinished'
import { getFormOutbox } from './formOutbox'
import { handIn } from './handIn'

const form = { id: 'urlaub', name: 'Urlaubsantrag' }
const place = { formId: form.id, caseId: null }
/**
 * The same outbox that `handIn` and the later flushes use, so `ids` shows what they would find.
 */
const outbox = getFormOutbox()
const ids = () => outbox.list().map(({ id }) => id)

beforeEach(() => {
  localStorage.clear()
  sessionStorage.clear()
  setActivePinia(createPinia())
  useFormsStore() // nobody is signed in until this has begun
  setSessionOwner({ userId: 'anna', tenantId: 'firm' })
  asks('reason')
})

/** What the firm's form asks for by now. */
function asks(...keys: string[]) {
  const fields = keys.map((key) => makeFormField(key, key, 'text'))
  // A later call within a test replaces this answer, as if the firm had changed its form in the
  // meantime.
  vi.spyOn(api.forms, 'get').mockResolvedValue({ schema: { fields } } as unknown as FormRecord)
}

/** Hands a filling in; `resolve` and `reject` are the server's answer. */
function start(isOpen = true) {
  // The promise below sets both functions as soon as it is created, so the ones returned at the
  // end are the real ones and not these placeholders.
  let [resolve, reject] = [() => {}, (_: Error) => {}]
  vi.spyOn(useFormsStore(), 'submit').mockReturnValue(
    new Promise((fulfil, refuse) => {
      resolve = () => fulfil({ document: { id: 'd' } } as FormSubmissionAnswer)
      reject = refuse
    }),
  )
  // Not awaited, so that a test can look at the device while the answer is still open.
  const answer = handIn(form, { reason: 'Umzug' }, { clientId: 'a', isOpen: () => isOpen })
  return { answer, resolve, reject }
}

it('keeps a form on the device while it is being sent, and only there', async () => {
  keepUnfinished({ ...place, clientId: 'a', values: { reason: 'Umzug' } })
  const { answer, resolve } = start()
  // Read before anything is awaited: the form must move from the unfinished ones to the outbox at
  // once, or a page closed at this moment could lose it or offer it twice.
  expect([ids(), unfinishedOf(place)]).toEqual([['a'], null]) // what a page finds that is closed now
  const sendAgain = vi.fn()
  // This flush still sees the form listed, but has to wait until its sending is over. By then it
  // is gone, and is neither sent again nor counted.
  const flushed = outbox.flush(sendAgain)
  resolve()
  expect(await answer).toMatchObject({ document: { id: 'd' } })
  expect([await flushed, sendAgain.mock.calls]).toEqual([{ sent: 0, failed: 0, offline: false }, []])
  expect(ids()).toEqual([])
})

// The last two columns say whether the form is still open on the screen and which ids stay in the
// outbox. The same 422 is kept when nobody sees it, and removed when its writer is there to mend
// the filling.
it.each([
  ['a lost line', new ApiError(0, 'network', 'Kein Netz.'), true, ['a']],
  ['a proxy’s answer for a server that restarts', new ApiError(502, 'http_502', 'Nicht da.'), true, ['a']],
  ['the end of the session', new ApiError(401, 'unauthorized', 'Abgelaufen.'), true, ['a']],
  ['a refusal that nobody sees', new ApiError(422, 'invalid', 'Nein.'), false, ['a']],
  ['a refusal', new ApiError(422, 'invalid', 'Nein.'), true, []],
])('after %s', async (_case, failure, isOpen, kept) => {
  const { answer, reject } = start(isOpen)
  reject(failure)
  // A form that stays gives null instead of an error, since it can go out later. Only a refusal
  // that was removed from the outbox reaches the caller as the error itself.
  if (kept.length > 0) expect(await answer).toBeNull()
  else await expect(answer).rejects.toBe(failure)
  expect(ids()).toEqual(kept)
})

it('says so when a form lies outside its project, which a colleague has closed meanwhile', async () => {
  const document = { id: 'd', case: null }
  vi.spyOn(useFormsStore(), 'submit').mockResolvedValue({ document } as FormSubmissionAnswer)
  const told = vi.spyOn(useToast(), 'error')
  // This filling was begun outside any project, so an answer without one is as expected and needs
  // no message.
  await handIn(form, {}, { clientId: 'a', isOpen: () => true })
  expect(told).not.toHaveBeenCalled()
  await handIn(form, {}, { clientId: 'b', caseId: 'weidner', isOpen: () => true })
  expect(told).toHaveBeenCalledExactlyOnceWith(expect.stringMatching(/^Ohne Projekt abgelegt/), {
    duration: 0,
  })
})

it('sends nothing whose words the server would leave out, since the firm no longer asks for them', async () => {
  const submit = vi.spyOn(useFormsStore(), 'submit').mockResolvedValue({} as never)
  asks('day')
  const fill = (data: object) => handIn(form, { ...data }, { clientId: 'a', isOpen: () => true })
  // “Umzug” stands in a field that is gone, so the filling is refused before it is sent. An empty
  // `reason` loses nothing and may pass, which leaves one call to `submit`.
  await expect(fill({ day: 'Montag', reason: 'Umzug' })).rejects.toThrow('inzwischen geändert')
  await fill({ day: 'Montag', reason: '' })
  expect(submit).toHaveBeenCalledOnce()
})
