import { expect, it } from 'vitest'
import { PACKS } from '../../packs/catalogue'
import { PACK_IDS } from '../../packs/packs'
import { PROFILE_JOBS, PROFILE_ROLES } from '../../people/profileOptions'
import { SHARED_ACTION_IDS } from '../sharedActions'
import { validateActionDefinition } from '../validateAction'
import { ACTIONS_BY_PACK, ALL_BUILT_IN_ACTIONS, builtInActionById, GENERAL_ACTIONS } from '.'

it('holds only actions that pass the strict validation', () => {
  const allowed = {
    branches: PACK_IDS,
    roles: PROFILE_ROLES.map(({ value }) => value),
    jobs: PROFILE_JOBS.map(({ value }) => value),
  }
  expect(ALL_BUILT_IN_ACTIONS.flatMap((action) => validateActionDefinition(action, allowed))).toEqual([])
})

it('finds every listed action by its id, so that none hides another', () => {
  for (const action of [...GENERAL_ACTIONS, ...Object.values(ACTIONS_BY_PACK).flat()]) {
    expect(builtInActionById(action.id)).toEqual(action)
  }
  expect(['', 'eigen-1', 'constructor'].map(builtInActionById)).toEqual([null, null, null])
})

it('offers each trade every action that it shares', () => {
  for (const pack of PACK_IDS) {
    const offered = ACTIONS_BY_PACK[pack].map(({ id }) => id)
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
  expect(JSON.stringify([folders, forms])).toContain(`:"${name}"`)
})
