/*
 * Mounts the history sheet over one stubbed version, once for somebody who may write and once for
 * somebody who may not, and checks in the page body that both see the title, but only the writer
 * the excerpt and something to expand.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { expect, it, onTestFinished, vi } from 'vitest'
import { notesApi } from '@/api/tables/notesApi'
import { iconPlugin } from '@/design/icons/iconPlugin'
import NoteHistorySheet from './NoteHistorySheet.vue'

it.each([true, false])('tells what was taken out only to who may write (%s)', async (canWrite) => {
  const createdAt = '2026-12-14T09:30:00Z'
  const earlier = { id: 'v1', createdAt, title: 'Offene Punkte', excerpt: 'Honorar zu hoch' }
  vi.spyOn(notesApi, 'versions').mockResolvedValue([{ ...earlier, reason: 'edit' }])
  const sheet = mount(NoteHistorySheet, {
    props: { noteId: 'page', canWrite, prepare: vi.fn() },
    attachTo: document.body,
    global: { plugins: [createPinia(), iconPlugin] },
  })
  // A writer's sheet left in the body would fail the reader's case after it.
  onTestFinished(() => sheet.unmount())
  await flushPromises()
  expect(document.body.textContent).toContain('Offene Punkte')
  expect(document.body.textContent!.includes('Honorar zu hoch')).toBe(canWrite)
  expect(!!document.querySelector('[aria-expanded]')).toBe(canWrite)
})
