import { mount } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import EButton from './EButton.vue'
import EIconButton from './EIconButton.vue'

// Events have their own times here, as in a browser; those of other tests come after all listeners.
Reflect.deleteProperty(Event.prototype, '_vts')
afterEach(() => void vi.useRealTimers())

it.each([
  ['a button', EButton],
  ['an icon button', EIconButton],
])('hears a press on %s after the clock was put back', (_name, component) => {
  vi.useFakeTimers({ now: new Date('2027-10-31T03:00'), toFake: ['Date'] })
  const onClick = vi.fn()
  const button = mount(component as typeof EButton, {
    attrs: { label: 'Weg', onClick },
    slots: { default: '<b />' },
  })
  vi.setSystemTime(new Date('2027-10-31T02:00'))
  button.get('b').element.dispatchEvent(new MouseEvent('click', { bubbles: true }))
  expect(onClick).toHaveBeenCalledTimes(1)
})
