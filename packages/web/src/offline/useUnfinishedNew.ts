import { shallowRef, watch, type Ref } from 'vue'
import { isMadeFrom, isNoneOf } from '@/api/post'
import { isSameValue } from '@/platform/changedFields'
import { plain } from './keptDrafts'
import { useUnfinished } from './useUnfinished'

type Known = readonly { id: string }[]

interface NewItemForm<Form> {
  /** Names the form; null while it is closed. */
  place: () => string | null
  form: Ref<Form>
  isBegun: () => boolean
  /** Closed, it isn't given up. */
  keepsDraft?: boolean
  /** The list that the new one joins. */
  list: () => Known
  /** What the list shows of it. */
  shown: (form: Form) => object
}

/**
 * Keeps a form that adds to a list until it is saved, also when the page is closed. What was saved while only the answer
 * got lost doesn't come back with the next page: it would be made twice. To be sent through what this gives.
 */
export function useUnfinishedNew<Form extends object>({
  place,
  form,
  isBegun,
  keepsDraft = true,
  list,
  shown,
}: NewItemForm<Form>) {
  /** What got no answer, and the list before it. */
  const unheard = shallowRef<{ form: Form; known: Known } | null>(null)
  /** The form as it was before a closed page's came back; null once that is sent again. */
  const blank = shallowRef<Form | null>(null)

  const keepNow = useUnfinished({
    place,
    keepsDraft,
    entered: () => (isBegun() ? { form: plain(form.value), unheard: unheard.value } : null),
    restore(left) {
      blank.value = form.value
      form.value = left.form
      unheard.value = left.unheard
    },
  })

  /** The list may load only later, or be the device's old copy at first. */
  const wasSaved = () =>
    !!blank.value &&
    !!unheard.value &&
    isSameValue(unheard.value.form, form.value) &&
    list()
      .filter(isMadeFrom(shown(form.value)))
      .some(isNoneOf(unheard.value.known))
  watch(wasSaved, (isSaved) => {
    if (!isSaved || !blank.value) return
    form.value = blank.value
    unheard.value = blank.value = null
  })

  return async <Made>(send: () => Promise<Made>) => {
    blank.value = null
    if (!isSameValue(unheard.value?.form, form.value))
      unheard.value = { form: plain(form.value), known: list().map(({ id }) => ({ id })) }
    keepNow()
    const made = await send()
    unheard.value = null
    return made
  }
}
