import type { FederalStateCode } from '@vandrel/shared'
import { readLocalText, writeLocalText } from '@/platform/localText'
import { useOfflineStore } from '../offline'
import { useCompanyStore } from './company'
import { LOCAL_PROFILE_DEFAULTS } from './localProfile'
import { useProfileStore } from './profile'

/** What the device has last learned. Where its profile says something else, the user has chosen that. */
const LEARNED_KEY = 'vandrel.learnedState'

export const forgetFederalState = () => writeLocalText(LEARNED_KEY, null)

/** Without network the device counts working days by itself: by the firm's state, unless the user has chosen one. */
export async function learnFederalState() {
  const profile = useProfileStore()
  await profile.init()
  const learned = readLocalText(LEARNED_KEY) ?? LOCAL_PROFILE_DEFAULTS.state
  if (!useOfflineStore().online || profile.state !== learned) return
  const firm = await useCompanyStore().load() // an app may stay open while the firm moves
  if (!firm?.state || profile.state !== learned) return // or chosen meanwhile
  writeLocalText(LEARNED_KEY, firm.state)
  if (firm.state !== profile.state) await profile.set('state', firm.state as FederalStateCode)
}
