/*
 * Guards the assembled catalogue as a whole, after the packs are merged, so a fault in one trade's
 * list shows up here. The tests walk the same lists that the app reads and gather faults as
 * strings with the action id in front, then compare them with an empty array, which makes a
 * failure name its culprits. Some tests check German wording, others the lookup by id or names
 * that have to agree with the packs.
 */
import { expect, it } from 'vitest'
import { PACKS } from '../../packs/catalogue'
import { PACK_IDS } from '../../packs/packs'
import { PROFILE_JOBS, PROFILE_ROLES } from '../../people/profileOptions'
import { exampleInputValue } from '../actions'
import { SHARED_ACTION_IDS } from '../sharedActions'
import { validateActionDefinition } from '../validateAction'
import { ACTIONS_BY_PACK, ALL_BUILT_IN_ACTIONS, builtInActionById, GENERAL_ACTIONS } from '.'

it('holds only actions that pass the strict validation', () => {
  const allowed = {
    branches: PACK_IDS,
    roles: PROFILE_ROLES.map(({ value }) => value),
    jobs: PROFILE_JOBS.map(({ value }) => value),
  }
  // flatMap joins the findings for all actions, so one run shows them together instead of stopping
  // at the first bad action.
  expect(ALL_BUILT_IN_ACTIONS.flatMap((action) => validateActionDefinition(action, allowed))).toEqual([])
})

it('has an example for whatever must be typed', () => {
  const examples = ALL_BUILT_IN_ACTIONS.flatMap(({ id, inputs }) =>
    inputs.filter(({ required }) => required).map((input) => `${id}: ${exampleInputValue(input)}`),
  )
  // The colon ties the match to the start of the example, right behind the id; the same words
  // later in an example do no harm.
  expect(examples.filter((example) => example.includes(': Beispiel für'))).toEqual([])
})

it('puts no preposition before what brings its own, or would have to be inflected', () => {
  // Each pattern ends in a space and `$`, so it matches only a preposition directly before the
  // placeholder. Periods also bar "für" and "in", since their text can bring its own preposition.
  const before = {
    period: /(^|\s)(ab|aus|bis|für|im|in|mit|nach|über|von|vor|zu|zum) $/i, // "für in der nächsten Woche"
    photo: /(^|\s)(aus|bei|mit|nach|von|zu|zum) $/i, // "zu das angehängte Foto"
    file: /(^|\s)(aus|bei|mit|nach|von|zu|zum) $/i,
  }
  const faults = ALL_BUILT_IN_ACTIONS.flatMap(({ id, inputs, prompt }) =>
    inputs.flatMap(({ kind, key }) => {
      // Kinds without a pattern, such as text, give null and are skipped, which is why "für
      // {haus}" may stand in a prompt.
      const preposition = kind in before ? before[kind as keyof typeof before] : null
      // Splitting leaves the text before each placeholder plus one tail, which slice drops. "Ich
      // verreise {zeitraum}. Ziel" yields just "Ich verreise ", and a prompt without the key
      // yields nothing to test.
      const texts = prompt.split(`{${key}}`).slice(0, -1)
      return preposition && texts.some((text) => preposition.test(text)) ? [`${id}: ${key}`] : []
    }),
  )
  expect(faults).toEqual([])
})

it('finds every listed action by its id, so that none hides another', () => {
  for (const action of [...GENERAL_ACTIONS, ...Object.values(ACTIONS_BY_PACK).flat()]) {
    // Compares by content, so an action listed in several packs passes, while two different
    // actions under one id fail for whichever the lookup does not return.
    expect(builtInActionById(action.id)).toEqual(action)
  }
  // 'constructor' would find an inherited member if the lookup used a plain object.
  expect(['', 'eigen-1', 'constructor'].map(builtInActionById)).toEqual([null, null, null])
})

it('offers each trade every action that it shares', () => {
  for (const pack of PACK_IDS) {
    const offered = ACTIONS_BY_PACK[pack].map(({ id }) => id)
    // arrayContaining ignores order and extra entries; a pack without shared ids falls back to an
    // empty list and passes.
    expect(offered).toEqual(expect.arrayContaining([...(SHARED_ACTION_IDS[pack] ?? [])]))
  }
})

it.each([
  ['kanzlei-gerichtspost-zuordnen', 'kanzlei', 'beA & Gerichtspost (ohne Akte)'],
  ['kanzlei-mandatsaufnahme', 'kanzlei', 'Mandatsaufnahme'],
  ['pflege-hygiene', 'pflege', 'Qualität & Prüfungen'],
  ['pflege-leistungsnachweis', 'pflege', 'Leistungsnachweis'],
  ['pflege-pflegevisite', 'pflege', 'Pflegevisite'],
  ['pflege-uebergabe-diktieren', 'pflege', 'Schichtübergabe Pflege'],
  ['vm-maengel-link', 'vermieter', 'Mängel & Reparaturen'],
] as const)('%s names a folder or form of the pack %s as it is called there', (id, pack, name) => {
  const { folders, forms } = PACKS[pack]
  expect(builtInActionById(id)?.prompt).toContain(name)
  // Serialising reaches names at any depth. The leading colon and both quotes demand a whole
  // value, so a longer name that merely contains this one does not match.
  expect(JSON.stringify([folders, forms])).toContain(`:"${name}"`)
})
