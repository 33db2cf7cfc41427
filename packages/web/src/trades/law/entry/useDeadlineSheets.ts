import type { LegalDeadlineItem } from '@vandrel/shared/wire/law'
import { ref, shallowRef, watch, type Ref } from 'vue'
import { isApiError } from '@/api/errors'
import { kanzleiApi } from '@/api/tables/kanzleiApi'
import { ignoring } from '@/platform/failures'

/** Which deadline of a list is open, and in which sheet. It follows the list as others change it. */
export function useDeadlineSheets(
  list: Ref<{ items: LegalDeadlineItem[] } | null>,
  reload: () => Promise<unknown>,
) {
  const selected = shallowRef<LegalDeadlineItem | null>(null)
  const isReckoning = ref(false)
  const isShowingDetail = ref(false)
  const isCompleting = ref(false)

  watch(list, async (loaded) => {
    const shown = selected.value
    if (!loaded || !shown) return
    const { id } = shown.deadline
    const listed = loaded.items.find(({ deadline }) => deadline.id === id)
    if (listed) selected.value = listed
    else if (isShowingDetail.value) {
      // A list of what is still to do lacks it once a colleague has finished it.
      const now = await kanzleiApi.get(id).catch(ignoring(isApiError))
      if (now && selected.value === shown) selected.value = now
    }
  })

  function openDetail(frist: LegalDeadlineItem) {
    selected.value = frist
    isShowingDetail.value = true
    void reload() // a colleague may have checked or finished it meanwhile
  }

  function complete(frist: LegalDeadlineItem) {
    selected.value = frist
    isShowingDetail.value = false
    isCompleting.value = true
  }

  function showChange(changed: LegalDeadlineItem) {
    if (selected.value?.deadline.id === changed.deadline.id) selected.value = changed
  }

  return { selected, isReckoning, isShowingDetail, isCompleting, openDetail, complete, showChange }
}
