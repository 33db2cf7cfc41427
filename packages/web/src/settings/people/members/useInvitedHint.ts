import { computed, type Ref } from 'vue'
import { membersApi } from '@/api/tables/membersApi'
import { useAsyncLoad } from '@/design/states/useAsyncLoad'
import { isSameValue } from '@/platform/changedFields'

/** Says that the typed address is invited already: a second link ends the first, which a colleague may have passed on. */
export function useInvitedHint(email: Ref<string>) {
  const { data, refresh: look } = useAsyncLoad(async (signal) => (await membersApi.invites(signal)).items, {
    immediate: false,
  })
  const hint = computed(() =>
    email.value.trim() && data.value?.some((open) => isSameValue(open.email, email.value.toLowerCase()))
      ? 'Ist schon eingeladen. Mit einer neuen Einladung gilt der frühere Link nicht mehr.'
      : undefined,
  )
  return { hint, look }
}
