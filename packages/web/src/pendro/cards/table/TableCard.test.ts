/*
 * Mounts the table card with samples and drives it through its visible labels, covering sorting,
 * the collapsed view, Excel export, filtering and opening a row's document. Expectations read the
 * rendered rows, the recorded requests and the host's actions.
 */
import { expect, it } from 'vitest'
import { mountCard } from '@/testing/mountCard'
import { samples } from '../samples/table'

it('sorts by a column one way, the other way, and then no more', async () => {
  const { wrapper, press } = await mountCard(samples.suppliers)
  const firsts = []
  for (const head of ['Betrag', 'Betrag', 'Betrag', 'Lieferant']) {
    await press(head)
    firsts.push(wrapper.get('td').text())
  }
  // An amount column sorts descending first, then ascending, then returns to the delivered order;
  // the text column starts ascending.
  expect(firsts).toEqual(['Brandner Holzhandel', 'Glas Mayr', 'Lackwerk Süd GmbH', 'Autohaus Remstal'])
})

it('shows twelve rows but exports all that match, and says when the export fails', async () => {
  const { wrapper, press, button, requests, text } = await mountCard(samples.long)
  expect(wrapper.findAll('tbody tr')).toHaveLength(12)
  await press('Excel')
  // Index 1 is the second row, sent as shown text with a decimal comma. All 14 rows go out
  // although 12 are visible.
  expect(requests[0]?.body).toEqual({
    columns: ['Stundenzettel', 'Stunden'],
    rows: expect.objectContaining({ length: 14, 1: ['Woche 2', '33,5'] }),
  })
  expect(text()).toContain('Die Excel-Datei ging gerade nicht.')

  await press('Alle 14 Zeilen')
  expect(wrapper.findAll('tbody tr')).toHaveLength(14)
  await wrapper.get('input').setValue('woche 14')
  expect(wrapper.findAll('tbody tr')).toHaveLength(1)
  expect(button('Weniger zeigen')).toBeUndefined()
})

it('opens the document of a row wherever sorting has put it', async () => {
  const { wrapper, press, actions } = await mountCard(samples.long)
  await press('Stundenzettel')
  // As text, "Woche 14" sorts before "Woche 2", so this row has left its delivered place and a
  // lookup by position would open another document.
  await wrapper
    .findAll('tbody tr')
    .find((row) => row.text().startsWith('Woche 2'))
    ?.trigger('keydown.enter')
  expect(actions.openCanvas).toHaveBeenCalledExactlyOnceWith({ kind: 'document', documentId: 'zettel-2' })
})
