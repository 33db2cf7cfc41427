import { shallowRef, type Ref } from 'vue'
import { isMadeFrom, isNoneOf } from '@/api/post'
import { isSameValue } from '@/platform/changedFields'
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

  useUnfinished({
    place,
    keepsDraft,
    entered: () => (isBegun() ? { form: { ...form.value }, unheard: unheard.value } : null),
    restore({ form: left, unheard: sent }) {
      const isSent = sent && isSameValue(sent.form, left)
      if (
        isSent &&
        list()
          .filter(isMadeFrom(shown(left)))
          .some(isNoneOf(sent.known))
      )
        return
      form.value = left
      unheard.value = sent
    },
  })

  return async <Made>(send: () => Promise<Made>) => {
    if (!isSameValue(unheard.value?.form, form.value))
      unheard.value = { form: { ...form.value }, known: list().map(({ id }) => ({ id })) }
    const made = await send()
    unheard.value = null
    return made
  }
}
