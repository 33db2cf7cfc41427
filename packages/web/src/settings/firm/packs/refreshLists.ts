import { useActionsStore } from '@/stores/actions'
import { reloadAppliedPacks } from '@/stores/appliedPacks'
import { useFoldersStore } from '@/stores/folders'
import { useFormsStore } from '@/stores/forms'
import { useSettingsPendrosStore } from '@/stores/settingsPendros'
import { useWorkflowsStore } from '@/stores/workflows'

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
