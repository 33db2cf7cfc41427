/*
 * Checks that a begun form survives its page for its owner alone, and that forgetting one filling
 * leaves another in peace. This import comes first so that a global `indexedDB` exists before the
 * modules under test load. The tests share the stores, so each begins with Jonas signed in and
 * filling `a` kept.
 */
import 'fake-indexeddb/auto'
import { beforeEach, expect, it } from 'vitest'
import { reactive } from 'vue'
import { beginNextSession, setSessionOwner } from '@/api/session'
import {
  forgetUnfinished,
  keepUnfinished,
  keepUnfinishedBehind,
  restoreUnfinished,
  unfinishedBehind,
  unfinishedOf,
} from './unfinished'

/**
 * Both belong to one tenant, so only the user id tells their forms apart.
 */
const [jonas, emma] = ['jonas', 'emma'].map((userId) => ({ userId, tenantId: 'kessler' }))
const place = { formId: 'krankmeldung', caseId: null }
/**
 * The values are a Vue proxy, as a form would hand them over; IndexedDB can't clone a proxy as it
 * is.
 */
const filling = {
  ...place,
  clientId: 'a',
  values: reactive({ grund: 'Rücken', tage: [{ von: '2026-12-28' }] }),
}

function signInAs(owner: typeof jonas | null = null) {
  beginNextSession()
  setSessionOwner(owner)
}

beforeEach(() => {
  signInAs(jonas)
  keepUnfinished(filling)
})

it('outlasts its page, is nobody else’s, and comes back once', async () => {
  const shownTo = async (owner: typeof jonas) => {
    signInAs(owner) // what the page held in memory ends with the session
    await restoreUnfinished()
    return unfinishedOf(place)
  }
  expect(await shownTo(emma)).toBeNull()
  expect(await shownTo(jonas)).toEqual(filling)
  forgetUnfinished(place)
  expect(await shownTo(jonas)).toBeNull()
})

it('takes over what an earlier version kept in the tab, once', async () => {
  // `restoreUnfinished` returns early when the place already holds a filling, so the one from
  // `beforeEach` has to go first.
  forgetUnfinished(place)
  // The owner's ids are stored alongside, because a filling is only taken over if it belongs to
  // whoever is signed in.
  sessionStorage.setItem('vandrel.unfinishedForm', JSON.stringify({ ...filling, ...jonas }))
  await restoreUnfinished()
  expect(unfinishedOf(place)).toMatchObject(filling)
  forgetUnfinished(place)
  await restoreUnfinished()
  expect(unfinishedOf(place)).toBeNull()
})

it('keeps what was begun while an earlier filling was on its way', () => {
  const next = { ...filling, clientId: 'b' }
  keepUnfinished(next)
  // The place holds `b` by now, so forgetting `a` does nothing.
  forgetUnfinished(place, 'a')
  expect(unfinishedOf(place)).toMatchObject(next)
  forgetUnfinished(place, 'b')
  expect(unfinishedOf(place)).toBeNull()
})

it('keeps what a stranger has begun behind one link while they fill in and send the form of another', () => {
  const [defect, expenses] = [
    { clientId: 'a', values: { was: 'Tür klemmt' } },
    { clientId: 'b', values: {} },
  ]
  keepUnfinishedBehind('defect', defect)
  keepUnfinishedBehind('expenses', expenses)
  keepUnfinishedBehind('expenses', null)
  expect([unfinishedBehind('defect'), unfinishedBehind('expenses')]).toEqual([defect, null])
})
