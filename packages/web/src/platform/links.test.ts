/*
 * Checks which addresses count as the app's own, as outside links or as ways back to another app,
 * and which file types are opened rather than saved. The mocked `./share` lets the last test see
 * whether a download was asked for; the reset after each test keeps calls of one row out of the
 * next.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { isInternalHref, safeExternalHref, safeReturnHref } from './links'
import { openBlob } from './openBlob'
import { downloadBlob } from './share'

vi.mock('./share')
afterEach(() => vi.resetAllMocks())

// Only the start of a path decides, so the later `//` in the first row does no harm. The URL
// parser drops the space and the line end, so the split `javascript:` is still recognized.
it.each([
  ['/ablage?q=//x', true, null],
  ['//evil.example', false, null],
  ['/\\evil.example', false, null],
  ['/\t/evil.example', false, null],
  ['https://example.org/a', false, 'https://example.org/a'],
  ['mailto:a@example.org', false, 'mailto:a@example.org'],
  [' java\nscript:alert(1)', false, null],
  ['data:text/html,x', false, null],
  [undefined, false, null],
])('tells where %j leads', (href, isInternal, external) => {
  expect([isInternalHref(href), safeExternalHref(href)]).toEqual([isInternal, external])
})

// A scheme of an installed app passes here, though `safeExternalHref` would refuse it.
it.each([
  ['https://app.example/zurueck?code=1', true],
  ['lager-app://fertig?code=1', true],
  [' java\nscript:alert(1)', false],
  ['data:text/html,x', false],
  ['/verbinden/x', false],
  [null, false],
])('takes somebody back to an outside app at %j: %s', (address, isTaken) => {
  expect(safeReturnHref(address) !== null).toBe(isTaken)
})

it.each([
  ['application/pdf', 'opened'],
  ['image/jpeg', 'opened'],
  ['image/svg+xml', 'saved'],
  ['text/html', 'saved'],
  ['', 'saved'],
])('a file of type "%s" is %s', (type, outcome) => {
  // `window.open` gives null when a browser blocks the window; any object means that it opened.
  const open = vi.spyOn(window, 'open').mockReturnValue({} as Window)
  expect(openBlob(new Blob(['x'], { type }), 'Datei')).toBe(outcome)
  expect(outcome === 'opened' ? downloadBlob : open).not.toHaveBeenCalled()
})
