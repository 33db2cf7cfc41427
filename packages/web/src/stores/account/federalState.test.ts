/*
 * Walks one profile through several firms with the real profile and company stores; each step puts
 * in the firm's record first.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, it } from 'vitest'
import { useCompanyStore } from './company'
import { learnFederalState } from './federalState'
import { useProfileStore } from './profile'

it("follows the firm's federal state until the user chooses one, be it the one that stands there at first", async () => {
  setActivePinia(createPinia())
  const profile = useProfileStore()
  async function learn(state: string) {
    useCompanyStore().data = { state } as never
    await learnFederalState()
    return profile.state
  }
  expect(await learn('BW')).toBe('BW')
  expect(await learn('HH')).toBe('HH') // of another firm
  const learning = learn('BY')
  // NW is also the default, yet it counts as chosen: HH was learned last, and a profile that
  // differs from that is left alone.
  await profile.set('state', 'NW')
  expect(await learning).toBe('NW')
  expect(await learn('HH')).toBe('NW')
})
