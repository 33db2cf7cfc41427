import type { EditorProps } from '@tiptap/pm/view'
import { computed, onBeforeUnmount, onScopeDispose, provide, ref, shallowRef, watchEffect } from 'vue'
import { onOvertaken } from '@/api/changes'
import { debounce } from '@/platform/debounce'
import { useAuthStore } from '@/stores/auth'
import { useLiveDraft } from '../assistant/useLiveDraft'
import { billingStatus } from '../billing/billingTypes'
import { wordCount } from '../model/docText'
import { hasLiveFolderTables } from '../schema/liveTable'
import { docOutline, type OutlineItem } from '../schema/outline'
import { oddityOf } from '../sheets/mailDraftTexts'
import { useLiveTables } from '../useLiveTables'
import { useDocEventToasts } from './docEventToasts'
import { oddityKey } from './paneTypes'
import { UNTITLED } from './saveStatus'
import { useDocContent } from './useDocContent'
import { useEditorDoc } from './useEditorDoc'
import { useNewsBeside } from './useNewsBeside'

/** Counting reads the whole text, which is too much for every key. */
const RECOUNT_AFTER_MS = 150

export type OpenDoc = ReturnType<typeof useOpenDoc>

/** Joins what is edited on the page with the model that saves it. */
export function useOpenDoc(handlers?: EditorProps) {
  const auth = useAuthStore()
  // A backup that is written at logout still belongs to whoever opened the document.
  const userId = auth.user?.id ?? null

  const content = useDocContent(onEdit, handlers)
  const { editor, positions } = content
  const doc = useEditorDoc({ snapshot, apply, userId: () => userId, notify: (event) => notify(event) })

  const billing = computed(() => doc.doc?.billing)
  const billingLocked = computed(() => Boolean(billing.value?.status) && billing.value?.status !== 'draft')
  const isBillingKind = computed(
    () => Boolean(billing.value) && (doc.kind === 'offer' || doc.kind === 'invoice'),
  )
  const editable = computed(() => auth.canWrite && !billingLocked.value && content.isReadable.value)

  const liveDraft = useLiveDraft(editor, editable, recount)
  const liveTables = useLiveTables(editor, editable)
  const notify = useDocEventToasts(
    () => doc.saveState === 'conflict',
    () => liveDraft.live.value || void doc.reloadFromServer(),
  )
  onBeforeUnmount(liveDraft.settleLive)
  /** Who issues or sends a draft from a sheet can't see what is new beneath it, and must be told. */
  const isBeneathSheet = () => !billingLocked.value && !!document.querySelector('[aria-modal="true"]')
  const mayChange = () => !liveDraft.live.value && !isBeneathSheet()
  onOvertaken(() => mayChange() && void doc.lookAgain(undefined, mayChange))
  // A price that changes in sight may have been read out, or checked, just before.
  const lookBeside = useNewsBeside(doc, mayChange, () => isBillingKind.value && notify({ type: 'reloaded' }))

  /** What is changed while the assistant writes would be gone with its next word. */
  const canEditText = computed(() => editable.value && !liveDraft.live.value)

  watchEffect(() => {
    positions.editable = canEditText.value
    positions.kind = doc.kind
  })

  const words = ref(0)
  const chars = ref(0)
  const outline = shallowRef<OutlineItem[]>([])
  const recountSoon = debounce(recount, RECOUNT_AFTER_MS)
  onScopeDispose(recountSoon.cancel)

  function recount() {
    const text = editor.state.doc.textBetween(0, editor.state.doc.content.size, '\n', '\n')
    words.value = wordCount(text)
    chars.value = text.replaceAll('\n', '').length
    outline.value = docOutline(editor.state.doc)
  }

  function onEdit() {
    doc.touch()
    recountSoon()
  }

  /** Half a draft is never saved: while the assistant writes, the text counts as it was before. */
  function snapshot() {
    return content.snapshot(liveDraft.before.value ?? undefined)
  }

  function apply(shown: Parameters<typeof content.apply>[0]) {
    liveDraft.liveDone(null)
    const isShown = content.apply(shown)
    recount()
    if (hasLiveFolderTables(editor)) void liveTables.refresh(true)
    return isShown
  }

  function oddity(status = isBillingKind.value ? billingStatus(billing.value) : undefined) {
    const letter = snapshot()
    return letter && oddityOf({ ...letter, title: doc.title }, status)
  }
  provide(oddityKey, oddity)

  return {
    ...content,
    doc,
    lookBeside,
    userId,
    snapshot,
    editable,
    canEditText,
    billingLocked,
    /** What is issued goes out as it was filed. */
    mailable: computed(() => editable.value || (auth.canWrite && billingLocked.value)),
    isBillingKind,
    oddity,
    titleText: computed(() => doc.title.trim() || UNTITLED),
    liveDraft,
    liveTables,
    words,
    chars,
    outline,
  }
}
