/*
 * Checks that saving a new weight keeps a status that changed on the server after the page had got
 * its bucket.
 */
import type { StorageBucket, StoragePool } from '@vandrel/shared/wire/storagePool'
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, onTestFinished, vi } from 'vitest'
import { storagePoolApi } from '@/api/tables/storagePoolApi'
import { iconPlugin } from '@/design/icons/iconPlugin'
import EditBucketSheet from './EditBucketSheet.vue'

it('leaves a location being emptied that another operator has begun to empty', async () => {
  setActivePinia(createPinia())
  const bucket = { id: 'fsn1', name: 'Falkenstein', weight: 100, status: 'active' } as StorageBucket
  // The page still holds 'active' while the server already says 'draining', so the patch shows
  // which of the two the sheet went by.
  const now = { buckets: [{ ...bucket, status: 'draining' }] } as unknown as StoragePool
  vi.spyOn(storagePoolApi, 'pool').mockResolvedValue(now)
  const patch = vi.spyOn(storagePoolApi, 'patchBucket').mockResolvedValue(null)
  const sheet = mount(EditBucketSheet, {
    props: { modelValue: false, bucket, reload: () => Promise.resolve() },
    attachTo: document.body,
    global: { plugins: [iconPlugin] },
  })
  onTestFinished(() => sheet.unmount())
  // Mounted closed and opened only now, so that the sheet sees modelValue change from false to
  // true.
  await sheet.setProps({ modelValue: true })
  await flushPromises()

  const weight = document.querySelector<HTMLInputElement>('#edit-bucket input')!
  weight.value = '50'
  weight.dispatchEvent(new Event('input'))
  // Without cancelable, a preventDefault in the submit handler would have no effect.
  document.querySelector('form')!.dispatchEvent(new Event('submit', { cancelable: true }))
  await flushPromises()
  expect(patch).toHaveBeenCalledWith(bucket.id, { weight: 50, status: 'draining' })
})
