/*
 * Drives `useMentionInput` on a real textarea, with `mentionsApi.search` mocked and the clock
 * faked. Tests type a text, let the search delay pass or not, press keys, and then compare the
 * readable text with what `encoded` would send. Many cases turn on the gap between typing and the
 * answer, when the list on show still belongs to an older query.
 */
import { flushPromises } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, ref, shallowRef, type EffectScope } from 'vue'
import { noNetwork } from '@/testing/failures'
import type { MentionCandidate } from './mentionCandidates'
import type { FoundMentions } from '@vandrel/shared/wire/mentions'
import { mentionsApi } from '@/api/tables/mentionsApi'
import { useMentionInput, type MentionInputOptions } from './useMentionInput'

const id = '00000000-0000-4000-8000-000000000001'
const people: FoundMentions = {
  kind: 'person',
  title: 'Personen',
  items: [
    { kind: 'person', id, label: 'Leyla Demir', href: '/', initials: 'LD', access: true },
    {
      kind: 'person',
      id: id.replace(/1$/, '2'),
      label: 'Levin Roth',
      href: '/',
      initials: 'LR',
      access: true,
    },
  ],
}
const pendro: MentionCandidate = { key: 'pendro', kind: 'pendro', id: 'pendro', label: 'Pendro' }
const search = vi.spyOn(mentionsApi, 'search')

let scope: EffectScope
/**
 * Runs the composable in an effect scope, as no component is there to own it; stopping the scope
 * after each test ends its effects. `type` puts the caret at the end and waits 160 ms by default,
 * long enough for the search to answer; a wait of 0 leaves it pending. `press` gives back whether
 * the picker took the key.
 */
function openField(options?: MentionInputOptions) {
  const field = document.createElement('textarea')
  document.body.append(field)
  const text = ref('')
  const mention = scope.run(() => useMentionInput(shallowRef(field), text, options))!
  const type = async (value: string, wait = 160) => {
    field.value = text.value = value
    field.setSelectionRange(value.length, value.length)
    mention.update()
    await vi.advanceTimersByTimeAsync(wait)
  }
  const press = (key: string) => mention.onKey(new KeyboardEvent('keydown', { key, cancelable: true }))
  return { field, text, mention, type, press }
}

beforeEach(() => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  scope = effectScope()
  // The empty group of tasks is there to show that groups without hits are left out.
  search.mockReset().mockResolvedValue({ groups: [people, { kind: 'task', title: 'Aufgaben', items: [] }] })
})
afterEach(() => {
  scope.stop()
  document.body.replaceChildren()
})

it('is picked by keys, stays readable and is sent as a reference', async () => {
  const { field, text, mention, type, press } = openField()
  await type('Hallo @le')
  expect(mention.groups.value.map((group) => group.title)).toEqual(['Personen'])
  press('ArrowUp') // from the first to the last
  expect(mention.current.value?.label).toBe('Levin Roth')
  press('ArrowDown')
  expect(press('Enter')).toBe(true)
  await flushPromises()
  expect(text.value).toBe('Hallo @Leyla Demir ')
  // The caret lands behind the blank that follows the label: 6 + 1 + 11 + 1 = 19.
  expect([field.value, field.selectionStart, mention.open.value]).toEqual([text.value, 19, false])
  expect(mention.encoded()).toBe(`Hallo @[person:${id}] `)
  expect(press('Enter')).toBe(false)
  // After a reset the picks are forgotten, so the same text goes out as plain words.
  mention.reset()
  expect(mention.encoded()).toBe(text.value)
})

it('tells two of one name apart in a text, where both referred to the last', async () => {
  const slips = people.items.map((item, at) => ({
    ...item,
    kind: 'document' as const,
    label: 'Lieferschein',
    hint: ['Halle 3', 'Villa Ott'][at],
  }))
  search.mockResolvedValue({ groups: [{ kind: 'document', title: 'Dokumente', items: slips }] })
  const { text, mention, type, press } = openField()
  await type('@Lief')
  press('Enter')
  await flushPromises()
  await type(`${text.value}und @Lief`)
  press('ArrowDown')
  press('Enter')
  await flushPromises()
  // The first slip has taken the bare name, so the second is written with its hint, and each label
  // encodes to its own id.
  expect(text.value).toBe('@Lieferschein und @Lieferschein (Villa Ott) ')
  expect(mention.encoded()).toBe(slips.map((slip) => `@[document:${slip.id}] `).join('und '))
})

