import { flushPromises, mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { h, nextTick, ref } from 'vue'
import EDatePicker from '@/design/dates/EDatePicker.vue'
import { acceptConfirm, cancelConfirm, confirmState } from '@/stores/confirm'
import ESheet from './ESheet.vue'

const scrim = () => document.querySelector<HTMLElement>('.e-sheet-layer__scrim')!

function type(field: HTMLInputElement, text: string) {
  field.focus()
  field.dispatchEvent(new InputEvent('beforeinput', { bubbles: true }))
  field.value = text
}

it('closes unasked on a press beside it after the field has been left, which may save what was typed', async () => {
  const happened: string[] = []
  const isRenaming = ref(true)
  const save = () => {
    happened.push('saved')
    isRenaming.value = false
  }
  const sheet = mount(ESheet, {
    props: { modelValue: true, 'onUpdate:modelValue': () => happened.push('closed') },
    slots: { default: () => isRenaming.value && h('input', { onBlur: save }) },
    attachTo: document.body,
  })
  await nextTick()
  type(document.querySelector('input')!, 'Halle 3')
  scrim().click()
  await flushPromises()
  expect(happened).toEqual(['saved', 'closed'])
  sheet.unmount()
})

it('asks before a slip costs typed text, but neither for a search nor for what was taken back', async () => {
  const sheet = mount(ESheet, {
    props: { modelValue: true, title: 'Termin' },
    slots: { default: () => [h('textarea', { value: 'Treffen' }), h('input', { type: 'search' })] },
    attachTo: document.body,
  })
  await nextTick()
  const [note, search] = document.querySelectorAll<HTMLInputElement>('textarea, input[type=search]')
  const slips = [
    () => scrim().click(),
    () => note!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true })),
  ]

  type(search!, 'Halle 3')
  type(note!, 'Treffen am Tor, Schlüssel mitbringen')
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

  await sheet.setProps({ modelValue: false })
  await sheet.setProps({ modelValue: true })
  await nextTick()
  const [again] = document.querySelectorAll<HTMLInputElement>('textarea')
  type(again!, 'Treffen!')
  again!.value = 'Treffen'
  scrim().click()
  await flushPromises()
  expect(confirmState.current).toBeNull()
  expect(sheet.emitted('close')).toHaveLength(2)
  sheet.unmount()
})

it('counts a day that was chosen in the calendar, and drops its question when the end of a save closes it', async () => {
  const day = ref('2026-03-02')
  const sheet = mount(ESheet, {
    props: { modelValue: true, title: 'Frist' },
    slots: { default: () => h(EDatePicker, { modelValue: day.value }) },
    attachTo: document.body,
  })
  await nextTick()
  document.querySelector('.e-date > *')!.dispatchEvent(new MouseEvent('pointerdown', { bubbles: true }))
  day.value = '2026-03-05'
  await nextTick()
  scrim().click()
  await flushPromises()
  expect(confirmState.current?.request.title).toBe('Nicht gespeichert')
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
  document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  await flushPromises()
  expect(isDrawn.value).toBe(false)
  expect(document.activeElement).toBe(button)
  host.unmount()
})
