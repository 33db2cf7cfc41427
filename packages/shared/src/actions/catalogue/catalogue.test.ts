import { expect, it } from 'vitest'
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
