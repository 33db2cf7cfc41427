/*
 * Checks what the user is told when waiting forms go out, either on request or through the
 * repeated sending in the background. Forms are put into the real outbox, and the server's answers
 * are mocked at the store or at the API below it. The clock is faked, so retries and delayed
 * notices happen only when a test moves it on.
 */
import type { FormRecord } from '@vandrel/shared/wire/forms'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { onOvertaken } from '@/api/changes'
import { ApiError } from '@/api/errors'
import { setSessionOwner } from '@/api/session'
import { api } from '@/api/tables/api'
import { keepSending } from '@/offline/outbox'
import { useFormsStore } from '@/stores/automation/forms'
import { useToast } from '@/stores/toasts'
import { getFormOutbox } from './formOutbox'
import { flushForms, flushFormsUnasked } from './formOutboxSync'

const entry = (id: string) => ({ id, formId: 'urlaub', formName: 'Urlaubsantrag', caseId: null, data: {} })

beforeEach(() => {
  vi.useFakeTimers()
  localStorage.clear()
  setActivePinia(createPinia())
  useFormsStore()
  setSessionOwner({ userId: 'anna', tenantId: 'firm' })
  vi.spyOn(api.forms, 'get').mockResolvedValue({ schema: { fields: [] } } as unknown as FormRecord)
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

it('sends forms that a time-out left here, though nobody tells that the line is back', async () => {
  const send = vi
    .spyOn(useFormsStore(), 'submit')
    .mockRejectedValueOnce(new ApiError(0, 'timeout', 'Keine Antwort.'))
    .mockResolvedValue({} as never)
  // The list of forms is loaded again after each flush that has sent something, so it needs an
  // answer here too.
  vi.spyOn(api.forms, 'list').mockResolvedValue([])
  const stop = keepSending(flushFormsUnasked)
  // Lets the first pass run while nothing waits, so that the forms added next depend on a later
  // one.
  await vi.advanceTimersByTimeAsync(0)
  getFormOutbox().add(entry('a'))
  getFormOutbox().add(entry('b'))
  const told = vi.spyOn(useToast(), 'success')
  await vi.advanceTimersByTimeAsync(30_000)
  // Form a times out and ends its pass before b is tried; a later pass sends both. That makes
  // three calls and one message for two forms.
  expect(send).toHaveBeenCalledTimes(3)
  expect(told.mock.calls).toEqual([['2 Formulare von unterwegs sind jetzt eingereicht.']])
  stop()
})

it('says which of the forms from the way lie in no project: hours for “kita” would not be billed', async () => {
  const fields = [{ key: 'project', label: 'Projekt / Baustelle', type: 'text' }]
  vi.mocked(api.forms.get).mockResolvedValue({ schema: { fields } } as unknown as FormRecord)
  vi.spyOn(api.forms, 'list').mockResolvedValue([])
  // The server finds a project only by its exact name, so “kita” ends up without one.
  vi.spyOn(useFormsStore(), 'submit').mockImplementation(
    async (_id, { project }) =>
      ({ document: { case: project === 'Kita Sonnenhang' ? { name: project } : null } }) as never,
  )
  const told = vi.spyOn(useToast(), 'success')
  const handIn = (...projects: string[]) =>
    projects.forEach((project) => getFormOutbox().add({ ...entry(`for ${project}`), data: { project } }))
  handIn('kita')
  await flushForms()
  // Two of these three lie in no project, but the one with an empty field never named any. Only
  // “kita” is counted, hence “1 davon”.
  handIn('kita', 'Kita Sonnenhang', '')
  await flushForms()
  expect(told.mock.calls).toEqual([
    ['Ein Formular von unterwegs ist jetzt eingereicht, in keinem Projekt.'],
    ['3 Formulare von unterwegs sind jetzt eingereicht, 1 davon in keinem Projekt.'],
  ])
})

it('tells once, on whatever screen, that a form from the way was refused', async () => {
  vi.spyOn(useFormsStore(), 'submit').mockRejectedValue(
    new ApiError(422, 'validation_error', 'Es fehlt etwas.'),
  )
  const told = vi.spyOn(useToast(), 'error')
  getFormOutbox().add(entry('a'))
  await flushFormsUnasked()
  // The form was given up at the first refusal and has been told of, so this pass neither sends it
  // nor complains again.
  await flushFormsUnasked()
  // A duration of 0 keeps the message up until it is seen, as its reader may be on any screen.
  const untilSeen = expect.objectContaining({ duration: 0 })
  expect(told).toHaveBeenCalledExactlyOnceWith(
    expect.stringContaining('ließ sich nicht einreichen'),
    untilSeen,
  )
})

it('counts a form once whose answer got lost, and has those look again who show its project', async () => {
  const counted = { id: 'urlaub', submissions: 1 } as FormRecord
  // The server has counted the filling already and keeps saying 1. Each call returns a new copy,
  // so that nothing done to the store's items can change `counted`.
  vi.spyOn(api.forms, 'list').mockImplementation(async () => [{ ...counted }])
  // Mocked below the store, unlike in the tests above, so that the store's own `submit` runs with
  // its effects on the list.
  vi.spyOn(api.forms, 'submit').mockResolvedValue({} as never)
  const forms = useFormsStore()
  const look = vi.fn()
  effectScope().run(() => onOvertaken(look))
  await forms.load()
  getFormOutbox().add(entry('a'))
  await flushForms()
  await vi.waitFor(() => expect(forms.items).toEqual([counted]))
  // Gives a delayed or a second call time to show up before the calls are counted.
  await vi.advanceTimersByTimeAsync(1000)
  expect(look).toHaveBeenCalledOnce()
})
