/*
 * Drives the mounted sheet for a new record through its inputs, with the list of existing records
 * mocked. One test takes a group from the suggestions; the other two are about a person who has a
 * record already, first as a hint while typing, then as a question before anything is created.
 */
import 'fake-indexeddb/auto'
import type { RecordKind } from '@vandrel/shared'
import type { PersonRecordSummary } from '@vandrel/shared/wire/persons'
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { expect, it, onTestFinished, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { recordsApi } from '@/api/tables/recordsApi'
import { iconPlugin } from '@/design/icons/iconPlugin'
import { cancelConfirm, confirmState } from '@/stores/confirm'
import AkteCreateSheet from './AkteCreateSheet.vue'

/**
 * Mocks the list before mounting, so that no request of the sheet gets past it. The inputs are
 * searched in the whole document, hence the unmount at the end: a sheet left over would mix its
 * inputs in. Callers pick them by position.
 */
async function openSheet(kind: RecordKind, made: Partial<PersonRecordSummary>) {
  const list = { items: [{ kind, ...made } as PersonRecordSummary], kinds: [] }
  vi.spyOn(recordsApi, 'list').mockResolvedValue(list)
  const sheet = mount(AkteCreateSheet, {
    props: { modelValue: true, kinds: [kind], known: [] },
    attachTo: document.body,
    global: { plugins: [createPinia(), iconPlugin] },
  })
  onTestFinished(() => sheet.unmount())
  await flushPromises()
  return document.querySelectorAll<HTMLInputElement>('form input')
}

it('offers the groups that there are: letters to the Mäusegruppe would pass over a child of the "Mäuse"', async () => {
  const [, , group] = await openSheet('kind', { name: 'Theo Lindner', group: 'Mäusegruppe' })
  group!.focus()
  await flushPromises()
  // Lower case and only the beginning of the name; the field must end up with the spelling of the
  // existing group.
  group!.value = 'mäuse'
  group!.dispatchEvent(new Event('input'))
  await flushPromises()
  const option = document.querySelector<HTMLElement>('[role=option]')
  expect(option?.textContent).toContain('Mäusegruppe')
  option!.click()
  await flushPromises()
  expect(group!.value).toBe('Mäusegruppe')
})

it('names the record that a colleague has just made of the same person', async () => {
  const made = { id: 'r', name: 'Maria Huber', pseudonym: 'PAT-0005', birthDate: '1948-03-12' }
  const [name, birthDate] = await openSheet('patient', made)
  const type = async (input: HTMLInputElement, text: string) => {
    input.value = text
    input.dispatchEvent(new Event('input'))
    input.dispatchEvent(new FocusEvent('blur'))
    await flushPromises()
  }
  // Surname first and in lower case still finds Maria Huber, and the name alone is enough while no
  // birth date is typed.
  await type(name!, 'huber, maria')
  expect(document.body.textContent).toContain('„Maria Huber“ gibt es schon: PAT-0005.')
  // Another birth date than that of the record means another person, so the hint goes.
  await type(birthDate!, '01.02.1980')
  expect(document.body.textContent).not.toContain('gibt es schon')
})

it('asks before a second record of a person is made by who presses Enter right after the name', async () => {
  const create = vi.spyOn(recordsApi, 'create')
  const [name] = await openSheet('patient', { id: 'r', name: 'Maria Huber', pseudonym: 'PAT-0005' })
  name!.value = 'Maria Huber'
  name!.dispatchEvent(new Event('input'))
  // Only the next call fails. After it the answer from `openSheet` holds again, so the second
  // submit can find PAT-0005.
  vi.mocked(recordsApi.list).mockRejectedValueOnce(new ApiError(0, 'network', 'Keine Verbindung.'))
  name!.form!.requestSubmit()
  await flushPromises()
  name!.form!.requestSubmit() // back on the line
  await vi.waitFor(() => expect(confirmState.current?.request.text).toContain('PAT-0005'))
  cancelConfirm()
  await flushPromises()
  expect(create).not.toHaveBeenCalled()
  expect(name!.value).toBe('Maria Huber')
})
