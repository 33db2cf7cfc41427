/*
 * Mounts the slip as a real app in the page's body and checks its DOM: how it answers a held Enter
 * key and how it shortens a long list of rows. Each test builds a slip of its own, whose app is
 * unmounted when that test ends.
 */
import type { PendingApproval } from '@vandrel/shared/wire/conversations'
import { createPinia } from 'pinia'
import { expect, it, onTestFinished } from 'vitest'
import { createApp } from 'vue'
import ApprovalSlip from './ApprovalSlip.vue'

function slipOf(rows: PendingApproval['rows'] = []) {
  const approval = { id: 's1', runId: 'r1', stepId: 's1', title: 'Leim bestellen', rows }
  const host = document.body.appendChild(document.createElement('div'))
  const app = createApp(ApprovalSlip, { approval }).use(createPinia())
  app.mount(host)
  onTestFinished(() => app.unmount())
  return host
}

it('takes no yes from a key that is still held from the slip before', () => {
  const button = slipOf().querySelector('button')!
  const press = (repeat: boolean) =>
    button.dispatchEvent(
      new KeyboardEvent('keydown', { key: 'Enter', repeat, bubbles: true, cancelable: true }),
    )
  // `dispatchEvent` returns false once a cancelable event has had its default prevented: the fresh
  // press goes through, the repeat is stopped.
  expect([press(false), press(true)]).toEqual([true, false])
})

it('says how much more a yes is given to than the slip shows', () => {
  // Of six rows, four are named and the other two only counted.
  const slip = slipOf(Array.from({ length: 6 }, (_, at) => ({ label: `Aufgabe ${at + 1}`, after: 'Leim' })))
  expect(slip.textContent).toContain('Aufgabe 4')
  expect(slip.textContent).not.toContain('Aufgabe 5')
  expect(slip.textContent).toContain('und 2 weitere')
})
