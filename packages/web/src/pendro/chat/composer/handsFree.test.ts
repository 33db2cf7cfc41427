/*
 * Checks which spoken phrases end the hands-free mode, and that filler, repetition or a longer
 * sentence does not.
 */
import { expect, it } from 'vitest'
import { isStopPhrase } from './handsFree'

it.each(['Stopp!', 'Okay, stopp jetzt.', 'Das war’s', 'Hör auf', 'Mikrofon aus'])('stops at %j', (spoken) => {
  expect(isStopPhrase(spoken)).toBe(true)
})

it.each(['', 'bitte jetzt', 'stop stop stop stop', 'halt die Rechnung fest'])('goes on at %j', (spoken) => {
  expect(isStopPhrase(spoken)).toBe(false)
})
