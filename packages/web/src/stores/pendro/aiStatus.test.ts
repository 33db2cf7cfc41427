/*
 * Checks the German texts and flags that are derived from the server's health answer: the status
 * with its tone, the warning about values that can't be read, the sentence on where excerpts go,
 * and the capability list. healthOf builds the answers, with chat on and json on by default.
 */
import type { HealthInfo } from '@vandrel/shared/wire/session'
import { expect, test } from 'vitest'
import { aiCapabilities, aiStatusOf, aiUnavailable, dataLocationText } from './aiStatus'

const healthOf = (provider: string, configured = true, json = true): HealthInfo => ({
  version: '1',
  ai: {
    provider,
    configured,
    can: { chat: true, json, vision: false, embed: false, transcribe: false, ocr: false },
  },
})

// The mistral row is ready and yet unavailable: readiness needs only a provider that is
// configured, aiUnavailable also looks at json.
test.each([
  [null, 'unbekannt', 'gray', false],
  [healthOf('none'), 'noch nicht freigeschaltet', 'yellow', true],
  [healthOf('azure', false), 'noch nicht freigeschaltet', 'yellow', true],
  [healthOf('ollama'), 'Ollama · lokal', 'teal', false],
  [healthOf('mistral', true, false), 'Mistral · EU', 'teal', true],
  [healthOf('newcomer'), 'newcomer', 'teal', false],
])('status %#: %2$s', (health, label, tone, unavailable) => {
  expect(aiStatusOf(health)).toMatchObject({ label, tone, ready: tone === 'teal' })
  expect(aiUnavailable(health)).toBe(unavailable)
})

test('excerpts are said to travel only to a ready provider outside the firm', () => {
  const base = 'Deine Dokumente liegen auf einem Server in Deutschland.'
  expect(dataLocationText(healthOf('openai'))).toBe(
    `${base} Für Antworten gehen nur die nötigen Auszüge an OpenAI.`,
  )
  expect(dataLocationText(healthOf('ollama'))).toBe(base)
  // The override replaces provider and readiness together, so openai being ready in the health
  // answer doesn't count.
  expect(dataLocationText(healthOf('openai'), { provider: 'azure', ready: false })).toBe(base)
  expect(dataLocationText(null, { provider: 'mistral', ready: true })).toContain('an Mistral in der EU.')
})

test('without word from the server all six capabilities are off', () => {
  expect(aiCapabilities(null).map(({ on }) => on)).toEqual(Array(6).fill(false))
})
