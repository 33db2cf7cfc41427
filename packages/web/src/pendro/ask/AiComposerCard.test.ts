/*
 * Drives the mounted composer card through its DOM and checks what comes out: emitted events, the
 * text in the field, toasts and the note about a missing AI. The stores are real, so a test can
 * read the toasts or fill the settings just as the app would.
 */
import { mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it } from 'vitest'
import { nextTick } from 'vue'
import { useSettingsStore } from '@/stores/settings'
import { useToast } from '@/stores/toasts'
import AiComposerCard from './AiComposerCard.vue'

beforeEach(() => void setActivePinia(createPinia()))

const composer = (props: object) =>
  mount(AiComposerCard, { props: { action: 'Schreiben', ...props }, global: { stubs: { RouterLink: true } } })

// The first row is the one that generates. Each later row changes a single thing about it, so a
// failure points at the condition that was lost.
it.each([
  [{ inline: true }, {}, 1],
  [{ inline: true }, { shiftKey: true }, 0],
  [{ inline: true }, { isComposing: true }, 0],
  [{ inline: true, busy: true }, {}, 0],
  [{ inline: true, canGenerate: false }, {}, 0],
  [{}, {}, 0],
])('with %o, Enter with %o generates %i times', async (props, keys, times) => {
  const card = composer(props)
  await card.get('textarea').trigger('keydown', { key: 'Enter', ...keys })
  // `emitted` gives undefined for an event that never fired; the empty array lets the rows with 0
  // be counted too.
  expect(card.emitted('generate') ?? []).toHaveLength(times)
})

it('takes an example as the prompt, and can be cancelled while it works', async () => {
  const card = composer({ examples: ['Urlaubsantrag'] })
  await card.get('[aria-label=Beispiele] button').trigger('click')
  expect(card.get('textarea').element.value).toBe('Urlaubsantrag')
  expect(card.text()).not.toContain('Abbrechen')

  await card.setProps({ busy: true })
  await card
    .findAll('button')
    .find((button) => button.text() === 'Abbrechen')!
    .trigger('click')
  expect(card.emitted('cancel')).toHaveLength(1)
  await card.setProps({ cancellable: false })
  expect(card.text()).not.toContain('Abbrechen')
})

it('gives back the sentence that an example has replaced', async () => {
  const card = composer({ examples: ['Urlaubsantrag', 'Stundenzettel'] })
  await card.get('textarea').setValue('Abnahme mit Fotos und Unterschrift')
  // Both examples are clicked, so the second one replaces the first and not the typed sentence.
  // There must still be one toast, and its action has to bring back the typed words, not
  // "Urlaubsantrag".
  for (const example of card.findAll('[aria-label=Beispiele] button')) await example.trigger('click')
  const [offer, ...others] = useToast().toasts
  expect(others).toEqual([])
  await offer!.action!.onClick()
  expect(card.get('textarea').element.value).toBe('Abnahme mit Fotos und Unterschrift')
})

it('speaks of a missing AI only once the server has said so', async () => {
  const card = composer({})
  expect(card.find('[role=note]').exists()).toBe(false)
  // The store is filled only after mounting, so the note has to appear through reactivity;
  // `nextTick` waits for that render.
  Object.assign(useSettingsStore(), { health: { ai: { provider: 'none', configured: false } } })
  await nextTick()
  expect(card.get('[role=note]').text()).toContain('Ohne KI')
})
