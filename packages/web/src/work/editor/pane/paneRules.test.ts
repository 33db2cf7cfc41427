/*
 * Checks how a zoom setting and a desk width become a page scale, and which key events the pane
 * takes as shortcuts.
 */
import { expect, it } from 'vitest'
import type { Zoom } from '../model/formatOptions'
import { paneShortcutOf } from './paneShortcuts'
import { zoomFactor } from './viewPrefs'

it.each<[Zoom, number, number]>([
  [100, 1000, 1],
  [100, 600, 0.695],
  [150, 600, 1.5],
  ['fit', 1239, 1.5],
  ['fit', 4000, 2],
  ['fit', 100, 0.3],
])('shows the page at zoom %s on a desk of %d px at %d', (zoom, width, factor) => {
  // Three digits allow a difference below 0.0005, so 0.695 may be a rounded value.
  expect(zoomFactor(zoom, width)).toBeCloseTo(factor, 3)
})

it.each([
  ['Cmd+S', { key: 's', metaKey: true }, 'save'],
  ['Ctrl+Shift+S', { key: 'S', ctrlKey: true, shiftKey: true }, null],
  ['Ctrl+Alt+S', { key: 's', ctrlKey: true, altKey: true }, null],
  ['Ctrl+Alt+M', { key: 'm', code: 'KeyM', ctrlKey: true, altKey: true }, 'comment'],
  ['AltGr+M', { key: 'µ', code: 'KeyM', ctrlKey: true, altKey: true }, null],
])('reads %s', (name, keys, shortcut) => {
  // The row's name decides the AltGr state here, so renaming that row changes its result.
  const event = { ...keys, getModifierState: () => name.startsWith('AltGr') }
  expect(paneShortcutOf(event as unknown as KeyboardEvent)).toBe(shortcut)
})
