/*
 * Runs the two boot scripts as plain text in the test document and compares the result with what
 * the app's own modules work out. For the look, `useDevice` answers the media queries, a record
 * goes into localStorage, the script runs, and `looks` must equal `expectedLooks`. The expectation
 * comes from `normalizeAppearance` and `appearanceAttrs`, so a rule changed in the script or in
 * the shared code alone fails here. The fade script is driven by fake timers instead.
 */
import { appearanceAttrs, normalizeAppearance } from '@vandrel/shared'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import appearanceScript from '../../../boot/appearance.js?raw'
import fadeScript from '../../../boot/fade.js?raw'
import { ACCENT_IDS, accentAttr } from './accents'

/**
 * `new Function` compiles the text in the global scope: the script sees the stubbed globals but
 * none of this module's variables, and each call starts it afresh.
 */
const run = (script: string) => new Function(script)()
const root = document.documentElement

/**
 * The three bits give every combination of preferences: 5 is binary 101, so dark and reduced
 * motion without more contrast, and 0 is a device that prefers nothing.
 */
const DEVICES = [0, 1, 2, 3, 4, 5, 6, 7].map((bits) => ({
  prefersDark: !!(bits & 1),
  prefersMoreContrast: !!(bits & 2),
  prefersReducedMotion: !!(bits & 4),
}))

function useDevice(device: (typeof DEVICES)[number]) {
  const answers: Record<string, boolean> = {
    '(prefers-color-scheme: dark)': device.prefersDark,
    '(prefers-contrast: more)': device.prefersMoreContrast,
    '(prefers-reduced-motion: reduce)': device.prefersReducedMotion,
  }
  vi.stubGlobal('matchMedia', (query: string) => ({ matches: answers[query] }))
}

/** Everything on the root element, also what nobody expects there. */
const looks = () => ({
  ...Object.fromEntries([...root.attributes].map(({ name, value }) => [name, value])),
  style: root.style.getPropertyValue('--text-scale'),
})

/**
 * Attributes that are null are left out, because `looks` can list only what is present. `looks`
 * puts `--text-scale` under `style` in place of the raw style attribute, so the text scale goes
 * there too.
 */
function expectedLooks(record: unknown, device: (typeof DEVICES)[number]) {
  const { textScale, ...attributes } = appearanceAttrs(normalizeAppearance(record), device)
  const set = Object.entries(attributes).filter(([, value]) => value !== null)
  return { ...Object.fromEntries(set), style: textScale }
}

beforeEach(() => {
  localStorage.clear()
  // `attributes` is a live collection, so the loop walks over a copy; removing from the collection
  // itself while iterating would skip entries.
  for (const { name } of [...root.attributes]) root.removeAttribute(name)
})
afterEach(() => vi.unstubAllGlobals())

describe('the look before the first paint', () => {
  const flags = [true, false, 'true', 1, null]
  const records: unknown[] = [
    ...['system', 'light', 'dark', 'Dark', '', null, ['dark']].map((theme) => ({ theme })),
    ...['system', 'normal', 'more', 'less', 1].map((contrast) => ({ contrast })),
    ...['system', 'reduce', 'none', true].map((motion) => ({ motion })),
    ...[90, 100, 110, 125, 150, 0, 95, 105, 117.5, 137.5, 1000, -5, '110', null].map((textScale) => ({
      textScale,
    })),
    ...['underlineLinks', 'strongFocus', 'largeTargets', 'easyReading', 'plainLanguage'].flatMap((key) =>
      flags.map((flag) => ({ [key]: flag })),
    ),
    {
      theme: 'dark',
      contrast: 'more',
      motion: 'reduce',
      textScale: 150,
      underlineLinks: true,
      easyReading: true,
    },
    ...[null, [], ['dark'], 'dark', 5, true, {}],
  ]

  it('is the one that the store sets later, for every stored record on every device', () => {
    for (const device of DEVICES) {
      useDevice(device)
      // The root is not cleared between records: an attribute left over from the record before
      // shows up as a difference in the next comparison.
      for (const record of records) {
        const text = JSON.stringify(record)
        localStorage.setItem('zandro.appearance', text)
        run(appearanceScript)
        expect(looks(), text).toEqual(expectedLooks(JSON.parse(text), device))
      }
    }
  })

  // The last text is valid JSON, but 1e999 overflows to Infinity when parsed, so it tests a
  // damaged value and not damaged syntax.
  it.each(['', '{"theme":"dark"', 'undefined', 'dark', '{"textScale":1e999}'])(
    'falls back to the defaults for the damaged record %j',
    (text) => {
      useDevice(DEVICES[5]!)
      localStorage.setItem('zandro.appearance', text)
      // The expected look is that of an empty record, so a damaged newer record must not send the
      // script back to these older settings.
      localStorage.setItem('zandro.settings', '{"theme":"light"}')
      run(appearanceScript)
      expect(looks()).toEqual(expectedLooks({}, DEVICES[5]!))
    },
  )

  it.each([
    ['{"theme":"dark"}', 'dark'],
    ['{"theme":"light"}', 'light'],
    ['{"theme":"system"}', 'light'],
    ['["dark"]', 'light'],
    ['{', 'light'],
  ])('takes the theme of older settings %s only when nothing newer is stored', (settings, theme) => {
    useDevice(DEVICES[0]!)
    localStorage.setItem('zandro.settings', settings)
    run(appearanceScript)
    expect(root.dataset.theme).toBe(theme)

    // Even an empty newer record shuts out the older settings: in the first row the root turns
    // from dark to light although the old theme is still stored.
    localStorage.setItem('zandro.appearance', '{}')
    run(appearanceScript)
    expect(root.dataset.theme).toBe('light')
  })

  it('works without storage and without media queries', () => {
    vi.stubGlobal('localStorage', undefined)
    vi.stubGlobal('matchMedia', undefined)
    run(appearanceScript)
    expect(looks()).toEqual(expectedLooks({}, DEVICES[0]!))
  })

  it('shows every accent but the default, and no others', () => {
    useDevice(DEVICES[0]!)
    for (const id of [...ACCENT_IDS, 'neon', '']) {
      // Cleared by hand so that each id is judged alone and not by what the accent before it left.
      root.removeAttribute('data-accent')
      localStorage.setItem('zandro.accent', id)
      run(appearanceScript)
      const known = ACCENT_IDS.find((accent) => accent === id)
      expect(root.getAttribute('data-accent')).toBe(known ? accentAttr(known) : null)
    }
  })
})

describe('the loading dots', () => {
  it('fade with the first element of the app, then leave the page', async () => {
    vi.useFakeTimers()
    document.body.innerHTML = '<div id="boot"></div><div id="app"></div>'
    run(fadeScript)
    const app = document.getElementById('app')!
    const boot = document.getElementById('boot')!

    app.append('text alone is no screen')
    await vi.advanceTimersByTimeAsync(500)
    expect(boot.className).toBe('')

    app.append(document.createElement('main'))
    // Counted from the moment `main` is added, the dots are fading at 399 ms and out of the page
    // by 499 ms.
    await vi.advanceTimersByTimeAsync(399)
    expect(boot.className).toBe('boot-done')
    await vi.advanceTimersByTimeAsync(100)
    expect(boot.isConnected).toBe(false)
    vi.useRealTimers()
  })

  it('need both elements', () => {
    document.body.innerHTML = '<div id="app"></div>'
    expect(() => run(fadeScript)).not.toThrow()
  })
})
