import type { FederalStateCode } from '@vandrel/shared'
import { useOfflineStore } from '../offline'
import { useCompanyStore } from './company'
import { LOCAL_PROFILE_DEFAULTS } from './localProfile'
import { useProfileStore } from './profile'

/** Without a network the device counts working days by itself: by the firm's state, unless the user has chosen one. */
export async function learnFederalState() {
  const profile = useProfileStore()
  await profile.init()
  if (!useOfflineStore().online || profile.state !== LOCAL_PROFILE_DEFAULTS.state) return
  const firm = await useCompanyStore().load()
  if (firm?.state) await profile.set('state', firm.state as FederalStateCode)
}
