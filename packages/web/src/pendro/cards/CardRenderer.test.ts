/*
 * Checks that the registry and the samples cover the kinds in the kernel's order, then draws the
 * samples through mountCard. The console is silenced and recorded, so that a Vue warning can fail
 * a test instead of scrolling by. The remaining tests cover cards of no known kind, a card that
 * throws while drawing, a press that fails, and a card without a host.
 */
import { CARD_KINDS, type Card } from '@vandrel/shared'
import { mount } from '@vue/test-utils'
import { describe, expect, it, onTestFinished, vi } from 'vitest'
import { mountCard } from '@/testing/mountCard'
import { SAMPLES_BY_KIND } from './allSamples'
import { CARD_REGISTRY } from './registry'
import { samples as compare } from './samples/compare'
import { samples as plan } from './samples/plan'
import { samples as suggestions } from './samples/suggestions'
import SuggestionsCard from './SuggestionsCard.vue'

/**
 * Returns the two spies in a fixed order, error first, which a test below relies on when it takes
 * only the first. Must be called while a test runs, as onTestFinished belongs to that test and
 * gives the console back.
 */
function quietConsole() {
  const spies = [vi.spyOn(console, 'error'), vi.spyOn(console, 'warn')].map((spy) =>
    spy.mockImplementation(() => {}),
  )
  onTestFinished(() => spies.forEach((spy) => spy.mockRestore()))
  return spies
}

describe('the registry', () => {
  it('holds the kinds of the kernel in their order', () => {
    // Object.keys gives the entries as they were written, so one in the wrong place fails just
    // like a missing one.
    expect(Object.keys(CARD_REGISTRY)).toEqual(CARD_KINDS)
  })

  it('has samples of every kind', () => {
    expect(SAMPLES_BY_KIND.map(({ kind }) => kind)).toEqual(CARD_KINDS)
  })
})

describe('CardRenderer', () => {
  it.each(SAMPLES_BY_KIND)('draws every sample of $kind without a complaint', async ({ kind, samples }) => {
    const spies = quietConsole()
    for (const sample of samples) {
      // A flag that the kind doesn't take would end up as an attribute of its root.
      const flags = { busy: true, compact: true, expanded: true }
      const { wrapper, text } = await mountCard({ ...sample, flags })
      expect(wrapper.attributes('data-card-kind')).toBe(kind)
      expect(wrapper.classes('is-wide')).toBe(
        ['briefing', 'capabilities', 'actions', 'absences'].includes(kind),
      )
      // HTML lowers the case of attribute names, so a messageKey that a card doesn't declare would
      // show up as messagekey. The hyphenated spelling is looked for too.
      expect(wrapper.find('[busy], [compact], [expanded], [messagekey], [message-key]').exists()).toBe(false)
      // The first alternative matches empty text, so a card that shows no words fails as well.
      expect(text()).not.toMatch(/^$|undefined|NaN/)
    }
    expect(spies.flatMap((spy) => spy.mock.calls)).toEqual([])
  })

  it('passes on the flag that a kind takes', async () => {
    const { wrapper, button } = await mountCard(compare.differing)
    expect(button('Groß ansehen')).toBeDefined()
    await wrapper.setProps({ expanded: true })
    expect(button('Groß ansehen')).toBeUndefined()
  })

  // 'constructor' is found on every plain object through its prototype, so a bare lookup by kind
  // would yield a function instead of nothing.
  it.each([{ id: 'a', kind: 'hologram' }, { id: 'a', kind: 'constructor' }, { id: 'a' }, null])(
    'draws nothing for %j',
    async (card) => {
      quietConsole()
      const { wrapper } = await mountCard({ card: card as Card })
      expect(wrapper.find('*').exists()).toBe(false)
    },
  )

  it('says so in place of a card that throws, and draws the one that replaces it', async () => {
    const [error] = quietConsole()
    // A number in place of the steps makes the card throw while it is drawn.
    const { wrapper, text, settle } = await mountCard({ card: { ...plan.underWay.card, steps: 7 } })
    expect(text()).toBe('Diese Karte kann ich nicht anzeigen.')
    expect(error).toHaveBeenCalled()

    await wrapper.setProps({ card: plan.underWay.card })
    await settle()
    expect(text()).toContain('2 von 5')
  })

  it('keeps a card whose press fails, and leaves the failure to the app', async () => {
    const fault = new Error('host')
    const ask = () => {
      throw fault
    }
    const { wrapper, press, button } = await mountCard(suggestions.open, { ask })
    // Vue hands what an event handler throws to this function. The test wants the very same error
    // object there, not a wrapped one.
    const errorHandler = (wrapper.vm.$.appContext.config.errorHandler = vi.fn())
    await press('Zeig mir offene Rechnungen')
    expect(errorHandler.mock.calls[0]?.[0]).toBe(fault)
    expect(button('Zeig mir offene Rechnungen')).toBeDefined()
  })

  it('lets a card stand without any host', async () => {
    // Gives Vue an empty press directive to resolve. Nothing else is provided.
    const global = { directives: { press: {} } }
    const chip = mount(SuggestionsCard, { props: suggestions.open, global }).get('button')
    expect(chip.element.disabled).toBe(false)
    await chip.trigger('click')
  })
})
