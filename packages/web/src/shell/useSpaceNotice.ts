import { isRecord } from '@vandrel/shared'
import { onScopeDispose, watch } from 'vue'
import { useRouter } from 'vue-router'
import { readTabJson, writeTabJson } from '@/platform/localText'
import { useAuthStore } from '@/stores/auth'
import { useSpacesStore } from '@/stores/account/spaces'
import { toastError, useToast } from '@/stores/toasts'

const TAB_SPACE_KEY = 'vandrel.tabSpace'

/**
 * After a switch in another tab, this one stays in its space until it is loaded anew; after a switch here, the back
 * button leads to the screens of the former space. The tab then says where it is, and leads back: nobody should file
 * papers in a space that they don't know they are in.
 */
export function useSpaceNotice() {
  const router = useRouter()
  const auth = useAuthStore()
  const spaces = useSpacesStore()

  const here = () => auth.tenant && { id: auth.tenant.id, name: auth.tenant.name, userId: auth.user?.id }
  const former = history.state?.space ?? readTabJson(TAB_SPACE_KEY)
  watch(here, (space) => space && writeTabJson(TAB_SPACE_KEY, space), { immediate: true })
  const noteStep = () => history.replaceState({ ...history.state, space: here() }, '')
  noteStep()
  onScopeDispose(router.afterEach(noteStep))
  // On a shared PC, it also leads to the screens of whoever was signed in before: what they searched for stands there.
  const isOthers = ({ userId } = history.state?.space ?? {}) => userId && auth.user && userId !== auth.user.id
  onScopeDispose(router.beforeEach(({ fullPath }) => fullPath === '/' || !isOthers() || '/'))
  if (!isRecord(former) || typeof former.id !== 'string' || !auth.tenant) return
  if (former.userId !== auth.user?.id || former.id === auth.tenant.id) return

  const { id, name } = former
  const goBack = () => spaces.switchTo(id, { path: router.currentRoute.value.fullPath }).catch(toastError)
  useToast().info(`Du bist jetzt in „${auth.tenant.name}“. Vorher zeigte dieser Tab „${name}“.`, {
    duration: 0,
    action: { label: 'Zurückwechseln', onClick: () => void goBack() },
  })
}
