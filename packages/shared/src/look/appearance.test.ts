/*
 * Covers the way of the display preferences from untrusted input to the page: a stored record is
 * repaired field by field, then combined with the wishes of the device into root attributes.
 * Patches in text form are treated the opposite way, as one bad pair refuses the whole text.
 * Expected values build on the defaults, so a changed default shifts several cases at once.
 */
import { describe, expect, it } from 'vitest'
import {
  APPEARANCE_DEFAULTS,
  appearanceAttrs,
  formatAppearancePatch,
  normalizeAppearance,
  parseAppearancePatch,
  snapTextScale,
  type AppearancePrefs,
} from './appearance'

describe('normalizeAppearance', () => {
  // Values are compared strictly: 'Dark' fails by its capital, 1 and 'true' are no booleans. The
  // text '110' gives 100, because only finite numbers are snapped to a scale.
  it.each([
    ['nothing', undefined],
    ['a list', ['dark']],
    ['a text', 'dark'],
    ['a text as text scale', { textScale: '110' }],
    [
      'values that only look right',
      { theme: 'Dark', largeTargets: 1, strongFocus: 'true', answerLength: null },
    ],
    ['fields nobody knows', { accent: 'rose' }],
  ])('gives the defaults for %s', (_case, value) => {
    expect(normalizeAppearance(value)).toEqual(APPEARANCE_DEFAULTS)
  })

  it('keeps what is valid beside what is not', () => {
    // 120 is 5 away from 125 but 10 away from 110, so it becomes 125; the text 'true' falls back
    // to false without spoiling its neighbours.
    const stored = { theme: 'dark', textScale: 120, underlineLinks: 'true', easyReading: true }
    expect(normalizeAppearance(stored)).toEqual({
      ...APPEARANCE_DEFAULTS,
      theme: 'dark',
      textScale: 125,
      easyReading: true,
    })
  })
})

// Halfway values test the tie rule. The search starts at 100 and moves on only for a strictly
// smaller distance: 95 and 105 stay at 100, while 117.5 lies 7.5 from both 110 and 125 and keeps
// 110, which is met first.
it.each([
  [0, 90],
  [95, 100],
  [105, 100],
  [117.5, 110],
  [137.5, 125],
  [1000, 150],
])('snaps a text scale of %d to %d', (percent, scale) => {
  expect(snapTextScale(percent)).toBe(scale)
})

describe('appearanceAttrs', () => {
  const device = { prefersDark: true, prefersMoreContrast: true, prefersReducedMotion: true }
  const plainDevice = { prefersDark: false, prefersMoreContrast: false, prefersReducedMotion: false }
  // The result when there is no wish at all. Each case is laid over it and so names just the
  // attributes that differ; the nulls count too, since they tell the caller to remove an
  // attribute.
  const nothing = {
    'data-theme': 'light',
    'data-contrast': null,
    'data-motion': null,
    'data-links': null,
    'data-focus': null,
    'data-targets': null,
    'data-reading': null,
    textScale: '1',
  }
  // plainLanguage and answerLength are set here as well, yet no attribute is expected for them:
  // they shape the answers, not the page.
  const everything: AppearancePrefs = {
    theme: 'dark',
    contrast: 'more',
    textScale: 125,
    motion: 'reduce',
    underlineLinks: true,
    strongFocus: true,
    largeTargets: true,
    easyReading: true,
    plainLanguage: true,
    answerLength: 'kurz',
  }

  it.each([
    [
      'follows the device',
      {},
      device,
      { 'data-theme': 'dark', 'data-contrast': 'more', 'data-motion': 'reduce' },
    ],
    [
      'overrides the device, but never its wish for less motion',
      { theme: 'light', contrast: 'normal', motion: 'system' },
      device,
      { 'data-motion': 'reduce' },
    ],
    ['sets nothing without a wish', {}, plainDevice, {}],
    [
      'turns every wish into its attribute',
      everything,
      plainDevice,
      {
        'data-theme': 'dark',
        'data-contrast': 'more',
        'data-motion': 'reduce',
        'data-links': 'underline',
        'data-focus': 'strong',
        'data-targets': 'large',
        'data-reading': 'easy',
        textScale: '1.25',
      },
    ],
  ] as const)('%s', (_case, prefs, env, attrs) => {
    expect(appearanceAttrs({ ...APPEARANCE_DEFAULTS, ...prefs }, env)).toEqual({ ...nothing, ...attrs })
  })
})

describe('appearance patches', () => {
  // '110.0' matches because a scale is compared as a number and written back as 110. With theme
  // given twice the last value wins, but the key keeps its first place in the output.
  it.each([
    [
      'theme=dark;plainLanguage=true',
      { theme: 'dark', plainLanguage: true },
      'theme=dark;plainLanguage=true',
    ],
    [
      'largeTargets=false;textScale=110.0',
      { largeTargets: false, textScale: 110 },
      'largeTargets=false;textScale=110',
    ],
    [
      'theme=dark;motion=reduce;theme=light',
      { theme: 'light', motion: 'reduce' },
      'theme=light;motion=reduce',
    ],
  ])('reads %s and writes it back', (text, patch, written) => {
    expect(parseAppearancePatch(text)).toEqual(patch)
    // The empty record only satisfies the type; a null would already have failed the check before.
    expect(formatAppearancePatch(parseAppearancePatch(text) ?? {})).toBe(written)
  })

  // A trailing semicolon leaves an empty pair, which has no equals sign. 'constructor' must not be
  // found through the prototype, and 115 is refused here although a stored 115 would be snapped.
  it.each([
    '',
    'theme',
    '=dark',
    'theme=Dark',
    'theme=dark;',
    'theme=dark;accent=rose',
    'constructor=true',
    'textScale=115',
    'textScale=',
    'easyReading=yes',
  ])('refuses "%s"', (text) => {
    expect(parseAppearancePatch(text)).toBeNull()
  })
})
