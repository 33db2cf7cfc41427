/*
 * Checks the toolbar against a real editor with the full set of extensions. Two tables test the
 * plain functions that read a font size and the formatting at the selection. The other tests mount
 * the toolbar through toolbarOver, press its buttons or change the text, and look at what it shows
 * and how often it is drawn.
 */
import { mount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { expect, it, onTestFinished, vi } from 'vitest'
import { nextTick } from 'vue'
import { editorWith } from '@/testing/richText'
import { editorExtensions } from '../schema/extensions'
import EditorToolbar from './EditorToolbar.vue'
import { parseFontSize, readToolbarState } from './toolbarState'

function toolbarOver(html: string, readonly = false) {
  const editor = editorWith(editorExtensions(), html)
  const redrawn = vi.fn()
  const toolbar = mount(EditorToolbar, {
    props: { editor, zoom: 100, readonly },
    global: { plugins: [createPinia()], mixins: [{ updated: redrawn }] },
  })
  onTestFinished(() => toolbar.unmount())
  return { editor, toolbar, redrawn, tool: (name: string) => toolbar.get(`[aria-label="${name}"]`) }
}

// Pixels count three quarters of a point, so 16px is 12 and 13.333 px is rounded to 10. A bare
// number is taken as points.
it.each([
  ['12pt', 12],
  ['16px', 12],
  [' 13.333 PX ', 10],
  ['11', 11],
  ['0pt', null],
  ['1.2.3pt', null],
  ['2em', null],
  [undefined, null],
])('reads the font size %s as %s', (text, points) => {
  expect(parseFontSize(text)).toBe(points)
})

// A heading within a quotation is reported as the heading, a plain paragraph there as the
// quotation. The size 10.5 is reported though the markup sets none.
it.each([
  ['<blockquote><h2 style="text-align: right">Titel</h2></blockquote>', { style: 'h2', align: 'right' }],
  ['<blockquote><p><mark>gelb</mark></p></blockquote>', { style: 'blockquote', highlight: '#ffd23f' }],
  ['<ol><li><p><sup>hoch</sup></p></li></ol>', { list: 'ordered', sup: true, size: 10.5 }],
  [
    '<img src="https://kessler.example/a.png" data-width="50" data-align="center">',
    { imageWidth: 50, align: 'center' },
  ],
])('reads the formatting of %s', (html, state) => {
  expect(readToolbarState(editorWith(editorExtensions(), html))).toMatchObject(state)
})

// A size between two steps goes to the nearest one in the direction asked for, and the largest
// stays where it is.
it.each([
  ['13pt', 'Schrift größer', '14'],
  ['13pt', 'Schrift kleiner', '12'],
  ['11pt', 'Schrift kleiner', '10,5'],
  ['36pt', 'Schrift größer', '36'],
])('steps from %s by "%s" to %s', async (size, step, shown) => {
  const { tool } = toolbarOver(`<p><span style="font-size: ${size}">Eiche</span></p>`)
  await tool(step).trigger('click')
  expect(tool('Schriftgröße').text()).toBe(shown)
})

it('offers only printing and zoom in a text that may not be changed', () => {
  const { toolbar } = toolbarOver('<p>Eiche</p>', true)
  const offered = toolbar.findAll('button:not([disabled])').map((tool) => tool.attributes('aria-label'))
  expect(offered).toEqual(['Drucken', 'Zoom'])
})

it('is drawn again when the formatting changes, and not for a plain key', async () => {
  const { editor, redrawn, tool } = toolbarOver('<p>Eiche</p>')
  editor.commands.insertContent('a') // now there is something to undo
  await nextTick()
  // The first insertion may redraw the toolbar because undo becomes available. Clearing the count
  // here leaves the second insertion as the plain key to be measured.
  redrawn.mockClear()

  editor.commands.insertContent('b')
  await nextTick()
  expect(redrawn).not.toHaveBeenCalled()

  editor.commands.toggleBold()
  await nextTick()
  expect(redrawn).toHaveBeenCalled()
  expect(tool('Fett').attributes('aria-pressed')).toBe('true')
})
