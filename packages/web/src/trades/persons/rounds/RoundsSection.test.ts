/*
 * Mounts the section and checks that its open form warns of a title that is already among the
 * rounds handed in.
 */
import { flushPromises, mount } from '@vue/test-utils'
import type { ReturnRound } from '@vandrel/shared/wire/persons'
import { createPinia } from 'pinia'
import { expect, it, onTestFinished, vi } from 'vitest'
import { iconPlugin } from '@/design/icons/iconPlugin'
import RoundsSection from './RoundsSection.vue'

it('says that a colleague has just asked the parents for the same', async () => {
  const section = mount(RoundsSection, {
    props: { rounds: [], groups: [], canWrite: true },
    attachTo: document.body,
    global: { plugins: [createPinia(), iconPlugin] },
  })
  // Attached to the body, the section would outlive a failed test without this.
  onTestFinished(() => section.unmount())
  await section.find('button').trigger('click')
  expect(section.emitted('reload')).toHaveLength(1)
  const counts = { done: 0, open: 0, total: 0 }
  const asked = { id: 'r', kind: 'einverstaendnis', title: 'Ausflug Feuerwehr', dueDate: null } as const
  const trip: ReturnRound = { ...asked, counts, items: [] }
  await section.setProps({ rounds: [trip] })
  // The form's input is looked for only once pending dynamic imports are done, and in the whole
  // document, as it need not lie within the section's own element.
  await vi.dynamicImportSettled()
  const title = document.querySelector<HTMLInputElement>('input[maxlength="200"]')!
  title.value = 'Ausflug Feuerwehr'
  title.dispatchEvent(new Event('input'))
  await flushPromises()
  expect(document.body.textContent).toContain('„Ausflug Feuerwehr“ gibt es schon.')
})
