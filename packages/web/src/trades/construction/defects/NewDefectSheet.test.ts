import 'fake-indexeddb/auto'
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { setSessionOwner } from '@/api/session'
import { bauApi } from '@/api/tables/bauApi'
import EInput from '@/design/fields/EInput.vue'
import FormSheet from '@/design/sheets/FormSheet.vue'
import { bauOutbox } from '../offline/bauOutbox'
import NewDefectSheet from './NewDefectSheet.vue'

// After a 503 nothing waits in the outbox, while after a 401 the entry does, so it can outlast the
// lost session.
it.each([
  { answer: 'the server fails for a moment', status: 503, waiting: 0 },
  { answer: 'the session has run out', status: 401, waiting: 1 },
])('leaves what is still being corrected to its sheet: $answer', async ({ status, waiting }) => {
  localStorage.clear()
  setActivePinia(createPinia())
  setSessionOwner({ userId: 'jonas', tenantId: 'kessler' })
  const create = vi.spyOn(bauApi, 'createDefect').mockRejectedValue(new ApiError(status, 'failed', 'Gleich.'))
  const outbox = bauOutbox()
  const sheet = mount(NewDefectSheet, { props: { caseId: 'site', outbox, modelValue: true } })
  sheet.getComponent(EInput).vm.$emit('update:modelValue', 'Türblatt schleift')
  sheet.getComponent(FormSheet).vm.$emit('submit')
  await flushPromises()
  expect(create).toHaveBeenCalled()
  // The sheet asks to be closed by this event; without it, it stays open with what was typed.
  expect(sheet.emitted('update:modelValue')).toBeUndefined()
  expect(outbox.list()).toHaveLength(waiting)
})
