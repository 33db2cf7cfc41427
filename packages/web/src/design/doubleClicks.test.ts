/*
 * Sends made-up clicks and taps through the document's listeners to see which reach the page. The
 * listeners are set once for all tests here, so the last press of one test is the former press of
 * the next.
 */
import { expect, it } from 'vitest'
import { isRepeatedPress, keepDoubleClicksTogether } from './doubleClicks'

keepDoubleClicksTogether()

it('ends a double click on the control that it began on', () => {
  document.body.innerHTML = '<button id="open"><i></i></button><button id="delete"></button>'
  const acted: string[] = []
  document.body.addEventListener('click', ({ target }) =>
    acted.push((target as Element).closest('button')!.id),
  )
  const press = (selector: string, detail: number, clientX = 0) =>
    document
      .querySelector(selector)!
      .dispatchEvent(new MouseEvent('click', { detail, clientX, bubbles: true }))

  press('#open', 1)
  press('#open > i', 2)
  expect(acted).toEqual(['open', 'open'])
  // Same place, but another control than the last press: it is swallowed, yet now counts as the
  // last, so press 4 on the same button acts.
  press('#delete', 3)
  expect(acted).toHaveLength(2)
  press('#delete', 4)
  press('#open', 5, 40) // a quick finger on the next key
  expect(acted).toEqual(['open', 'open', 'delete', 'open'])
})

it('knows the second half of a double tap, which phones report as a first click', () => {
  document.body.innerHTML = '<button></button>'
  const downs: boolean[] = []
  const clicks: boolean[] = []
  const button = document.querySelector('button')!
  button.addEventListener('pointerdown', (event) => downs.push(isRepeatedPress(event)))
  button.addEventListener('click', (event) => clicks.push(isRepeatedPress(event)))
  const press = (pointerType: string, timeStamp: number) => {
    // The last click of the test above was at 40, so the first tap here is too far away to pair
    // with it.
    const at = { clientX: 300, bubbles: true }
    for (const event of [
      new PointerEvent('pointerdown', { ...at, pointerType }),
      new MouseEvent('click', { ...at, detail: 1 }),
    ]) {
      // An event's timeStamp is read-only, so an own property covers it.
      Object.defineProperty(event, 'timeStamp', { value: timeStamp })
      button.dispatchEvent(event)
    }
  }
  press('touch', 10_000)
  press('touch', 10_200)
  press('touch', 10_800)
  // This comes only 100 ms after the last tap, so its pointerdown is marked, but its click is not,
  // as clicks are marked only after a tap.
  press('mouse', 10_900) // a mouse counts by itself
  expect(clicks).toEqual([false, true, false, false])
  expect(downs).toEqual([false, true, false, true]) // for a microphone that listens before the click
})
