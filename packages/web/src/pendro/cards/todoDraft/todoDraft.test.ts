/*
 * Checks how edited to-do proposals become inputs for the server and how source links get their
 * page, first on the plain functions and then on the mounted card. The card tests cover a date
 * that can't be read, a remembered refusal and the celebration of the last tick.
 */
import { afterEach, expect, it } from 'vitest'
import { mountCard } from '@/testing/mountCard'
import { samples } from '../samples/todoDraft'
import { pointFrom, sourcePath, todoInputsOf } from './draftPoints'

// A refusal remembered in one test would otherwise still hold for the same card in the next.
afterEach(() => localStorage.clear())

const at = (day: number, hour: number) => new Date(2026, 2, day, hour).toISOString()

// The proposal is due on the 18th and reminds on the 17th at 9. Untouched, that stands; a new time
// moves it to the due day. Without a due day it takes the next such hour: seen from the 10th at 8,
// 09:00 is still today, 07:00 is the 11th.
it.each([
  ['nothing', {}, at(17, 9)],
  ['the time', { time: '07:00' }, at(18, 7)],
  ['the day', { dueDate: '2026-03-20' }, at(20, 9)],
  ['the day to none', { dueDate: '' }, at(10, 9)],
  ['the day to none, and the time to one that has passed', { dueDate: '', time: '07:00' }, at(11, 7)],
  ['the time to none', { time: '' }, null],
])('reminds as it should after the user has changed %s', (_, change, remindAt) => {
  const point = pointFrom({ id: 'a', title: ' Leim ', dueDate: '2026-03-18', remindAt: at(17, 9) })
  const points = [
    { ...point, ...change },
    { ...point, title: ' ' },
  ]
  // The point with a blank title is dropped, so exactly one input may come out.
  expect(todoInputsOf(points, new Date(2026, 2, 10, 8))).toMatchObject([{ title: 'Leim', remindAt }])
})

it.each([
  ['/dokument/7', '/dokument/7?page=2'],
  ['/dokument/7?tab=text#oben', '/dokument/7?tab=text&page=2#oben'],
  ['//evil.example', null],
])('leads from %s to %s', (href, path) => expect(sourcePath(href, 2)).toBe(path))

it('makes no to-do for another day than the one that was typed', async () => {
  const { wrapper, press, text, requests } = await mountCard(samples.proposed)
  const before = requests.length
  await wrapper.get('input[aria-label="Fällig am"]').setValue('31.02.')
  await press('Ja, anlegen')
  expect(text()).toContain('Das Datum verstehe ich nicht')
  expect(requests).toHaveLength(before)
})

it('remembers a no, unless the to-dos exist; the last tick is celebrated', async () => {
  const proposed = { ...samples.proposed, card: samples.created.card }
  await (await mountCard(proposed)).press('Nein')
  expect((await mountCard(proposed)).text()).toContain('Verworfen – nichts angelegt.')

  // The same card that was just refused, but now the answers contain its to-dos, and those
  // outweigh the stored no.
  const { press, actions } = await mountCard(samples.created)
  await press('„Brandschutznachweis anfordern“ abhaken')
  expect(actions.celebrate).toHaveBeenCalledOnce()
})
