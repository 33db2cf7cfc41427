import { isRecord } from '@vandrel/shared'
import { watch } from 'vue'
import { useRouter } from 'vue-router'
import { readTabJson, writeTabJson } from '@/platform/localText'
import { useAuthStore } from '@/stores/auth'
import { useSpacesStore } from '@/stores/account/spaces'
import { toastError, useToast } from '@/stores/toasts'

const TAB_SPACE_KEY = 'vandrel.tabSpace'

/**
 * After a switch in another tab, this one stays in its space until it is loaded anew. It then says where it is, and
 * leads back: nobody should file papers in a space that they don't know they are in.
 */
export function useSpaceNotice() {
  const router = useRouter()
  const auth = useAuthStore()
  const spaces = useSpacesStore()

  const former = readTabJson(TAB_SPACE_KEY)
  watch(
    () => auth.tenant,
    (tenant) => tenant && writeTabJson(TAB_SPACE_KEY, { ...tenant, userId: auth.user?.id }),
    { immediate: true },
  )
  if (!isRecord(former) || typeof former.id !== 'string' || !auth.tenant) return
  if (former.userId !== auth.user?.id || former.id === auth.tenant.id) return

  const { id, name } = former
  const goBack = () => spaces.switchTo(id, { path: router.currentRoute.value.fullPath }).catch(toastError)
  useToast().info(`Du bist jetzt in „${auth.tenant.name}“. Vorher zeigte dieser Tab „${name}“.`, {
    duration: 0,
    action: { label: 'Zurückwechseln', onClick: () => void goBack() },
  })
}
