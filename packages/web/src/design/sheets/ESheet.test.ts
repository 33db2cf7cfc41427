/*
 * Mounts the sheet in the real document, since scrim, grab handle and focus are looked up there,
 * and closes it by a press beside it, a pull, Escape or its owner. The cases check when a question
 * comes first, through the shared confirm store, and that saving, closing and the return of focus
 * happen in the right order. Each test unmounts what it mounted, because the lookups search the
 * whole document.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { h, nextTick, ref } from 'vue'
import ETextarea from '@/design/fields/ETextarea.vue'
import ESearchField from '@/design/search/ESearchField.vue'
import { acceptConfirm, cancelConfirm, confirmState } from '@/stores/confirm'
import ESheet from './ESheet.vue'

// Answers no to every media query, whatever it asks.
vi.stubGlobal('matchMedia', () => ({ matches: false, addEventListener() {} })) // a phone

const scrim = () => document.querySelector<HTMLElement>('.e-sheet-layer__scrim')!

/**
 * Focuses first, so that a later slip has a field to leave. Setting the value from code fires no
 * event, hence the bubbling input event; the returned promise waits for the redraw.
 */
function type(field: HTMLInputElement | HTMLTextAreaElement, text: string) {
  field.focus()
  field.value = text
  field.dispatchEvent(new InputEvent('input', { bubbles: true }))
  return nextTick()
}

function pullDown() {
  const grab = document.querySelector<HTMLElement>('.e-sheet__grab')!
  // Dispatched events belong to no active pointer, for which a browser's setPointerCapture throws.
  grab.setPointerCapture = () => {}
  for (const [type, clientY] of [
    ['pointerdown', 0],
    ['pointermove', 200],
    ['pointerup', 200],
  ] as const)
    grab.dispatchEvent(new PointerEvent(type, { clientY }))
}

it.each([
  ['a press beside it', () => scrim().click()],
  ['a pull', pullDown],
])('closes unasked on %s after the field has been left, which may save what was typed', async (_, slip) => {
  const happened: string[] = []
  const isRenaming = ref(true)
  const save = () => {
    happened.push('saved')
    isRenaming.value = false
  }
  // The handler only records and leaves modelValue true, so `happened` shows the bare order of
  // events. Saving on blur also takes the textarea out of the sheet.
  const sheet = mount(ESheet, {
    props: { modelValue: true, 'onUpdate:modelValue': () => happened.push('closed') },
    slots: { default: () => isRenaming.value && h(ETextarea, { onBlur: save }) },
    attachTo: document.body,
  })
  await nextTick()
  await type(document.querySelector('textarea')!, 'Halle 3')
  slip()
  await flushPromises()
  expect(happened).toEqual(['saved', 'closed'])
  sheet.unmount()
})

it('asks before a slip costs a change, but neither for a search nor for what was taken back', async () => {
  const text = ref('Treffen')
  const sheet = mount(ESheet, {
    props: { modelValue: true, title: 'Termin' },
    slots: {
      default: () => [
        h(ETextarea, { modelValue: text.value, 'onUpdate:modelValue': (typed) => (text.value = typed) }),
        h(ESearchField),
      ],
    },
    attachTo: document.body,
  })
  await nextTick()
  const [note, search] = document.querySelectorAll<HTMLTextAreaElement>('textarea, input[type=search]')
  const slips = [
    () => scrim().click(),
    () => note!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true })),
  ]

  await type(search!, 'Halle 3')
  await type(note!, 'Treffen am Tor, Schlüssel mitbringen')
  // Each question is declined, so the second slip meets the same open sheet and the same change,
  // with the focus back in the note.
  for (const slip of slips) {
    slip()
    await flushPromises()
    expect(confirmState.current?.request.title).toBe('Nicht gespeichert')
    cancelConfirm()
    await flushPromises()
    expect(sheet.emitted('close')).toBeUndefined()
    expect(document.activeElement).toBe(note)
  }

  slips[0]!()
  await flushPromises()
  await acceptConfirm()
  await flushPromises()
  expect(sheet.emitted('close')).toHaveLength(1)

  // Nothing here answers the close event, so the prop is still true and has to be set by hand. The
  // text is reset while the sheet is closed, which makes “Treffen” the state it opens with.
  await sheet.setProps({ modelValue: false })
  text.value = 'Treffen' // its owner fills the form anew
  await sheet.setProps({ modelValue: true })
  await nextTick()
  const again = document.querySelector('textarea')!
  await type(again, 'Treffen!')
  // Back to the text it opened with: no question is due, and the count of close events goes from
  // one to two.
  await type(again, 'Treffen')
  scrim().click()
  await flushPromises()
  expect(confirmState.current).toBeNull()
  expect(sheet.emitted('close')).toHaveLength(2)
  sheet.unmount()
})

it('drops its question when the end of a save closes it', async () => {
  const sheet = mount(ESheet, { props: { modelValue: true, unsaved: true }, attachTo: document.body })
  await nextTick()
  scrim().click()
  await flushPromises()
  expect(confirmState.current?.request.title).toBe('Nicht gespeichert')
  // The owner closes the sheet while the question stands. confirmState lives outside the sheet, so
  // a question left there would outlast it.
  await sheet.setProps({ modelValue: false })
  expect(confirmState.current).toBeNull()
  sheet.unmount()
})

it('gives the focus back when its host takes it away on closing', async () => {
  const isDrawn = ref(false)
  const host = mount(
    () => [
      h('button', { onClick: () => (isDrawn.value = true) }),
      isDrawn.value && h(ESheet, { modelValue: true, onClose: () => (isDrawn.value = false) }),
    ],
    { attachTo: document.body },
  )
  const button = host.get('button').element
  button.focus()
  button.click()
  await flushPromises()
  expect(document.activeElement).not.toBe(button)
  // Sent from wherever the sheet has put the focus, and bubbles up from there.
  document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  await flushPromises()
  expect(isDrawn.value).toBe(false)
  expect(document.activeElement).toBe(button)
  host.unmount()
})
