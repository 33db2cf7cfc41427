/*
 * Loads the share links of a resource, creates new ones and revokes them, all on state that the
 * sheet binds to. Opening the sheet or changing the resource id clears the form and the last
 * created address, then loads the permitted modes and the list together. Creating checks the form
 * first, and its answer counts only while the same resource is still shown.
 */
import type {
  CreatedShareLink,
  ShareLink,
  ShareLinkRequest,
  ShareResourceType,
} from '@vandrel/shared/wire/shareLinks'
import { reactive, ref, shallowRef, watch, type Ref } from 'vue'
import { explainFailure, isAbortError } from '@/api/errors'
import { shareLinksApi } from '@/api/tables/shareLinksApi'
import { useAsyncLoad } from '@/design/states/useAsyncLoad'
import { toastError, useToast } from '@/stores/toasts'

export const SHORTEST_PASSWORD = 6

interface Resource {
  readonly resourceType: ShareResourceType
  readonly resourceId: string
}

/** The links of one document or folder, and the form for a new one. Every opening starts afresh. */
export function useShareLinks(resource: Resource, open: Ref<boolean>) {
  const form = reactive({
    recipient: '',
    mode: 'view' as ShareLinkRequest['mode'],
    days: 7,
    hasPassword: false,
    password: '',
    watermark: true,
  })
  const formError = ref('')
  const isCreating = ref(false)
  const created = shallowRef<CreatedShareLink | null>(null)
  const links = shallowRef<ShareLink[]>([])

  const { data, loading, error, reload } = useAsyncLoad(
    async (signal) => {
      const [check, list] = await Promise.all([
        shareLinksApi.check(resource.resourceType, resource.resourceId, signal),
        shareLinksApi.list(resource.resourceType, resource.resourceId, signal),
      ])
      return { check, list }
    },
    { immediate: false, keepStale: false },
  )

  // Clears before it loads, so that nothing of the previous resource stays visible during the
  // wait. Mode, days and watermark keep their last choice.
  async function start() {
    created.value = null
    links.value = []
    formError.value = form.recipient = form.password = ''
    form.hasPassword = resource.resourceType === 'folder'
    const answer = await reload()
    // Without an answer the list stays empty and the mode unchanged.
    if (!answer) return
    links.value = answer.list
    // A mode that is not permitted gives way to the first that is: with "view" chosen and
    // ["upload"] permitted, it becomes "upload". An empty list leaves the choice alone.
    if (!answer.check.modes.includes(form.mode)) form.mode = answer.check.modes[0] ?? form.mode
  }
  // Immediate, so that a sheet mounted already open loads too.
  watch([open, () => resource.resourceId], () => (open.value ? start() : undefined), { immediate: true })

  function findMistake(): string {
    if (!form.recipient.trim()) return 'Für wen ist der Link? Ein Name reicht.'
    // Measures the trimmed password, since that is what create sends.
    if (form.hasPassword && form.password.trim().length < SHORTEST_PASSWORD) {
      return 'Das Passwort braucht mindestens 6 Zeichen.'
    }
    return ''
  }

  async function create() {
    if (isCreating.value) return
    formError.value = findMistake()
    if (formError.value) return

    // Copied before the wait, because the resource can change meanwhile; the comparisons below
    // need the id the request was made for.
    const { resourceType, resourceId } = resource
    isCreating.value = true
    try {
      const wanted = {
        resourceType,
        resourceId,
        mode: form.mode,
        expiresInDays: form.days,
        recipientLabel: form.recipient.trim(),
        password: form.hasPassword ? form.password.trim() : null,
        watermark: form.watermark,
      }
      const answer = await shareLinksApi.create(wanted, links.value)
      // Shown under another title, the address would be sent to the wrong person.
      if (resourceId !== resource.resourceId) return
      created.value = answer
      form.recipient = form.password = '' // the next link is for somebody else, who would read this name
      // Newest first, and an id already in the list is replaced rather than shown twice.
      links.value = [answer.link, ...links.value.filter(({ id }) => id !== answer.link.id)]
    } catch (failure) {
      // A failure for a resource no longer shown is dropped, as its message would stand in another
      // form.
      if (resourceId === resource.resourceId && !isAbortError(failure))
        formError.value = explainFailure(failure)
    } finally {
      isCreating.value = false
    }
  }

  async function revoke(id: string) {
    try {
      const revoked = await shareLinksApi.revoke(id)
      // A shallowRef notices only a new array, so the list is replaced and not changed in place.
      links.value = links.value.map((link) => (link.id === id ? revoked : link))
      // The address just created must not stay on offer once its link is revoked.
      if (created.value?.link.id === id) created.value = null
      useToast().success('Link widerrufen. Er funktioniert ab sofort nicht mehr.')
    } catch (failure) {
      toastError(failure)
    }
  }

  return {
    loaded: data,
    loading,
    loadError: error,
    links,
    form,
    formError,
    isCreating,
    created,
    create,
    revoke,
  }
}
