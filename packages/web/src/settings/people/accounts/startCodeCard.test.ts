/*
 * Checks the printed card and the copied text for a name full of markup, and the wording of the
 * last visit around midnight, a clock change and the one-week limit. The expected day of expiry
 * assumes German local time.
 */
import { expect, it } from 'vitest'
import { lastSeenText } from './accountRows'
import { startCodeCardHtml, startCodeCopyText } from './startCodeCard'

/**
 * 22:30 UTC on 31 March is 00:30 on 1 April in German summer time.
 */
const access = {
  name: 'Ole <img src=x onerror="alert(1)"> & Söhne',
  loginName: 'kessler.ole',
  startCode: { code: 'ABCD-EFGH-2345', expiresAt: '2026-03-31T22:30:00Z' },
}

it('prints names as they are typed, and the last day by the local calendar', () => {
  const page = new DOMParser().parseFromString(startCodeCardHtml(access), 'text/html')
  expect(page.querySelector('img')).toBeNull()
  expect(page.title).toBe(`Zugang – ${access.name}`)
  expect([...page.querySelectorAll('dd')].map(({ textContent }) => textContent)).toEqual([
    access.name,
    'kessler.ole',
    'ABCD-EFGH-2345',
    `${location.origin}/login`,
  ])
  expect(page.body.textContent).toContain('gilt bis 01.04.2026')
  expect(startCodeCopyText(access).split('\n')).toHaveLength(5)
})

// Seen from 30 March, 24 March is six days back and still counted; 23 March is seven and gets its
// date.
it.each([
  [null, 'noch nie angemeldet'],
  ['irgendwann', 'noch nie angemeldet'],
  ['2026-03-30T00:05', 'zuletzt heute, 00:05'],
  ['2026-03-29T23:50', 'zuletzt gestern'], // the night after the clocks changed
  ['2026-03-24T00:01', 'zuletzt vor 6 Tagen'],
  ['2026-03-23T23:59', 'zuletzt am 23.03.2026'],
])('says of %s: %s', (seen, text) => {
  expect(lastSeenText(seen, new Date('2026-03-30T00:10'))).toBe(text)
})
