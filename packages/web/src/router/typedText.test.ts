/*
 * Checks that text typed into a screen's textarea is offered for copying once the record behind
 * the screen vanishes and the textarea leaves the page.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it } from 'vitest'
import { h, ref, watch } from 'vue'
import { useToast } from '@/stores/toasts'
import { rescueTypedText } from './typedText'

it('offers what was typed in a screen that goes with its record', async () => {
  setActivePinia(createPinia())
  const isThere = ref(true)
  const screen = mount(
    {
      setup() {
        // The sync flush calls the rescue inside the assignment to `isThere`, before Vue renders
        // again, so the textarea is still connected when the fields are collected.
        watch(isThere, () => rescueTypedText('Das Projekt ist weg.'), { flush: 'sync' })
        return () => isThere.value && h('textarea')
      },
    },
    { attachTo: document.body },
  )
  await screen.get('textarea').setValue('Estrich ist noch feucht')

  isThere.value = false
  await flushPromises()
  expect(useToast().toasts).toMatchObject([{ text: expect.stringContaining('ist noch da') }])
  screen.unmount()
})
