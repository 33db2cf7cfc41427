/*
 * Feeds made-up key events to `shortcutFor` and checks the key labels for both kinds of keyboard,
 * passing the platform explicitly so that the machine running the tests has no influence.
 */
import { expect, it } from 'vitest'
import { keyLabel, shortcutFor } from './shortcuts'

const field = document.createElement('input')

it.each([
  ['Ctrl+K', { key: 'k', ctrlKey: true }, 'palette'],
  ['Command+K in a text field', { key: 'k', metaKey: true, target: field }, 'palette'],
  ['Ctrl+Shift+O', { key: 'O', ctrlKey: true, shiftKey: true }, 'newChat'],
  ['/', { key: '/' }, 'search'],
  ['/ in a text field', { key: '/', target: field }, null],
  ['?, which needs Shift', { key: '?', shiftKey: true }, 'shortcuts'],
  ['Alt+/', { key: '/', altKey: true }, null],
  ['Ctrl+Shift+K', { key: 'K', ctrlKey: true, shiftKey: true }, null],
])(
  'understands %s',
  (_keys, { target = document.body, ...init }: KeyboardEventInit & { target?: HTMLElement }, command) => {
    const event = new KeyboardEvent('keydown', init)
    // An event has no target until it is dispatched and the property is read-only, so it is
    // defined on the event itself.
    Object.defineProperty(event, 'target', { value: target })
    expect(shortcutFor(event)).toBe(command)
  },
)

it('names keys as they stand on the keyboard', () => {
  const keys = ['Strg', 'Umschalt', 'Enter', 'K']
  // `K` has no symbol of its own and stays as it is.
  expect(keys.map((key) => keyLabel(key, true))).toEqual(['⌘', '⇧', '↩', 'K'])
  expect(keys.map((key) => keyLabel(key, false))).toEqual(keys)
})
