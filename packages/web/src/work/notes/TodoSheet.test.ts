import type { Todo } from '@vandrel/shared/wire/notes'
import { flushPromises, mount } from '@vue/test-utils'
import { expect, it, onTestFinished, vi } from 'vitest'
import { api } from '@/api/tables/api'
import { iconPlugin } from '@/design/icons/iconPlugin'
import TodoSheet from './TodoSheet.vue'

it('follows a colleague who moves the to-do, until the user changes something', async () => {
  vi.spyOn(api.forms, 'people').mockResolvedValue([])
  const todo = { id: 'a', title: 'Leim bestellen', dueDate: '2026-12-29' } as Todo
  const sheet = mount(TodoSheet, {
    props: { todo },
    attachTo: document.body,
    global: { plugins: [iconPlugin], directives: { press: {} } },
  })
  onTestFinished(() => sheet.unmount())
  const moved = { ...todo, dueDate: '2027-01-20' }
  await sheet.setProps({ latest: moved })
  const [title, due] = document.querySelectorAll('input')
  expect(due!.value).toBe('20.01.2027')

  title!.value = 'Leim bestellen, 5 kg'
  title!.dispatchEvent(new Event('input'))
  await sheet.setProps({ latest: { ...todo, dueDate: '2027-01-25' } })
  document.querySelector('form')!.dispatchEvent(new Event('submit', { cancelable: true }))
  await flushPromises()
  const input = { title: 'Leim bestellen, 5 kg', dueDate: '2027-01-20' }
  expect(sheet.emitted('save')).toMatchObject([[input, expect.any(Function), moved]])
})
