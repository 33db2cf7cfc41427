/*
 * Mounts the small widgets and checks what their owners get to see: emitted events, attributes,
 * toasts and the question before edits are lost. The tests about leaving use a real router with a
 * history in memory, start a navigation or a closing, and answer through the shared confirm state.
 * What tests attach to the body or stub globally is cleared after each one.
 */
import { enableAutoUnmount, mount } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import { defineComponent, h, nextTick } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { acceptConfirm, cancelConfirm, confirmState } from '@/stores/confirm'
import { useToast } from '@/stores/toasts'
import EInput from '../fields/EInput.vue'
import ESheet from '../sheets/ESheet.vue'
import EAvatar from './EAvatar.vue'
import EChip from './EChip.vue'
import OptionChips from './OptionChips.vue'
import SaveBar from './SaveBar.vue'
import StatusChip from './StatusChip.vue'
import { useCopy } from './useCopy'
import { guardForm } from './useLeaveQuestion'

enableAutoUnmount(afterEach)
afterEach(() => {
  document.body.replaceChildren()
  vi.unstubAllGlobals()
})

it.each([
  ['one at a time', false, 'AA', ['A', null]],
  ['several in the order of choosing', true, 'ABA', [['A'], ['A', 'B'], ['B']]],
])('option chips choose %s', async (_case, multi, presses, expected) => {
  const options = ['A', 'B'].map((value) => ({ value, label: value }))
  const chips = mount(OptionChips<string>, { props: { options, multi } })
  // Each letter is one press: 'B' is at 1 in 'AB' and so presses the second button.
  for (const label of presses) await chips.findAll('button')['AB'.indexOf(label)]!.trigger('click')
  // Pressing 'A' twice gives 'A' and then null. With several, 'ABA' ends with ['B'], as the second
  // 'A' takes the first one out.
  expect(chips.emitted('update:modelValue')).toEqual(expected.map((value) => [value]))
})

it('a chip that can be removed keeps that press to itself', async () => {
  const onRow = vi.fn()
  const row = document.body.appendChild(document.createElement('div'))
  row.addEventListener('click', onRow)

  const label = mount(EChip, { props: { removable: true }, attachTo: row })
  expect(label.element.tagName).toBe('SPAN')
  await label.get('[aria-label=Entfernen]').trigger('click')
  // One event without arguments. The row around the chip hears no click, so removing a chip can't
  // also open the row.
  expect(label.emitted()).toMatchObject({ remove: [[]] })
  expect(onRow).not.toHaveBeenCalled()

  const split = mount(EChip, {
    props: { clickable: true, removable: true, active: true },
    attrs: { 'aria-label': 'Filter' },
  })
  // The selector checks two things at once: the label passed in reaches the inner button, and
  // `active` shows as pressed.
  await split.get('button[aria-label=Filter][aria-pressed=true]').trigger('click')
  expect(split.emitted('click')).toHaveLength(1)
  expect(split.emitted('remove')).toBeUndefined()
})

it('an unknown document status reads as a fault', () => {
  const chip = mount(StatusChip, { props: { status: 'archived' } })
  expect(chip.text()).toBe('Fehler')
  expect(chip.classes()).toContain('tone-rose')
  expect(chip.get('svg').attributes('data-icon')).toBe('ban')
})

function routerForBar() {
  const history = createMemoryHistory()
  // One route takes every path, so '/firma' and '/heute' both resolve and only the guards decide
  // whether a navigation succeeds.
  return createRouter({ history, routes: [{ path: '/:any*', component: {} }] })
}

it('the save bar submits its form or tells its owner, never both', async () => {
  const global = { plugins: [routerForBar()] }
  const byEvent = mount(SaveBar, { global, props: { dirty: true } })
  const bySubmit = mount(SaveBar, { global, props: { dirty: true, submit: true } })
  // The second button is the one that saves.
  for (const bar of [byEvent, bySubmit]) await bar.findAll('button')[1]!.trigger('click')
  expect(byEvent.emitted('save')).toHaveLength(1)
  // An event on top of the submit would make an owner that listens to both save twice.
  expect(bySubmit.emitted('save')).toBeUndefined()
  expect(bySubmit.findAll('button')[1]!.attributes('type')).toBe('submit')

  await byEvent.setProps({ dirty: false })
  expect(byEvent.text()).toContain('Alles gespeichert.')
  // Vue writes a boolean attribute that is set as an empty string, so '' means disabled here.
  expect(byEvent.findAll('button').every((button) => button.attributes('disabled') === '')).toBe(true)
})

