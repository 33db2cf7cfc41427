/*
 * Checks that damaged voice preferences are mended field by field and that changing one keeps the
 * stored others.
 */
import { expect, it } from 'vitest'
import { getStoredJson, setStoredJson } from '@/platform/storage'
import { normalizeVoicePrefs, setVoicePrefs, VOICE_DEFAULTS } from './voicePrefs'

// 1.25 becomes 12.5, rounds to 13 and gives 1.3; 0.2 is lifted to the minimum. 'Server' fails on
// its capital letter.
it.each([
  ['rate', 1.64, 1.6],
  ['rate', 0.2, 0.7],
  ['rate', 1.25, 1.3],
  ['rate', '1.2', 1],
  ['dictation', 'cloud', 'auto'],
  ['readAloud', 'Server', 'device'],
  ['whisperModel', '', VOICE_DEFAULTS.whisperModel],
  ['whisperModel', 'x'.repeat(201), VOICE_DEFAULTS.whisperModel],
  ['consented', [7, ...'abcdefghijkl'], [...'abcdefghij']],
  ['readAfterVoice', 0, true],
])('mends a stored %s (%#)', (field, stored, mended) => {
  expect(normalizeVoicePrefs({ [field]: stored })).toEqual({ ...VOICE_DEFAULTS, [field]: mended })
})

it('lays an early change over what is stored, not under it', async () => {
  await setStoredJson('zandro.voice', { rate: 1.4, handsFree: false })
  // Nothing has been loaded by the test before this, so the rate of 1.4 must come from storage.
  await setVoicePrefs({ handsFree: true })
  expect(await getStoredJson('zandro.voice')).toEqual({ ...VOICE_DEFAULTS, rate: 1.4, handsFree: true })
})
