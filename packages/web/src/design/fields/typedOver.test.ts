/*
 * Plays entering a field by mouse and by keyboard, and checks what is marked afterwards.
 */
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { vTypedOver } from './typedOver'

it('marks the proposal when the field is entered, and lets a later click set the cursor', async () => {
  const template = '<input v-typed-over value="15" />'
  const { element } = mount({ template, directives: { typedOver: vTypedOver } }, { attachTo: document.body })
  const input = element as HTMLInputElement
  const marked = () => input.value.slice(input.selectionStart!, input.selectionEnd!)
  function click(at: number) {
    // Must come before the focus: the directive compares the target with the active element here
    // to tell an entering click from a later one.
    input.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }))
    input.focus()
    // Undoes the mark made at the focus, so that the click has to set it again.
    input.setSelectionRange(at, at)
    input.dispatchEvent(new MouseEvent('click', { bubbles: true }))
    return marked()
  }

  expect([click(1), click(1)]).toEqual(['15', ''])
  input.blur()
  input.focus() // by keyboard
  expect([marked(), click(1)]).toEqual(['15', ''])
})
