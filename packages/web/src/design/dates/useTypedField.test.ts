/*
 * Runs the typed field without a component or an input: a test writes the text, commits it and
 * looks at the model. The model's watcher runs later, so what it does shows only after nextTick.
 */
import { expect, it, vi } from 'vitest'
import { createApp, effectScope, nextTick, ref } from 'vue'
import { readDate, writeDate } from './fieldReadings'
import { useTypedField } from './useTypedField'

function dateField(start: string | null) {
  const model = ref<string | null>(start)
  const onChange = vi.fn()
  const setUp = () =>
    useTypedField(model, {
      write: (value) => writeDate('day', value),
      read: (text) => readDate(text, 'coming', { today: '2026-03-01' }),
      onChange,
    })
  // The app context lets inject work outside a component.
  const field = effectScope().run(() => createApp({}).runWithContext(setUp))!
  return { model, onChange, ...field }
}

it.each([[null], ['']])('gives back the kind of empty it had: %j', (empty) => {
  const { model, text, commit } = dateField(empty)
  text.value = '17.10.'
  commit()
  expect(model.value).toBe('2026-10-17')
  text.value = ' '
  commit()
  expect(model.value).toBe(empty)
})

it('leaves a value of another form alone, which it can not show', () => {
  // The value can't be written as a date, so the text is blank; commit then leaves the model as it
  // is and still returns true.
  const { model, commit } = dateField('Herbst 2026')
  expect([commit(), model.value]).toEqual([true, 'Herbst 2026'])
})

it('keeps the value and the typed text when it can not read it, until the value changes', async () => {
  const { model, text, problem, commit, onChange } = dateField('2026-10-17')
  text.value = '31.02.'
  expect(commit()).toBe(false)
  expect([model.value, text.value]).toEqual(['2026-10-17', '31.02.'])
  expect(problem.value).toContain('verstehe ich nicht')
  expect(onChange).not.toHaveBeenCalled()

  model.value = '2026-10-18'
  await nextTick()
  expect([text.value, problem.value]).toEqual(['18.10.2026', ''])
})

it('tells a change only when there is one', () => {
  const { text, commit, onChange } = dateField('2026-10-17')
  // Read, this is the model's own value again: the text is rewritten in full, but set returns
  // before onChange.
  text.value = '17.10.26'
  commit()
  expect(text.value).toBe('17.10.2026')
  expect(onChange).not.toHaveBeenCalled()
})

it('has no value while another is typed, and keeps what stands there', async () => {
  const { model, text, commit, giveUp } = dateField('2026-10-17')
  text.value = '18.1'
  giveUp()
  await nextTick()
  expect([model.value, text.value]).toEqual(['', '18.1'])
  text.value = '18.10.2026'
  commit()
  // Without this wait the watcher would find '' both before and after and would not run, so the
  // text would stay.
  await nextTick()
  model.value = ''
  await nextTick()
  expect(text.value).toBe('')
})
