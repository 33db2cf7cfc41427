import 'fake-indexeddb/auto'
import { afterEach, expect, it, vi } from 'vitest'
import { beginNextSession, setSessionOwner } from '@/api/session'
import { fakeLocks } from '@/testing/fakeLocks'
import { keptDrafts } from './keptDrafts'

const signIn = (userId: string) => {
  beginNextSession()
  setSessionOwner({ userId, tenantId: 'firm' })
}
afterEach(() => {
  setSessionOwner(null)
  vi.unstubAllGlobals()
})

it('gives back what was not sent: once, to its writer, and not while another window has it', async () => {
  vi.stubGlobal('navigator', { locks: fakeLocks() })
  const [one, other] = [keptDrafts<string>('drafts'), keptDrafts<string>('drafts')]
  const leftFor = async ({ takeLeft }: typeof one) => {
    const left: string[] = []
    await takeLeft((drafts) => left.push(...drafts))
    return left
  }

  signIn('miriam')
  one.keep(['Riss im Putz'])
  expect(await leftFor(other)).toEqual([])
  signIn('jonas')
  expect(await leftFor(other)).toEqual([])
  signIn('miriam')
  expect([await leftFor(other), await leftFor(one)]).toEqual([['Riss im Putz'], []])
})
