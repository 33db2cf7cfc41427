/*
 * Checks the lookup by id and keeps the list of spots in step with the registered screens.
 */
import { expect, it } from 'vitest'
import { GUIDE_SPOTS, guideSpotById } from './guideSpots'
import { findNavTarget } from './navTargets'

it('finds a spot by its exact id', () => {
  expect(guideSpotById('composer')?.route).toBe('/')
  // The list is searched, so `toString`, which every plain object inherits, finds nothing.
  expect(['Composer', '', 'toString'].map(guideSpotById)).toEqual([null, null, null])
})

it('names each spot once and only leads to registered screens', () => {
  expect(new Set(GUIDE_SPOTS.map((spot) => spot.id)).size).toBe(GUIDE_SPOTS.length)
  expect(GUIDE_SPOTS.filter((spot) => spot.route && !findNavTarget(spot.route))).toEqual([])
})
