import type { LegalDeadlineItem } from '@vandrel/shared/wire/law'
import { ref, shallowRef, watch, type Ref } from 'vue'

/** Which deadline of a list is open, and in which sheet. It follows the list as others change it. */
export function useDeadlineSheets(
  list: Ref<{ items: LegalDeadlineItem[] } | null>,
  reload: () => Promise<unknown>,
) {
  const selected = shallowRef<LegalDeadlineItem | null>(null)
  const isReckoning = ref(false)
  const isShowingDetail = ref(false)
  const isCompleting = ref(false)

  watch(list, (loaded) => {
    const shownId = selected.value?.deadline.id
    selected.value = loaded?.items.find(({ deadline }) => deadline.id === shownId) ?? selected.value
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
