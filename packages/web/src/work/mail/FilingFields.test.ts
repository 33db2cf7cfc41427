/*
 * Mounts the filing fields with a chosen project that the loaded list doesn't contain, and checks
 * that the choice is still shown.
 */
import { mount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { expect, it } from 'vitest'
import { shallowRef } from 'vue'
import { iconPlugin } from '@/design/icons/iconPlugin'
import FilingFields from './FilingFields.vue'

it('shows that mails go to a project also when it was archived since', () => {
  // Only `b` is offered while `caseId` is `a`, as happens when the list holds active projects
  // only.
  const choices = { folders: shallowRef([]), projects: shallowRef([{ value: 'b', label: 'Küche Hofer' }]) }
  const props = { choices: choices as never, tagsExample: '', folderId: '', caseId: 'a', tags: '' }
  const fields = mount(FilingFields, { props, global: { plugins: [createPinia(), iconPlugin] } })
  expect(fields.text()).toContain('Zugeordnetes Projekt')
})
