/*
 * Mounts the sheet with its network calls stubbed, opens it, picks a colleague through the
 * select's own event and submits the form. What counts is the target handed to `sendReview`, since
 * that is what a later look for the same request has to match.
 */
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { afterEach, expect, it, vi } from 'vitest'
import { membersApi } from '@/api/tables/membersApi'
import { peopleApi } from '@/api/tables/peopleApi'
import ESelect from '@/design/selects/ESelect.vue'
import ReviewSheet from './ReviewSheet.vue'

enableAutoUnmount(afterEach)

it('looks for a request to one of two namesakes by the name that reviews have, or a lost answer would double it', async () => {
  // The list tells namesakes apart by adding the address to `name`, so this label differs from the
  // plain name in the answer to `sendReview`.
  const son = { userId: 'u2', name: 'Jonas Brand (sohn@brand.example)', email: 'sohn@brand.example' }
  vi.spyOn(membersApi, 'members').mockResolvedValue({ items: [son], canManage: false } as never)
  vi.spyOn(peopleApi, 'groups').mockResolvedValue({ items: [] } as never)
  vi.spyOn(peopleApi, 'reviews').mockResolvedValue({ items: [] } as never)
  const send = vi.spyOn(peopleApi, 'sendReview').mockResolvedValue({ targetName: 'Jonas Brand' } as never)
  const props = { documentId: 'd', known: [], modelValue: false }
  const sheet = mount(ReviewSheet, { props, global: { plugins: [createPinia()] }, attachTo: document.body })
  await sheet.setProps({ modelValue: true })
  await flushPromises()
  sheet.getComponent(ESelect).vm.$emit('update:modelValue', 'user:u2')
  document.querySelector('form')!.dispatchEvent(new Event('submit', { cancelable: true }))
  await flushPromises()
  expect(send.mock.calls[0]?.[1]).toEqual({ kind: 'user', id: 'u2', targetName: 'Jonas Brand' })
})
