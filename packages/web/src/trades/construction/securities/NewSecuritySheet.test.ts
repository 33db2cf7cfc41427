/*
 * Mounts the form with an empty list of known securities, lets the list grow while the form is
 * open, and checks what submitting hands to the API.
 */
import 'fake-indexeddb/auto'
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { bauApi } from '@/api/tables/bauApi'
import FormSheet from '@/design/sheets/FormSheet.vue'
import NewSecuritySheet from './NewSecuritySheet.vue'

it('counts as known only what stood in the list when the form was opened', async () => {
  setActivePinia(createPinia())
  const theirs = { id: 'theirs' } as never
  const create = vi.spyOn(bauApi, 'createSecurity').mockResolvedValue({ security: theirs })
  const sheet = mount(NewSecuritySheet, { props: { caseId: 'site', known: [], modelValue: true } })
  await sheet.setProps({ known: [theirs] }) // the list has loaded anew below the form
  sheet.getComponent(FormSheet).vm.$emit('submit')
  await flushPromises()
  // Still the empty list from the opening, although the prop holds `theirs` by now.
  expect(create).toHaveBeenCalledWith('site', expect.anything(), [])
})
