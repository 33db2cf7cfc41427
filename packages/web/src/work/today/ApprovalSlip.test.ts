import { createPinia } from 'pinia'
import { expect, it } from 'vitest'
import { createApp } from 'vue'
import ApprovalSlip from './ApprovalSlip.vue'

it('takes no yes from a key that is still held from the slip before', () => {
  const approval = { id: 's1', runId: 'r1', stepId: 's1', title: 'Leim bestellen' }
  const host = document.body.appendChild(document.createElement('div'))
  const app = createApp(ApprovalSlip, { approval }).use(createPinia())
  app.mount(host)
  const press = (repeat: boolean) =>
    host
      .querySelector('button')!
      .dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', repeat, bubbles: true, cancelable: true }))
  expect([press(false), press(true)]).toEqual([true, false])
  app.unmount()
})
