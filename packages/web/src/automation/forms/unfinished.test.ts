import { beforeEach, expect, it } from 'vitest'
import { beginNextSession, setSessionOwner } from '@/api/session'
import { forgetTab } from '@/platform/localText'
import { forgetUnfinished, keepUnfinished, unfinishedOf } from './unfinished'

const [jonas, emma] = ['jonas', 'emma'].map((userId) => ({ userId, tenantId: 'kessler' }))
const place = { formId: 'krankmeldung', caseId: null }
const filling = { ...place, clientId: 'a', values: { grund: 'Rücken' } }

function signInAs(owner: typeof jonas | null = null) {
  beginNextSession()
  setSessionOwner(owner)
}

beforeEach(() => {
  forgetTab()
  signInAs(jonas)
  keepUnfinished(filling)
})

it('outlasts a session that ran out, and is nobody else’s', () => {
  signInAs(emma)
  expect(unfinishedOf(place)).toBeNull()
  signInAs(jonas)
  expect(unfinishedOf(place)).toMatchObject(filling)
})

it('keeps what was begun while an earlier filling was on its way', () => {
  const next = { ...filling, clientId: 'b' }
  keepUnfinished(next)
  forgetUnfinished(place, 'a')
  expect(unfinishedOf(place)).toMatchObject(next)
  forgetUnfinished(place, 'b')
  expect([unfinishedOf(place), sessionStorage.length]).toEqual([null, 0])
})
