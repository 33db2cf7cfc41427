/*
 * Tests the company form together with the real company store, with the API mocked where the
 * record is loaded or saved. They cover a colleague's changes arriving under typed values, a draft
 * that outlives its page, errors that wait for the first try to save, and answers that come in the
 * wrong order. An IndexedDB in memory stands in for the browser's.
 */
import 'fake-indexeddb/auto'
import type { CompanyRecord } from '@vandrel/shared/wire/company'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, nextTick, type EffectScope } from 'vue'
import { ApiError } from '@/api/errors'
import { beginNextSession, setSessionOwner } from '@/api/session'
import { api } from '@/api/tables/api'
import { useCompanyStore } from '@/stores/account/company'
import { useToast } from '@/stores/toasts'
import { lateAnswer } from '@/testing/lateAnswer'
import { useCompanyForm } from './useCompanyForm'

const record: CompanyRecord = {
  name: 'Tischlerei Kessler',
  street: 'Gerbergasse 7',
  zip: '74348',
  city: 'Lauffen',
  phone: null,
  managingDirector: null,
  vatId: null,
  taxNumber: null,
  iban: null,
  state: 'BW',
  smallBusiness: false,
}

let scope: EffectScope
// Each test gets its own stores and its own effect scope; stopping the scope afterwards ends the
// watchers that the form has set up.
beforeEach(() => {
  setActivePinia(createPinia())
  scope = effectScope()
})
afterEach(() => {
  scope.stop()
  vi.restoreAllMocks()
})

async function filledForm() {
  const company = useCompanyStore()
  vi.spyOn(api.settings.company, 'get').mockResolvedValueOnce(record)
  await company.load()
  // Run inside the scope, as there is no component here that would own the watchers.
  const page = scope.run(useCompanyForm)!
  page.fill(company.data)
  return { company, ...page }
}

it('takes over what a colleague has changed, and sends only what was typed here', async () => {
  const { company, form, patch, refresh } = await filledForm()
  form.value.phone = '07133 96840'
  // The colleague changes two fields, one of which was also typed here. The city is taken over,
  // while the typed phone number wins and is all that the patch holds.
  company.data = { ...record, city: 'Heilbronn', phone: '0711 1' }
  refresh(company.data)
  expect(form.value).toMatchObject({ city: 'Heilbronn', phone: '07133 96840' })
  expect(patch.value).toEqual({ phone: '07133 96840' })
})

it('brings back what stood there when the page was closed, and tells what a colleague has saved there since', async () => {
  async function open(now: CompanyRecord) {
    // Opening again is played as a new session of the same user, with a second form filled from
    // the record as it is by then.
    beginNextSession()
    setSessionOwner({ userId: 'miriam', tenantId: 'firm' })
    const { form, fill } = scope.run(useCompanyForm)!
    fill(now)
    await nextTick()
    return form
  }
  const typed = await open(record)
  typed.value.phone = '07133 555'
  // Lets the watchers see the typed number before the next session begins.
  await nextTick()
  const form = await open({ ...record, city: 'Heilbronn', phone: '07133 999' })
  // The draft comes back asynchronously: the form first shows the saved number, then the typed
  // one.
  await vi.waitUntil(() => form.value.phone === '07133 555')
  expect(form.value.city).toBe('Heilbronn')
  expect(useToast().toasts.map(({ text }) => text)).toEqual([
    'Inzwischen steht hier „07133 999“. Soll Dein Wert gelten, speichere bitte.',
  ])
  // Keeps the owner from reaching into the next test.
  setSessionOwner(null)
})

it('shows errors from the first try to save on, and follows the typing then', async () => {
  const { form, errors, check } = await filledForm()
  form.value.zip = '1'
  await nextTick()
  // The postcode is already wrong, but nobody has tried to save yet.
  expect(errors.value).toEqual({})
  expect(check()).toBe(false)
  form.value.zip = '12345'
  await nextTick()
  expect(errors.value).toEqual({})
})

it('keeps the saved record when an older load answers late, and forgets it with the session', async () => {
  const { company } = await filledForm()
  // The load starts first and is answered last, with the old city. Its promise still resolves to
  // the saved record, so a late answer doesn't undo the save.
  const late = lateAnswer<CompanyRecord>()
  vi.spyOn(api.settings.company, 'get').mockReturnValueOnce(late.promise)
  const loading = company.load()
  vi.spyOn(api.settings.company, 'patch')
    .mockResolvedValueOnce({ ...record, city: 'Heilbronn' })
    .mockRejectedValueOnce(new ApiError(400, 'validation_error', 'Diese IBAN ist nicht gültig.'))
  await company.save({ city: 'Heilbronn' })
  late.give(record)
  expect((await loading)?.city).toBe('Heilbronn')
  // A refused save throws, but leaves the last saved record in place and no busy flag behind.
  await expect(company.save({ iban: 'DE1' })).rejects.toThrow('IBAN')
  expect([company.saving, company.loading, company.data?.city]).toEqual([false, false, 'Heilbronn'])

  beginNextSession()
  expect(company.data).toBeNull()
})
