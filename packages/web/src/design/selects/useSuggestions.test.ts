/*
 * Runs the suggestions outside a component, on fake timers and in an effect scope that each test
 * gets anew. Lists are filtered at once, while searches wait for the debounce and are answered by
 * the tests through the resolvers they keep, in whatever order a case needs. Stopping the scope
 * clears a waiting timer and makes a late answer void.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, reactive, type EffectScope } from 'vue'
import { noNetwork } from '@/testing/failures'
import type { SelectOption } from './selectOption'
import { useSuggestions, type SuggestionSettings } from './useSuggestions'

let scope: EffectScope
const option = (label: string): SelectOption => ({ value: label, label })
const labels = (options: readonly SelectOption[]) => options.map(({ label }) => label)

function start(settings: Partial<SuggestionSettings>) {
  // Reactive, so that a later change to `held` recomputes `found` without a call to searchSoon.
  const held = reactive({ text: '', minChars: 0, debounce: 150, ...settings }) as SuggestionSettings
  const suggestions = scope.run(() => useSuggestions(() => held))!
  const type = (text: string) => {
    // Must come before searchSoon, which reads the text from the settings when it is given none.
    held.text = text
    suggestions.searchSoon()
  }
  return { ...suggestions, type, held }
}

beforeEach(() => {
  vi.useFakeTimers()
  scope = effectScope()
})
afterEach(() => {
  scope.stop()
  vi.useRealTimers()
})

it('suggests from a list, but not the very text that stands there', () => {
  const { found, type } = start({ suggestions: ['Berlin', 'Bonn'] })
  type('berlin')
  expect(labels(found.value)).toEqual(['Berlin'])
  // A single match whose label equals the text exactly is left out. “berlin” differs in its
  // capital and is still offered Berlin.
  type('Berlin')
  expect(found.value).toEqual([])
})

it('follows a list that grows or is exchanged while the text stands', () => {
  const towns = reactive(['Köln'])
  const { found, held } = start({ text: 'ko', suggestions: towns })
  expect(labels(found.value)).toEqual(['Köln'])
  towns.push('Koblenz')
  expect(labels(found.value)).toEqual(['Köln', 'Koblenz'])
  held.suggestions = ['Konstanz']
  expect(labels(found.value)).toEqual(['Konstanz'])
})

it('shows only the answer to the latest search, and none for a text that became too short', async () => {
  const answers = new Map<string, (options: SelectOption[]) => void>()
  const search = vi.fn((text: string) => new Promise<SelectOption[]>((resolve) => answers.set(text, resolve)))
  const { found, isLoading, type } = start({ suggestions: search, minChars: 2 })

  type('b')
  await vi.runAllTimersAsync()
  expect(search).not.toHaveBeenCalled()
  type('be')
  await vi.advanceTimersByTimeAsync(150)
  type('ber')
  await vi.advanceTimersByTimeAsync(150)
  answers.get('ber')!([option('Bern')])
  // The older search answers last. It holds number 1 while `latest` is 2, so its answer is
  // dropped.
  answers.get('be')!([option('Beton')])
  await vi.runAllTimersAsync()
  expect(labels(found.value)).toEqual(['Bern'])

  type('berl')
  await vi.advanceTimersByTimeAsync(150)
  expect(isLoading.value).toBe(true)
  // Too short for minChars: the running search is made void and loading ends at once, without a
  // timer.
  type('b')
  expect(isLoading.value).toBe(false)
  answers.get('berl')!([option('Berlin')])
  type('be')
  // Long enough for the late “berl” answer to settle, but not for the debounce of “be”. As “be” is
  // long enough to show results, the empty list proves that the answer was dropped.
  await vi.advanceTimersByTimeAsync(0)
  expect(found.value).toEqual([])
})

it('is still searching when an empty answer comes while the next search waits', async () => {
  const answers = new Map<string, (options: SelectOption[]) => void>()
  const search = (text: string) => new Promise<SelectOption[]>((resolve) => answers.set(text, resolve))
  const { found, isLoading, type } = start({ suggestions: search })
  type('berx')
  await vi.advanceTimersByTimeAsync(150)
  // Only sets the timer. `latest` rises when a search starts, so the empty answer to “berx” still
  // counts, and the waiting timer keeps loading on.
  type('ber')
  answers.get('berx')!([])
  await vi.advanceTimersByTimeAsync(0)
  expect(isLoading.value).toBe(true) // the list stays open for it

  await vi.advanceTimersByTimeAsync(150)
  answers.get('ber')!([option('Bern')])
  await vi.advanceTimersByTimeAsync(0)
  expect([labels(found.value), isLoading.value]).toEqual([['Bern'], false])
})

it('goes on without suggestions when the search fails', async () => {
  // The rejection is caught within the search, so its answer stays the empty list and loading ends
  // as usual.
  const { found, isLoading, type } = start({ suggestions: () => Promise.reject(noNetwork()) })
  type('be')
  await vi.runAllTimersAsync()
  expect([found.value, isLoading.value]).toEqual([[], false])
})
