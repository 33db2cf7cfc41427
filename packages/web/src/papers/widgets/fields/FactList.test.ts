/*
 * Tests the list of facts through its rendered page: what a row shows, and how a correction is
 * opened, checked, saved, refused or given up. Most tests start from `correcting`, which mounts
 * the list with a fake `save` and opens the first correction. From there they type and submit as a
 * person would, then look at the calls of `save`, the alert, the form and the focused element.
 * Both the props and the answer of `save` are changed midway, to show what becomes of text that
 * isn't saved yet.
 */
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { useToast } from '@/stores/toasts'
import { sampleFact } from '@/testing/sampleFact'
import FactList from './FactList.vue'

// The lists are attached to the real body, so one left over would bring its fields and focus into
// the next test.
enableAutoUnmount(afterEach)

/**
 * The superseded IBAN has no row, so the invoice number comes second. Its low confidence of 0.1
 * must not show, as a user has entered it.
 */
const facts = [
  sampleFact('total_gross', '1250', {
    valueType: 'money',
    valueNum: 1250,
    confidence: 0.7,
    page: 2,
    quote: 'Summe 1.250,00',
  }),
  sampleFact('iban', 'alt', { status: 'superseded' }),
  sampleFact('invoice_number', '1187', { source: 'user', status: 'confirmed', confidence: 0.1 }),
  sampleFact('sender', 'Brandner'),
]

async function correcting(save = vi.fn(), shown = facts) {
  // Only elements within the document can take the focus, which these tests follow through
  // `document.activeElement`.
  const list = mount(FactList, { props: { facts: shown, editable: true, save }, attachTo: document.body })
  const change = list.get<HTMLElement>('[aria-label="Wert ändern"]')
  change.element.focus()
  await change.trigger('click')
  await flushPromises()
  async function submit(text: string) {
    await list.get('input').setValue(text)
    await list.get('form').trigger('submit')
    await flushPromises()
  }
  return { list, change, submit, save }
}

it('shows the active facts with their origin, and the quote of the selected one', async () => {
  const list = mount(FactList, { props: { facts, max: 2, selectedId: 'total_gross' } })
  const [unsure, own, ...rest] = list.findAll('.fact').map((row) => row.text())
  expect(unsure).toMatch(/70 %.*KI.*bitte prüfen.*S\. 2.*„Summe 1\.250,00“/s)
  // A confirmed value of the user's own has no percentage, no request to check it and no "Ändern"
  // in its text.
  expect(own).not.toMatch(/%|bitte prüfen|Ändern/)
  expect(rest).toEqual([])

  await list.get('[aria-label="Fundstelle auf Seite 2 zeigen"]').trigger('click')
  expect(list.emitted('select')).toEqual([[facts[0]]])
})

it('saves no blank and no unchanged text', async () => {
  const { list, submit, save } = await correcting()
  expect(document.activeElement).toMatchObject({ id: 'fact-total_gross', value: '1.250,00' })
  await submit('  ')
  expect(list.get('[role=alert]').text()).toBe('Der Wert darf nicht leer sein.')
  // With the blanks around it cut off, this is the text the field opened with, so the form closes
  // without saving.
  await submit(' 1.250,00 ')
  expect(list.find('form').exists()).toBe(false)
  expect(save).not.toHaveBeenCalled()
})

it('takes no euros for a sum in another currency', async () => {
  const { list, submit, save } = await correcting()
  // The currency changes while the form is already open, and the check must use the new one.
  await list.setProps({ currency: 'DKK' })
  await submit('328,50 €')
  expect(list.get('[role=alert]').text()).toContain('Der Beleg ist in DKK.')
  await submit('328,50')
  expect(save.mock.calls.map(([, text]) => text)).toEqual(['328,50'])
})

it.each([
  ['work_done', 'Putz\nEstrich'],
  ['positions', '3,5 m Paneel'],
])('keeps the lines of a site’s %s apart', async (key, text) => {
  const { list, save } = await correcting(vi.fn(), [sampleFact(key, text)])
  const field = document.activeElement as HTMLTextAreaElement
  field.setRangeText('\n2 Stk Tür', text.length, text.length)
  // `setRangeText` changes the field without an event, so the component would not learn of the new
  // line.
  field.dispatchEvent(new Event('input'))
  await list.get('form').trigger('submit')
  expect(save.mock.lastCall?.[1]).toBe(`${text}\n2 Stk Tür`)
})

