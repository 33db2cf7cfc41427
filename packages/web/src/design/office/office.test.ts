/*
 * Mounts three components and checks what they render or emit for props where a simpler
 * implementation would slip: nested buttons, a zero and empty values.
 */
import { mount } from '@vue/test-utils'
import { describe, expect, it } from 'vitest'
import EFacts from './EFacts.vue'
import EFigure from './EFigure.vue'
import ERow from './ERow.vue'

describe('ERow', () => {
  it('keeps its controls apart from the button that opens it', async () => {
    const row = mount(ERow, {
      props: { name: 'Miete', pressable: true },
      attrs: { 'aria-expanded': 'false', 'data-id': '7' },
      slots: { default: '<button class="pay">Bezahlt</button>' },
    })
    // A click bubbles, so this would count as a press of the row if the slot lay inside the
    // opener.
    await row.get('.pay').trigger('click')
    expect(row.emitted('click')).toBeUndefined()

    const opener = row.get('button[aria-expanded]')
    await opener.trigger('click')
    expect(row.emitted('click')).toHaveLength(1)
    // Only the name: the text of the slot's button must not become part of the opener's label.
    expect(opener.text()).toBe('Miete')
    expect(row.attributes('data-id')).toBe('7')
  })
})

describe('EFigure', () => {
  it.each([
    [2, true],
    [0, false],
  ])('with the value %i is rose: %s', (value, isRose) => {
    // Both cases ask for rose; a count of 0 has to suppress it.
    const figure = mount(EFigure, { props: { label: 'Überfällig', value, tone: 'rose' } })
    expect(figure.classes('tone-rose')).toBe(isRose)
  })
})

describe('EFacts', () => {
  it('leaves out facts without a value, but not a 0', () => {
    const facts = [
      { label: 'Ort', value: '' },
      { label: 'Frist', value: null },
      { label: 'Seiten', value: 0 },
    ]
    expect(
      mount(EFacts, { props: { facts } })
        .findAll('dt')
        .map((term) => term.text()),
    ).toEqual(['Seiten'])
  })
})