it('the save bar lets nobody leave edits behind unasked', async () => {
  const router = routerForBar()
  await router.push('/firma')
  const bar = mount(SaveBar, { global: { plugins: [router] }, props: { dirty: true } })
  // `dispatchEvent` gives false when a listener prevented the default: false means that the
  // browser would ask, true that the tab closes freely.
  const closesTab = () => window.dispatchEvent(new Event('beforeunload', { cancelable: true }))

  async function leave(answer: () => unknown) {
    // Not awaited yet: the guard holds the navigation until the question is answered, so awaiting
    // it here would never end.
    const left = router.push('/heute')
    await vi.waitFor(() => expect(confirmState.current?.request.title).toBe('Nicht gespeichert'))
    answer()
    await left
    return router.currentRoute.value.path
  }
  expect(await leave(cancelConfirm)).toBe('/firma')
  expect(closesTab()).toBe(false)
  // The bar is still dirty, but accepting marks this navigation as wanted and lets it through.
  expect(await leave(acceptConfirm)).toBe('/heute')

  // The test mounts the bar itself, not through a route, so it outlives the navigation and its
  // guard still runs. Without edits it passes at once.
  await bar.setProps({ dirty: false })
  await router.push('/firma')
  expect(router.currentRoute.value.path).toBe('/firma')
  expect(closesTab()).toBe(true)
})

/**
 * `guardForm` needs a component's setup for the router and for its clean-up. The variable carries
 * what it returns out to the tests, and belongs to the form mounted last.
 */
let forgetEdits = () => {}
const GuardedForm = defineComponent({
  setup() {
    forgetEdits = guardForm()
    return () => h(EInput)
  },
})

it('a form on a page lets nobody leave what was entered unasked, until it is saved', async () => {
  const router = routerForBar()
  await router.push('/firma')
  const form = mount(GuardedForm, { global: { plugins: [router] } })
  await form.get('input').setValue('Halle 3')
  const left = router.push('/heute')
  await vi.waitFor(() => expect(confirmState.current?.request.title).toBe('Nicht gespeichert'))
  cancelConfirm()
  await left
  expect(router.currentRoute.value.path).toBe('/firma')

  // The input still holds 'Halle 3'. What counts is that the edit is forgotten, not that the field
  // is empty.
  forgetEdits()
  await router.push('/heute')
  expect(router.currentRoute.value.path).toBe('/heute')
})

it('a form with a button of its own lets no slip close the sheet around it, until it is saved', async () => {
  const sheet = mount(ESheet, {
    props: { modelValue: true },
    slots: { default: () => h(GuardedForm) },
    global: { plugins: [routerForBar()] },
  })
  // Looked up in the document on each call, as the sheet's panel isn't reached through the wrapper
  // here.
  const panel = () => document.querySelector('.e-sheet')!
  const slip = () => panel().dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  await sheet.getComponent(EInput).get('input').setValue('31.12.2026')
  slip()
  await vi.waitFor(() => expect(confirmState.current?.request.title).toBe('Nicht gespeichert'))
  cancelConfirm()
  await nextTick()
  expect(sheet.emitted('update:modelValue')).toBeUndefined()

  // The same key press now closes the sheet without a question. The single [false] also proves
  // that the cancelled press didn't close it later.
  forgetEdits()
  slip()
  await vi.waitFor(() => expect(sheet.emitted('update:modelValue')).toEqual([[false]]))
})

it('an avatar falls back to initials when its picture is broken', async () => {
  // Without a picture the name has to serve both ways: its first two words give the initials 'NB',
  // and the whole of it stays as the label.
  const avatar = mount(EAvatar, { props: { name: 'Nord Bau GmbH', src: '/gone.png' } })
  await avatar.get('img').trigger('error')
  expect(avatar.text()).toBe('NB')
  expect(avatar.attributes()).toMatchObject({ role: 'img', 'aria-label': 'Nord Bau GmbH' })
})

it('copying falls back to the selection and tells how it went', async () => {
  const copy = useCopy()
  const button = document.body.appendChild(document.createElement('button'))
  // Copying by selection moves the focus into a textarea, so the test starts from a focused button
  // to see that it gets the focus back.
  button.focus()
  // The clipboard is there but refuses, which forces the way through the selection.
  vi.stubGlobal('navigator', { clipboard: { writeText: () => Promise.reject(new Error('refused')) } })
  let selected = ''
  document.execCommand = vi.fn(() => {
    // Read during the call, because the textarea is gone once `copy` has finished.
    selected = (document.activeElement as HTMLTextAreaElement).value
    return true
  })

  expect(await copy('VND-1', 'Nummer kopiert.')).toBe(true)
  expect(selected).toBe('VND-1')
  expect(document.activeElement).toBe(button)
  expect(document.querySelector('textarea')).toBeNull()

  // Now both ways fail. Without a `refusedHint` that ends in the error toast, and `copy` gives
  // false instead of throwing.
  vi.mocked(document.execCommand).mockReturnValue(false)
  expect(await copy('VND-1')).toBe(false)
  expect(useToast().toasts.map(({ tone }) => tone)).toEqual(['success', 'error'])
})