it('offers what was typed for a value that is gone once the paper was read anew', async () => {
  const { list } = await correcting()
  await list.get('input').setValue('1.520,00')
  // Without its first entry the list no longer holds the fact that is being corrected.
  await list.setProps({ facts: facts.slice(1) })
  expect(list.find('form').exists()).toBe(false)
  expect(useToast().toasts).toMatchObject([
    { text: expect.stringContaining('ist noch da'), isOnlyCopy: true },
  ])
})

it('keeps a refused correction to try again, then gives the focus back', async () => {
  // Only the first call is refused; the next one returns normally, so the same text goes through.
  const { list, change, submit, save } = await correcting(
    vi.fn().mockRejectedValueOnce(new ApiError(409, 'locked', 'Gesperrt.')),
  )
  await submit(' 1.300 ')
  expect(list.get('[role=alert]').text()).toBe('Gesperrt.')
  // The field keeps the text exactly as typed, blanks included, while `save` gets it trimmed.
  expect(document.activeElement).toMatchObject({ value: ' 1.300 ' })
  await submit(' 1.300 ')
  expect(save).toHaveBeenLastCalledWith('total_gross', '1.300', facts[0])
  expect(document.activeElement).toBe(change.element)
})

it('saves what was typed when the next value is corrected without a press on "Speichern"', async () => {
  const { list, save } = await correcting()
  await list.get('input').setValue('1.300')
  // The last button belongs to the sender; the correction of the sum is still open at this moment.
  await list.findAll('[aria-label="Wert ändern"]').at(-1)!.trigger('click')
  await flushPromises()
  expect(save.mock.calls).toEqual([['total_gross', '1.300', facts[0]]])
  expect(document.activeElement).toMatchObject({ id: 'fact-sender', value: 'Brandner' })
})

it('saves an open correction before the paper is filed, and waits for one on its way', async () => {
  const { list, save } = await correcting(vi.fn().mockRejectedValueOnce(new ApiError(409, 'locked', '')))
  const finish = () => (list.vm as unknown as { finish: () => Promise<boolean> }).finish()
  await list.get('input').setValue('1.300')
  // Both calls share one attempt to save and learn of its failure. The form stays open, so the
  // third call tries again and succeeds.
  expect(await Promise.all([finish(), finish()])).toEqual([false, false])
  expect(await finish()).toBe(true)
  expect(save.mock.calls).toEqual([
    ['total_gross', '1.300', facts[0]],
    ['total_gross', '1.300', facts[0]],
  ])
  // Nothing is open any more: the answer is yes, and `save` has still been called only twice.
  expect(await finish()).toBe(true)
})

it('keeps Escape from the panel around it', async () => {
  const { list } = await correcting()
  const onPanelKey = vi.fn()
  document.body.addEventListener('keydown', onPanelKey, { once: true })
  await list.get('input').trigger('keydown', { key: 'Escape' })
  // Escape closes the form, but the key press must not bubble up to the body, where the panel's
  // own handling is played by a listener.
  expect(list.find('form').exists()).toBe(false)
  expect(onPanelKey).not.toHaveBeenCalled()
})

it('closes a correction when editing is taken away', async () => {
  const { list } = await correcting()
  await list.setProps({ editable: false })
  expect(list.find('form').exists()).toBe(false)
})

it('lets other values be corrected when the one being saved is no longer there', async () => {
  const { list, submit } = await correcting(
    vi.fn(async () => {
      // The fact disappears before its save fails, so there is no row left to show the error in.
      // The list must still leave its saving state, or the next correction could not open.
      await list.setProps({ facts: facts.slice(1) }) // read anew meanwhile
      throw new Error('Wert nicht gefunden.')
    }),
  )
  await submit('1.300')
  await list.get('[aria-label="Wert ändern"]').trigger('click')
  await flushPromises()
  // Of the facts that remain, the invoice number is the first with a row, so its value is the one
  // in the field.
  expect(document.activeElement).toMatchObject({ value: '1187' })
})
