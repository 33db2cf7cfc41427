/*
 * Leaves drafts behind in one session, begins another for the same user and checks that restoring
 * them gives each text once.
 */
import 'fake-indexeddb/auto'
import { expect, it, vi } from 'vitest'
import { beginNextSession, setSessionOwner } from '@/api/session'
import { keptDrafts } from '@/offline/keptDrafts'
import { fakeLocks } from '@/testing/fakeLocks'
import { channelsWithText, draftIn, restoreDrafts } from './composerDrafts'

it('brings back once what two pages have left: the second was closed while it took it over', async () => {
  vi.stubGlobal('navigator', { locks: fakeLocks() })
  const signIn = () => {
    beginNextSession()
    setSessionOwner({ userId: 'jonas', tenantId: 'firm' })
  }
  signIn()
  // The first round leaves channel 0 only, the second leaves it again beside channel 1, so channel
  // 0 comes back twice with equal text.
  for (const texts of [['Kommt am 14.'], ['Kommt am 14.', 'Ruf mich an']])
    keptDrafts<[string, string]>('vandrel-team-texts').keep(texts.map((text, at) => [`channel ${at}`, text]))
  signIn()

  await restoreDrafts()
  expect(channelsWithText().map((id) => [id, draftIn(id).text])).toEqual([
    ['channel 0', 'Kommt am 14.'],
    ['channel 1', 'Ruf mich an'],
  ])
})
