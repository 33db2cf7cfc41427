/*
 * Submits the sheet while its first request for the members is still open, and checks whom the
 * request for approval goes to and what the user is told. The answer that comes on the next try
 * decides whether the chosen person can be asked.
 */
import { flushPromises, mount } from '@vue/test-utils'
import type { FirmMember } from '@vandrel/shared/wire/people'
import { createPinia } from 'pinia'
import { expect, it, onTestFinished, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { absencesApi } from '@/api/tables/absencesApi'
import { api } from '@/api/tables/api'
import { membersApi } from '@/api/tables/membersApi'
import { iconPlugin } from '@/design/icons/iconPlugin'
import ESelect from '@/design/selects/ESelect.vue'
import { useToast } from '@/stores/toasts'
import RequestApprovalSheet from './RequestApprovalSheet.vue'

const items = [{ userId: 'leyla', name: 'Leyla Demir', role: 'admin' } as FirmMember]
const list = () => Promise.resolve({ items, canManage: false })
const noList = () => Promise.reject(new ApiError(0, 'network', 'Keine Verbindung'))

// Each case gives the chosen id, the answer to the later member requests, the ids that may be
// asked, and a text that must appear.
it.each([
  [
    'the one who was chosen before the list has come',
    'leyla',
    list,
    ['leyla'],
    'Zur Freigabe an Leyla Demir',
  ],
  ['nobody when the chosen one has left', 'robin', list, [], 'Wer soll es freigeben?'],
  ['nobody while the list can’t be had', 'leyla', noList, [], 'Keine Verbindung'],
])('asks %s', async (_case, chosen, answer, asked, told) => {
  // The first request never settles, so the choice is made without a list.
  vi.spyOn(membersApi, 'members')
    .mockReturnValueOnce(new Promise(() => {}))
    .mockImplementation(answer)
  vi.spyOn(absencesApi, 'today').mockResolvedValue({ items: [] })
  const send = vi.spyOn(api.tasks, 'requestAdhocApproval').mockResolvedValue(undefined as never)
  const global = { plugins: [iconPlugin, createPinia()] }
  const sheet = mount(RequestApprovalSheet, { props: { modelValue: true }, attachTo: document.body, global })
  onTestFinished(() => {
    sheet.unmount()
    vi.restoreAllMocks()
  })
  await flushPromises()
  // Emitted by the select itself, so that even "robin", who isn't in the list, can be chosen.
  sheet.getComponent(ESelect).vm.$emit('update:modelValue', chosen)
  const subject = document.querySelector<HTMLInputElement>('form input')!
  subject.value = 'Vorschuss'
  // Setting the value alone fires no event, and v-model would miss it.
  subject.dispatchEvent(new Event('input'))

  document.querySelector('form')!.dispatchEvent(new Event('submit', { cancelable: true }))
  await flushPromises()
  // An empty list means that nothing was sent at all.
  expect(send.mock.calls.map(([{ assigneeId }]) => assigneeId)).toEqual(asked)
  // The text may stand in the sheet or in the latest toast, so both are searched together.
  expect(document.body.textContent + (useToast().toasts.at(-1)?.text ?? '')).toContain(told)
})
