/*
 * Puts each kind of input into a small form that collects edits, and asks the form whether it has
 * any. An edit is a change by the user that still stands: a value set from outside is none, and
 * changing it back, removing the input or dropping a kept file ends it. What lies in SavedAtOnce
 * does not count.
 */
import { mount, type VueWrapper } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { defineComponent, h, nextTick, shallowRef, type Component } from 'vue'
import { collectEdits } from '@/platform/edits'
import ECheckbox from './choices/ECheckbox.vue'
import ERadioGroup from './choices/ERadioGroup.vue'
import ERange from './choices/ERange.vue'
import ESegmented from './choices/ESegmented.vue'
import ESwitch from './choices/ESwitch.vue'
import IconPicker from './choices/IconPicker.vue'
import EDatePicker from './dates/EDatePicker.vue'
import ETimePicker from './dates/ETimePicker.vue'
import EInput from './fields/EInput.vue'
import SavedAtOnce from './SavedAtOnce.vue'
import EFilePick from './search/EFilePick.vue'
import ESelect from './selects/ESelect.vue'
import OptionChips from './widgets/OptionChips.vue'

const TWO = [
  { value: 'a', label: 'A' },
  { value: 'b', label: 'B' },
]

const write = (text: string) => (form: VueWrapper) => form.get('input').setValue(text)
const press = (selector: string) => (form: VueWrapper) => form.get(selector).trigger('click')
/**
 * The value goes into the selector without quotes, so it must be a plain identifier such as bolt.
 */
const choose = (value: string) => (form: VueWrapper) => form.get(`input[value=${value}]`).setValue(true)
const check = (isOn: boolean) => (form: VueWrapper) => form.get('input').setValue(isOn)
const key = (name: string) => (form: VueWrapper) => form.get('button').trigger('keydown', { key: name })

/**
 * Resolves once Vue has rendered again, so a step must be awaited before hasEdits is asked.
 */
type Step = (form: VueWrapper) => Promise<unknown>
/**
 * The two values are the one mounted with and the one set from outside afterwards; change leads
 * away from the second, and back returns to it. The range is mounted at 5, set to 10, moved to 20
 * and back to 10. Chips use the same press for both, as a second press on a chip takes it off
 * again.
 */
const INPUTS: [name: string, input: Component, props: object, values: unknown[], change: Step, back: Step][] =
  [
    ['a text', EInput, {}, ['Tor', 'Tür'], write('Tür 2'), write('Tür')],
    ['a switch', ESwitch, {}, [true, false], check(true), check(false)],
    ['a box of a list', ECheckbox, { value: 'a' }, [['a'], ['b']], check(true), check(false)],
    ['a radio group', ERadioGroup, { options: TWO }, ['b', 'a'], choose('b'), choose('a')],
    ['a range', ERange, {}, [5, 10], write('20'), write('10')],
    [
      'a segmented choice',
      ESegmented,
      { options: TWO },
      ['b', 'a'],
      press('button + button'),
      press('button'),
    ],
    ['an icon', IconPicker, { icons: ['bolt', 'user'] }, ['user', 'bolt'], choose('user'), choose('bolt')],
    ['chips', OptionChips, { options: TWO }, ['a', null], press('button'), press('button')],
    ['a select', ESelect, { options: TWO }, ['b', 'a'], key('ArrowDown'), key('ArrowUp')],
    ['a day', EDatePicker, {}, ['2026-03-01', '2026-03-02'], write('05.03.2026'), write('02.03.2026')],
    ['a time', ETimePicker, {}, ['07:00', '08:00'], write('9:15'), write('08:00')],
  ]

function mountForm(input: Component, props: object, first: unknown) {
  const value = shallowRef(first)
  const isShown = shallowRef(true)
  let hasEdits = () => false
  const form = mount(
    defineComponent({
      setup() {
        ;({ hasEdits } = collectEdits())
        const model = () => ({
          modelValue: value.value,
          'onUpdate:modelValue': (chosen: unknown) => (value.value = chosen),
        })
        // False renders no input, which unmounts the one that stood there.
        return () => isShown.value && h(input, { ...props, ...model() })
      },
    }),
  )
  return { form, value, isShown, hasEdits: () => hasEdits() }
}

it.each(INPUTS)(
  'counts %s that the user has changed, until it is changed back or gone',
  async (_name, input, props, [first, filledIn], change, changeBack) => {
    const { form, value, isShown, hasEdits } = mountForm(input, props, first)
    // Set by the host and not by the user: from here on this is the value to compare with.
    value.value = filledIn
    await nextTick()
    expect(hasEdits()).toBe(false)

    await change(form)
    expect(hasEdits()).toBe(true)
    await changeBack(form)
    expect(hasEdits()).toBe(false)

    // Changed once more, so that the removal has an edit to end.
    await change(form)
    isShown.value = false
    await nextTick()
    expect(hasEdits()).toBe(false)
  },
)

it('counts a file for as long as its owner keeps it', async () => {
  const kept = shallowRef<File | null>(null)
  // Reads kept while rendering, so clearing it renders the pick anew with nothing held.
  const filePick = () => h(EFilePick, { held: kept.value, onFiles: ([file]) => (kept.value = file!) })
  const { form, hasEdits } = mountForm(filePick, {}, null)
  const input = form.get('input')
  // A script can't assign a plain array to a file input's files, so it is laid over the element's
  // own property.
  Object.defineProperty(input.element, 'files', { value: [new File(['x'], 'Foto.jpg')] })
  await input.trigger('change')
  expect(hasEdits()).toBe(true)
  kept.value = null
  await nextTick()
  expect(hasEdits()).toBe(false)
})

it('leaves out what is saved at once', async () => {
  const isOn = shallowRef(false)
  const atOnce = () =>
    h(SavedAtOnce, () =>
      h(ESwitch, { modelValue: isOn.value, 'onUpdate:modelValue': (chosen) => (isOn.value = chosen) }),
    )
  const { form, hasEdits } = mountForm(atOnce, {}, null)
  await check(true)(form)
  // The first value shows that the switch did change, so the second is not false merely for want
  // of a change.
  expect([isOn.value, hasEdits()]).toEqual([true, false])
})
