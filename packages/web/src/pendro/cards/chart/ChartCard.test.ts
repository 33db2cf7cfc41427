/*
 * Checks the chart's arithmetic on small figures first, then the mounted card with its labels,
 * sums and documents. Negative values run through both parts: they take up no space in a drawing,
 * yet still count in the sums that the card writes out.
 */
import { describe, expect, it } from 'vitest'
import { mountCard } from '@/testing/mountCard'
import { samples } from '../samples/chart'
import { barHeights, compactBarValue } from './bars'
import { donutSlices, linePath, linePoints, stackColumns } from './geometry'

describe('the drawing', () => {
  it('scales columns to the largest total when stacked, else to the largest value', () => {
    // Stacked, the columns reach 30 + 0 = 40 with the 10 of 'b', and 20, so 40 is the full height
    // and 30 becomes 75 percent. Side by side, the largest value 30 is the full height, and 10
    // becomes 33.3.
    const series = [
      { label: 'a', values: [30, -5] },
      { label: 'b', values: [10, 20] },
    ]
    const percents = (stacked: boolean) =>
      stackColumns(['x', 'y'], series, stacked).flatMap(({ segments }) =>
        segments.map(({ percent }) => percent),
      )
    expect(percents(true)).toEqual([75, 25, 0, 50])
    expect(percents(false)).toEqual([100, 33.3, 0, 66.7])
  })

  it('scales bars against at least 1, and lets the smallest show', () => {
    const heightsOf = (...values: number[]) =>
      barHeights(values.map((value) => ({ label: '', value, display: '' })))
    // 0.5 is measured against 1 and not against itself, which gives 50. 0.001 would round to 0 and
    // is lifted to 3, while -2 stays empty.
    expect(heightsOf(0.5, 0.001, -2)).toEqual([50, 3, 0])
  })

  it.each([
    [4, 6120.4, 'in full'],
    [5, 6120.4, '6.120\u00a0€'],
    [5, 1_250_000, '1,3\u00a0Mio.\u00a0€'],
  ])('writes over one of %i bars the value %d as %j', (count, value, text) => {
    // Up to four bars show their text unchanged. From five on, 6120.4 loses its decimals, and
    // 1,250,000 is shortened to one decimal.
    expect(compactBarValue({ label: '', value, display: 'in full' }, count, 'eur')).toBe(text)
  })

  it('keeps zero on the scale of a line, and a lone point in the middle', () => {
    // The values span 20, so zero falls on y = 60, halfway between the margins at 8 and 112.
    expect(linePath(linePoints([-10, 0, 10]))).toBe('M8.0 112.0 L160.0 60.0 L312.0 8.0')
    // The lone point is centred only across the width. Its scale runs from 0 to 5, so 5 itself
    // lies at the top margin.
    expect(linePoints([5])).toEqual([{ x: 160, y: 8 }])
  })

  it('gives negative values no share of the ring', () => {
    // Only 1 + 3 = 4 counts as the whole. The slice of -4 has no length, so the third one starts
    // at the same offset of -25 as the second.
    expect(donutSlices(['a', 'b'], [1, -4, 3], 100).map(({ dash, offset }) => [dash, offset])).toEqual([
      ['25.00 75.00', 0],
      ['0.00 100.00', -25],
      ['75.00 25.00', -25],
    ])
    // With a sum of 0 the divisor falls back to 1; otherwise the share would be NaN.
    expect(donutSlices(['a'], [0], 100)[0]?.share).toBe(0)
  })
})

it('labels many bars sparingly, and tells the sum until one is chosen', async () => {
  const { wrapper, press } = await mountCard(samples.manyBars)
  // Eleven bars are more than get a label each. Those left are at the indices 0, 5 and 10, the
  // same that `axisLabelIndices(11)` gives.
  expect(
    wrapper
      .findAll('button')
      .map((bar) => bar.text())
      .filter(Boolean),
  ).toEqual(['KW 1', 'KW 6', 'KW 11'])
  expect(wrapper.get('figcaption').text()).toBe('Zusammen (11 Werte) 180')
  await press('KW 2: 18')
  expect(wrapper.get('figcaption').text()).toBe('KW 2 18')
})

it('adds up only what is stacked, with what came back', async () => {
  const money = { ...samples.grouped.card, labels: ['Okt'], values: [] }
  const series = [
    { label: 'Einnahmen', values: [500] },
    { label: 'Ausgaben', values: [-120] },
  ]
  const figuresAt = async (card: object, place: string) => {
    const { wrapper } = await mountCard({ card: { ...money, ...card } })
    return wrapper.get(place).text().replaceAll('\u00a0', ' ')
  }
  expect(await figuresAt({ series }, '.chart-column__value')).toBe('500,00 €\n-120,00 €')
  // The written sum is 500 - 120 = 380, whereas `stackColumns` gives 500 as the total, since it
  // leaves out negative values for the drawing.
  expect(await figuresAt({ series, stacked: true }, '.chart-column__value')).toBe('380,00 €')
  expect(await figuresAt({ chart: 'donut', values: [500, -120], series: [] }, '.ring__plot b')).toBe(
    '380,00 €',
  )
})

it('opens a lone document at once, and lists several under the value pressed', async () => {
  const { wrapper, actions, settle, text, button } = await mountCard(samples.stacked)
  async function pressValue(name: string) {
    await wrapper.get(`button[aria-label^="${name}"]`).trigger('click')
    await settle()
  }

  await pressValue('Feb · Einnahmen')
  expect(button('Schließen')).toBeUndefined()
  await pressValue('Feb · Ausgaben')
  expect(text()).toContain('Feb · Ausgaben')
  expect(text()).not.toContain('Tipp auf einen Wert')

  await pressValue('Nov · Ausgaben')
  // "Exactly once" covers the earlier presses too: neither the value pressed first nor the one
  // with a list has opened a document.
  expect(actions.openCanvas).toHaveBeenCalledExactlyOnceWith({ kind: 'document', documentId: 'invoice-3' })
  // The list under 'Feb · Ausgaben' has closed again with the press on another value.
  expect(button('Schließen')).toBeUndefined()
})
