import { useActionsStore } from '@/stores/automation/actions'
import { reloadAppliedPacks } from '@/stores/account/appliedPacks'
import { useFoldersStore } from '@/stores/folders'
import { useFormsStore } from '@/stores/automation/forms'
import { useSettingsPendrosStore } from '@/stores/pendro/settingsPendros'
import { useWorkflowsStore } from '@/stores/automation/workflows'

/** The lists that the app keeps would otherwise lack what a pack has just brought. */
export function refreshLists() {
  reloadAppliedPacks()
  void useFoldersStore().reloadAll()
  void useFormsStore().load(true)
  void useWorkflowsStore().load(true)
  void useSettingsPendrosStore().load(true)
  void useActionsStore().loadLibrary({ force: true })
  void useActionsStore().loadForYou({ force: true })
}
