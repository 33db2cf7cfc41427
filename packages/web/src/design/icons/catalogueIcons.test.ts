/*
 * Fails when a built-in action or pack names an icon missing from the solid set.
 */
import { ALL_BUILT_IN_ACTIONS } from '@vandrel/shared/actions'
import { PACKS } from '@vandrel/shared/packs'
import { expect, it } from 'vitest'
import { SOLID_ICON_NAMES } from './iconNames'

it('has a drawing for every icon that an action or a pack names', () => {
  // Searching the serialized text finds names at any depth.
  const named = [...JSON.stringify([ALL_BUILT_IN_ACTIONS, PACKS]).matchAll(/"icon":"(.*?)"/g)].map(
    ([, icon]) => icon,
  )
  expect(SOLID_ICON_NAMES).toEqual(expect.arrayContaining([...new Set(named)]))
})
