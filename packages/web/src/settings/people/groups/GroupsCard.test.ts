/*
 * The groups card is mounted while the API still answers with an empty list. The answer then
 * changes before the name field gets the focus, so the warning can only come from a later load.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { expect, it, onTestFinished, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { peopleApi } from '@/api/tables/peopleApi'
import { iconPlugin } from '@/design/icons/iconPlugin'
import GroupsCard from './GroupsCard.vue'

it('says that a colleague has made the same group since the page was opened', async () => {
  const groups = vi.spyOn(peopleApi, 'groups').mockResolvedValue({ items: [] })
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [{ path: '/', component: GroupsCard }],
  })
  const card = mount(GroupsCard, {
    props: { members: [] },
    global: { plugins: [createPinia(), router, iconPlugin] },
  })
  onTestFinished(() => card.unmount())
  await flushPromises()

  // The typed name differs from the stored „Bauleitung“ in its capital and a trailing space, and
  // still counts as the same. The message quotes it trimmed, in the typer's own spelling.
  groups.mockResolvedValue({ items: [{ id: 'g', name: 'Bauleitung', members: [] }] })
  await card.get('input').trigger('focus')
  await card.get('input').setValue('bauleitung ')
  await flushPromises()
  expect(card.text()).toContain('„bauleitung“ gibt es schon.')
})
