/*
 * Runs the "@" menu of an editor and opens the mentions that stand in its text. Each change of the
 * text reads the query before the caret into `typed`; the search takes its words from there, the
 * menu its place, and pick the range to replace. Following a mention is separate from this state
 * and asks the server for the current address first.
 */
import type { Editor } from '@tiptap/core'
import { isMentionKind } from '@vandrel/shared'
import { reactive, shallowRef } from 'vue'
import { useRouter } from 'vue-router'
import { mentionsApi } from '@/api/tables/mentionsApi'
import { primeMention } from '@/mentions/mentionCache'
import type { MentionCandidate } from '@/mentions/mentionCandidates'
import { useMentionSearch } from '@/mentions/useMentionSearch'
import { isInternalHref } from '@/platform/links'
import { toastError, useToast } from '@/stores/toasts'
import { noteMentionQuery, queryAtCaret, rectAt, type TypedQuery } from './typedQueries'

const ONLY_LINKED = {
  text: 'Das @ verlinkt nur. Wer das To-do macht, wählst Du oben in der To-do-Liste.',
  duration: 6000,
}

/** Links people and records after a typed "@", and follows those links. */
export function useNoteMentions(editor: Editor) {
  const router = useRouter()
  const typed = shallowRef<TypedQuery | null>(null)
  const search = useMentionSearch({ query: () => typed.value?.query })
  const close = () => void (typed.value = null)

  editor.on('update', () => (typed.value = queryAtCaret(editor, noteMentionQuery))).on('blur', close)
  // Else Enter would still pick a candidate after the caret has been put elsewhere.
  editor.on('selectionUpdate', () => {
    // This handler can only close the menu. While the caret stays behind the same "@", both starts
    // are equal and it remains open; with no query on either side both are undefined.
    if (queryAtCaret(editor, noteMentionQuery)?.from !== typed.value?.from) close()
  })

  function pick({ kind, id, label, item }: MentionCandidate) {
    if (kind === 'pendro' || !typed.value) return
    if (item) primeMention({ ...item, access: true })
    // Taken before the insertion, because that changes the text and so makes the update handler
    // set `typed` anew. The range includes the "@", which goes together with the query.
    const { from, to } = typed.value
    const inserted = [
      { type: 'mention', attrs: { kind, id, label } },
      { type: 'text', text: ' ' },
    ]
    editor.chain().focus().insertContentAt({ from, to }, inserted).run()
    close()
    if (kind === 'person' && editor.isActive('taskItem')) useToast().show(ONLY_LINKED)
  }

  async function follow({ dataset: { kind, id, noAccess } }: HTMLElement) {
    // The mere presence of the noAccess attribute counts, even with an empty value.
    if (!isMentionKind(kind) || !id || noAccess !== undefined) return
    try {
      const [found] = (await mentionsApi.resolve([{ kind, id }])).items
      // The page may have been left during the request; then neither a navigation nor a message
      // should follow.
      if (editor.isDestroyed) return
      if (found?.access && isInternalHref(found.href)) await router.push(found.href)
      else useToast().error('Dafür hast Du keinen Zugriff.')
    } catch (failure) {
      toastError(failure)
    }
  }

  return reactive({
    open: search.open,
    groups: search.groups,
    loading: search.loading,
    active: search.active,
    anchor: () => rectAt(editor, typed.value),
    onKey: (event: KeyboardEvent) => search.onKey(event, pick, close),
    pick,
    follow,
  })
}
