/*
 * Mounts the sheet for a new zone in one project and types names into it, to see when it warns
 * that a zone of that name exists. The stubbed list holds one zone of this project and one of
 * another.
 */
import { flushPromises, mount } from '@vue/test-utils'
import type { FilingZone } from '@vandrel/shared/wire/folders'
import { createPinia } from 'pinia'
import { expect, it, onTestFinished, vi } from 'vitest'
import { ablageApi } from '@/api/tables/ablageApi'
import { iconPlugin } from '@/design/icons/iconPlugin'
import DropzoneEditSheet from './DropzoneEditSheet.vue'

it('says that a colleague has just made the zone, but not of one in another project', async () => {
  const zones = [
    { id: 'a', name: 'Lieferscheine', caseId: 'hofer' },
    { id: 'b', name: 'Fotos', caseId: 'lindner' },
  ]
  vi.spyOn(ablageApi.dropzones, 'list').mockResolvedValue(zones as FilingZone[])
  const sheet = mount(DropzoneEditSheet, {
    props: { modelValue: true, zone: null, folders: [], caseId: 'lindner' },
    attachTo: document.body,
    global: { plugins: [createPinia(), iconPlugin] },
  })
  // Registered before the checks, so the sheet leaves the document even when one fails.
  onTestFinished(() => sheet.unmount())
  await flushPromises()
  const name = document.querySelector<HTMLInputElement>('[role=dialog] input')!
  // "Lieferscheine" belongs to "hofer" and is free here; "fotos" matches "Fotos" of "lindner"
  // despite the small letter.
  for (const [typed, isThere] of [
    ['Lieferscheine', false],
    ['fotos', true],
  ] as const) {
    name.value = typed
    // Setting the value from a script fires no event, so the sheet would not notice it.
    name.dispatchEvent(new Event('input'))
    await flushPromises()
    expect(document.body.textContent!.includes('gibt es schon')).toBe(isThere)
  }
})
