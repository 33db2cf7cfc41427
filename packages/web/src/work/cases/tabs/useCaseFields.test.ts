/*
 * Mounts `useCaseFields` twice, with and then without the project's detail, to show that the
 * fields outlive the first screen.
 */
import type { CaseDetail } from '@vandrel/shared/wire/cases'
import { flushPromises } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { shallowRef } from 'vue'
import { mountAt } from '@/testing/mountAt'
import { sessionOf } from '@/testing/sessions'
import { useAuthStore } from '@/stores/auth'
import { useCaseFields } from './useCaseFields'

it('knows the fields of a project without network once the device has seen one, though none is filled in', async () => {
  const detail = shallowRef<CaseDetail | null>(null)
  const open = () =>
    mountAt('projekt', '', () => {
      // Set before the composable runs, and the same in both mounts.
      useAuthStore().user = sessionOf('mia').user
      return useCaseFields(
        () => 'project',
        () => detail.value,
      )
    })
  const { leave } = await open()
  detail.value = {
    details: [{ key: 'baustelle', label: 'Baustelle', type: 'text', value: null }],
  } as CaseDetail
  // Lets the watchers and pending promises finish before the screen is left.
  await flushPromises()
  await leave()

  detail.value = null
  const { state } = await open()
  await flushPromises()
  // Only the key returns, without label or value.
  expect(state.value).toEqual([{ key: 'baustelle' }])
})
