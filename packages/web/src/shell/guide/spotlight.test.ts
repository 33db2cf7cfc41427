/*
 * Checks how a guide mark is looked up and waited for, where the bubble is placed and which keys
 * the overlay answers. The marks are real buttons in the body whose stubbed rectangle decides
 * whether they count as visible. After each test the body is emptied and the real clock put back,
 * since a leftover mark would be found by the next search.
 */
import { mount } from '@vue/test-utils'
import { afterEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { findGuideAnchor, waitForGuideAnchor } from './guideAnchors'
import { placeBubble } from './spotlightGeometry'
import SpotlightOverlay from './SpotlightOverlay.vue'

function addMark(id: string, width = 40) {
  const mark = document.body.appendChild(document.createElement('button'))
  mark.dataset.guide = id
  mark.getBoundingClientRect = () => new DOMRect(100, 100, width, 40)
  return mark
}

afterEach(() => {
  document.body.replaceChildren()
  vi.useRealTimers()
})

describe('the marked element', () => {
  it('is the first that shows, and only of a registered spot', () => {
    // A width of 0 makes `isVisibleAnchor` pass over this one, so the search goes on to the second
    // with the same mark.
    addMark('views', 0)
    const shown = addMark('views')
    addMark('made-up')
    expect(findGuideAnchor('views')).toBe(shown)
    // The second id would close the attribute and select the body; as it isn't registered,
    // `guideSelector` returns null before anything is queried.
    expect([findGuideAnchor('made-up'), findGuideAnchor('"], body, [a="')]).toEqual([null, null])
  })

  it('is the one that leads there where a place has none of its own', () => {
    const views = addMark('views')
    // The body has no `side-nav` here, so entries of the side navigation fall back to `views`.
    expect(findGuideAnchor('nav-kalender')).toBe(views)
    const automations = addMark('nav-automationen')
    expect(findGuideAnchor('nav-zeitplan')).toBe(automations)
  })

  it.each([
    [1000, true],
    [1600, false],
  ])('drawn after %i ms is found: %s', async (after, isFound) => {
    // The search looks every 60 ms up to its limit of 1500 ms: a mark drawn at 1000 is seen at
    // 1020, one drawn at 1600 comes after the last look.
    vi.useFakeTimers()
    setTimeout(() => addMark('views'), after)
    const search = waitForGuideAnchor('views')
    await vi.runAllTimersAsync()
    expect((await search) !== null).toBe(isFound)
  })
})

it.each([
  ['below a target at the top left', { left: 0, top: 20, width: 40, height: 40 }, { left: 16, top: 78 }],
  ['above one at the bottom right', { left: 350, top: 740, width: 40, height: 40 }, { left: 34, top: 582 }],
  [
    'within the window over one that fills it',
    { left: 0, top: 0, width: 390, height: 800 },
    { left: 25, top: 644 },
  ],
  ['in the middle without one', null, { left: 25, top: 330 }],
])('puts the bubble %s', (_, target, place) => {
  // For the target at the bottom right, below would start at 740 + 40 + 18 = 798, so the top is
  // 740 - 18 - 140 = 582; the centred left of 200 is held back to 390 - 16 - 340 = 34.
  expect(placeBubble(target, 140, { width: 390, height: 800 })).toEqual({ width: 340, ...place })
})

it('leaves the arrow keys to a text field, and closes on Escape even when it is not dismissible', () => {
  const field = document.body.appendChild(document.createElement('input'))
  const overlay = mount(SpotlightOverlay, { props: { text: 'Hier', dismissible: false, keyNav: true } })
  onTestFinished(() => overlay.unmount())
  const press = (key: string, on: Element) =>
    on.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }))

  press('ArrowRight', field)
  press('ArrowLeft', document.body)
  press('Escape', field)
  expect(overlay.emitted('nav')).toEqual([['back']])
  expect(overlay.emitted('close')).toHaveLength(1)
})
