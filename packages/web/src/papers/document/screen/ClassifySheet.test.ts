/*
 * Mounts the classification form in the page and checks it against a document that changes
 * underneath it, and against a project that the list of choices lacks.
 */
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { afterEach, expect, it } from 'vitest'
import { documentDetail } from '@/testing/documents'
import ClassifySheet from './ClassifySheet.vue'

enableAutoUnmount(afterEach)

it('leaves alone what was read while the form was open', async () => {
  const doc = documentDetail('a', { title: 'scan1', docType: 'sonstiges', case: null })
  const sheet = mount(ClassifySheet, {
    props: { doc, cases: [], saving: false, modelValue: true },
    attachTo: document.body,
  })
  // A new reading arrives while the form is open. Neither its title nor its `rechnung` may end up
  // in what is saved.
  await sheet.setProps({ doc: { ...doc, title: 'Brandner 1187', docType: 'rechnung' } })
  await flushPromises()
  const form = document.querySelector('form')!
  const title = form.querySelector('input')!
  title.value = 'Holz für Hofer'
  title.dispatchEvent(new Event('input'))
  form.dispatchEvent(new Event('submit', { cancelable: true }))
  // Only the typed title is sent, together with the document as it was at opening, still titled
  // `scan1`. Compared with the newer one, the untouched `sonstiges` would look like a change and
  // undo the reading.
  expect(sheet.emitted('save')).toEqual([[{ title: 'Holz für Hofer' }, doc]])
})

it('names the archived project of a document, which is no choice any more', async () => {
  const doc = documentDetail('a', { case: { id: 'c', name: 'Treppe Aydin', number: null, kind: 'project' } })
  mount(ClassifySheet, {
    props: { doc, cases: [], saving: false, modelValue: true },
    attachTo: document.body,
  })
  await flushPromises()
  expect(document.querySelector('form')!.textContent).toContain('Treppe Aydin')
})
