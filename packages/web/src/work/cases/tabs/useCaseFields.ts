import type { CaseDetail, CaseKind } from '@vandrel/shared/wire/cases'
import { computed, shallowRef, watch } from 'vue'
import { loadCache, saveCache } from '@/offline/listCache'
import { useAuthStore } from '@/stores/auth'
import { useCasesStore } from '@/stores/cases'
import { listedFields, type Field } from './caseTabs'

/** The fields of a case; until its detail is there, those that its kind had when the device last saw one. */
export function useCaseFields(kind: () => CaseKind | undefined, detail: () => CaseDetail | null) {
  const auth = useAuthStore()
  const cases = useCasesStore()
  const kept = shallowRef<Field[]>([])

  watch(
    [kind, detail],
    async ([ofKind, known]) => {
      const cache = `case-fields-${ofKind}`
      if (known) await saveCache(cache, auth.user?.id, known.details?.map(({ key }) => ({ key })) ?? [])
      else if (ofKind) kept.value = (await loadCache<Field[]>(cache, auth.user?.id))?.data ?? []
    },
    { immediate: true },
  )
  return computed<readonly Field[]>(() => {
    const known = detail()
    return known ? (known.details ?? []) : [...kept.value, ...listedFields(cases.list, kind())]
  })
}