it('picks whom the keys had reached, though the next answer has others before them', async () => {
  const { mention, type, press } = openField()
  await type('@le')
  const [leyla, levin] = people.items
  // The new answer puts a stranger first, which moves Levin from the second place to the third.
  // The choice has to follow the person, not the position.
  search.mockResolvedValue({ groups: [{ ...people, items: [{ ...leyla!, id: 'new' }, leyla!, levin!] }] })
  await type('@l', 0)
  press('ArrowDown')
  await vi.advanceTimersByTimeAsync(160)
  press('Enter')
  expect(mention.picked.value.map(({ label }) => label)).toEqual(['Levin Roth'])
})

it('picks for a quick typist only what fits the whole name', async () => {
  const { mention, type, press } = openField()
  await type('@le')
  // The hits on show are still those for "le", with Leyla first. Enter must not take her, since
  // "levin" is already typed.
  await type('@levin', 0)
  press('Enter')
  expect(mention.picked.value.map(({ label }) => label)).toEqual(['Levin Roth'])
})

it('keeps an Enter until the hits are there, or half a sentence went out, but none behind further words', async () => {
  const { text, mention, type, press } = openField()
  const sent: string[] = []
  // Stands for a host's Enter handler: the picker comes first, then `holdEnter` may keep the key
  // and call this again later, and otherwise the text is sent.
  function enter() {
    if (!press('Enter') && !mention.holdEnter(enter)) sent.push(text.value)
  }
  await type('Schau in @le', 0)
  enter()
  await vi.advanceTimersByTimeAsync(160)
  expect([text.value, sent]).toEqual(['Schau in @Leyla Demir ', []])

  await type('Frag @le', 0)
  enter()
  // A second Enter doesn't wait any longer: the text goes out as it stands, and hits that come
  // afterwards no longer change it.
  enter()
  await vi.advanceTimersByTimeAsync(160) // it may still be on its way out
  expect([text.value, sent.splice(0)]).toEqual(['Frag @le', ['Frag @le']])

  search.mockResolvedValue({ groups: [] })
  await type('Bin @daheim', 0)
  enter()
  expect(sent).toEqual([])
  await vi.advanceTimersByTimeAsync(160)
  await type('Um @fünf dann', 0)
  enter()
  expect(sent).toEqual(['Bin @daheim', 'Um @fünf dann'])
})

it('searches once the typing rests, and drops the older search', async () => {
  const { type } = openField()
  await type('@le', 100)
  // This comes 100 ms after the first input, before any search has begun, so only one request goes
  // out, with the blank at the end trimmed.
  await type('@ley ')
  expect(search.mock.calls.map(([q]) => q)).toEqual(['ley'])
  await type('@leyl')
  expect(search.mock.calls[0]![2]?.aborted).toBe(true)
})

it('shows the host’s candidates without the server, and hands the assistant over', async () => {
  // Even with the server failing, the host's own candidates open the list and nothing is left
  // loading.
  search.mockRejectedValue(noNetwork())
  const onSpecial = vi.fn()
  const local = () => [{ key: 'pendro', title: 'Assistent', items: [pendro] }]
  const { mention, type, press } = openField({ local, onSpecial })
  await type('@')
  expect([mention.open.value, mention.loading.value]).toEqual([true, false])
  press('Tab')
  expect(onSpecial).toHaveBeenCalledWith(pendro)
  expect(mention.encoded()).toBe('@Pendro ')
})

it('replaces what was typed, wherever the arrow keys have taken the caret', async () => {
  const { field, text, type, press } = openField()
  for (const caret of [0, 8]) {
    await type('Bitte @le')
    field.setSelectionRange(caret, caret)
    press('Enter')
    await flushPromises()
    expect(text.value).toBe('Bitte @Leyla Demir ')
  }
})

it('follows a word that the keyboard still composes', async () => {
  const { field, text, mention } = openField()
  field.value = '@le' // the binding of the host has not told yet
  mention.update()
  // The update reads the field itself and brings the bound text up to date with it.
  expect([mention.at.value?.query, text.value]).toEqual(['le', '@le'])
})
