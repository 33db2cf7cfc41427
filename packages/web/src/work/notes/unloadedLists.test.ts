/*
 * Mounts two lists whose first load fails and whose second brings nothing, and checks that the
 * sentence for an empty list appears only after the second.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { afterEach, expect, it, onTestFinished, vi } from 'vitest'
import type { Component } from 'vue'
import { ApiError } from '@/api/errors'
import { delegatedTasksApi } from '@/api/tables/delegatedTasksApi'
import { notesApi } from '@/api/tables/notesApi'
import { iconPlugin } from '@/design/icons/iconPlugin'
import NoteHistorySheet from './sheets/NoteHistorySheet.vue'
import DelegatedList from './todos/DelegatedList.vue'

afterEach(() => void vi.restoreAllMocks())
const deadLine = new ApiError(0, 'network', 'Keine Verbindung.')

it.each<[string, Component, object]>([
  ['Nichts vergeben', DelegatedList, { canWrite: true }],
  ['Noch keine früheren Fassungen', NoteHistorySheet, { noteId: 'page', canWrite: true, prepare: vi.fn() }],
])('doesn’t say "%s" of a list that could not be loaded', async (claim, list, props) => {
  // Both calls are prepared for either case: the first is rejected, later ones answer with an
  // empty list.
  vi.spyOn(delegatedTasksApi, 'delegated').mockRejectedValueOnce(deadLine).mockResolvedValue([])
  vi.spyOn(notesApi, 'versions').mockRejectedValueOnce(deadLine).mockResolvedValue([])
  const shown = mount(list, {
    props,
    attachTo: document.body,
    global: { plugins: [createPinia(), iconPlugin] },
  })
  onTestFinished(() => shown.unmount())
  await flushPromises()
  expect(document.body.textContent).not.toContain(claim)

  // Searched in the whole document, not just in the mounted wrapper.
  const again = [...document.querySelectorAll('button')].find((one) => one.textContent === 'Nochmal')
  again!.click()
  await flushPromises()
  // Proves that the sentence is really worded like this, so the check before the retry can't pass
  // through a mere misspelling.
  expect(document.body.textContent).toContain(claim)
})
