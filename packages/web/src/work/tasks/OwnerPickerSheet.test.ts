/*
 * Goes through one choice of an owner whose first request is lost and whose second succeeds. The
 * sheet must show who is away, and must say whom a colleague had chosen meanwhile, though only
 * once the choice has gone through.
 */
import { flushPromises, mount } from '@vue/test-utils'
import type { FirmMember } from '@vandrel/shared/wire/people'
import type { Deadline } from '@vandrel/shared/wire/tasks'
import { createPinia } from 'pinia'
import { expect, it, onTestFinished, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { absencesApi } from '@/api/tables/absencesApi'
import { api } from '@/api/tables/api'
import { membersApi } from '@/api/tables/membersApi'
import { peopleApi } from '@/api/tables/peopleApi'
import { iconPlugin } from '@/design/icons/iconPlugin'
import { useToast } from '@/stores/toasts'
import OwnerPickerSheet from './OwnerPickerSheet.vue'

it('says who is away, and whom a colleague had chosen meanwhile, also when the first answer was lost', async () => {
  const deadline = { id: 'd', title: 'Abnahme', owner: null } as Deadline
  // The name is also the id, which ties the absence below to Leyla.
  const [leyla, jonas] = ['Leyla Demir', 'Jonas Brand'].map((name) => ({ id: name, name }))
  const items = [leyla, jonas].map((person) => ({ userId: person!.id, name: person!.name }) as FirmMember)
  vi.spyOn(membersApi, 'members').mockResolvedValue({ items, canManage: false })
  // The first look at the deadlines finds Leyla as owner, later ones find Jonas.
  vi.spyOn(api.deadlines, 'list')
    .mockResolvedValueOnce([{ ...deadline, owner: leyla }])
    .mockResolvedValue([{ ...deadline, owner: jonas }])
  // The first attempt fails as if the line were dead, the second is answered with Jonas.
  vi.spyOn(peopleApi, 'setDeadlineOwner')
    .mockRejectedValueOnce(new ApiError(0, 'network', 'Keine Verbindung.'))
    .mockResolvedValue({ ...deadline, owner: jonas })
  const away = {
    userId: 'Leyla Demir',
    name: 'Leyla Demir',
    isMe: false,
    label: 'Urlaub',
    until: '2099-01-08',
  }
  vi.spyOn(absencesApi, 'today').mockResolvedValue({ items: [away] })
  const props = { modelValue: true, deadline }
  const global = { plugins: [iconPlugin, createPinia()] }
  const sheet = mount(OwnerPickerSheet, { props, attachTo: document.body, global })
  onTestFinished(() => {
    sheet.unmount()
    vi.restoreAllMocks()
  })
  await flushPromises()
  expect(document.body.textContent).toContain('Urlaub bis 08.01.2099')
  // From here on the deadline handed in names Leyla itself. The sheet must still count her as
  // news, since it was opened with nobody chosen.
  await sheet.setProps({ deadline: { ...deadline, owner: leyla } }) // the page has looked again

  // The first click is the lost one and gives no hint, the second names Leyla.
  for (const told of [[], ['Inzwischen stand hier „Leyla Demir“.']]) {
    const row = [...document.querySelectorAll('button')].find((one) => one.textContent.includes('Jonas'))
    row!.click()
    await flushPromises()
    // Only toasts of tone info count, so one about the failure wouldn't disturb the comparison.
    expect(
      useToast()
        .toasts.filter(({ tone }) => tone === 'info')
        .map(({ text }) => text),
    ).toEqual(told)
  }
})
