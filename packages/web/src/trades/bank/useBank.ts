import type {
  BankImportCounts,
  BankTransaction,
  MatchDecisionResult,
  MatchSuggestion,
} from '@vandrel/shared/wire/bank'
import { computed, ref, watch } from 'vue'
import { fewAtOnce } from '@/api/fewAtOnce'
import { bankApi } from '@/api/tables/bankApi'
import { attempt, useAction } from '@/design/states/useAction'
import { useAsyncLoad } from '@/design/states/useAsyncLoad'
import { useDocumentsStore } from '@/stores/documents'
import { useToast } from '@/stores/toasts'
import { decisionResultText, importResultText } from './bankTexts'

/** Of a long list of refusals, the toasts show the first ones. */
const SHOWN_REASONS = 3
const HIDDEN_AT_ONCE = 6

/** The bank screen's state, and what its people decide. Every change ends with a look at what the server has now. */
export function useBank() {
  const toast = useToast()
  const documents = useDocumentsStore()
  const { data: overview, error, reload } = useAsyncLoad(bankApi.overview, { immediate: false })
  /** The safe matches that will be confirmed together. */
  const picked = ref<string[]>([])
  /** Waits for a second press, because its match has warnings. */
  const askAccept = ref<string | null>(null)
  /** Waits for a second press, before its booking is hidden. */
  const askIgnore = ref<string | null>(null)

  const safe = computed(() => overview.value?.suggestions.filter(({ bulk }) => bulk) ?? [])
  const single = computed(() => overview.value?.suggestions.filter(({ bulk }) => !bulk) ?? [])

  // What is new is ticked, whoever brought it. What was left out stays so: else the next press would mark its bill as paid.
  watch(safe, (now, before) => {
    const known = before.map(({ id }) => id)
    picked.value = now.map(({ id }) => id).filter((id) => picked.value.includes(id) || !known.includes(id))
  })

  const { busy, run: decide } = useAction(async (work: () => Promise<unknown>) => {
    try {
      await work()
    } finally {
      await reload() // also without an answer: what is paid by then can't be decided again
    }
  })

  function tell(result: MatchDecisionResult) {
    const text = decisionResultText(result)
    if (text) {
      toast.success(text)
      documents.invalidateLists() // they show what is paid
    }
    for (const { reason } of result.skipped.slice(0, SHOWN_REASONS)) toast.error(reason)
  }

  const tellImport = (counts: BankImportCounts) => toast.success(importResultText(counts))

  const partial = () => overview.value?.suggestions.flatMap(({ id, kind }) => (kind === 'partial' ? id : []))

  async function confirmPicked() {
    const ids = safe.value.map(({ id }) => id).filter((id) => picked.value.includes(id))
    if (ids.length > 0) await decide(async () => tell(await bankApi.confirm(ids, [], partial())))
  }

  async function confirmOne({ id, warnings }: MatchSuggestion) {
    const mustAsk = warnings.length > 0
    if (mustAsk && askAccept.value !== id) return void (askAccept.value = id)
    await decide(async () => {
      tell(await bankApi.confirm([id], mustAsk ? [id] : [], partial()))
      askAccept.value = null
    })
  }

  const reject = ({ id }: MatchSuggestion) => decide(() => bankApi.reject(id))

  function assign({ id }: BankTransaction, documentId: string) {
    const item = overview.value?.openItems.find((one) => one.documentId === documentId)
    return decide(async () => tell(await bankApi.assign(id, documentId, item?.openAmount)))
  }

  async function ignore({ id }: BankTransaction) {
    if (askIgnore.value !== id) return void (askIgnore.value = id)
    askIgnore.value = null
    await attempt(async () => {
      await bankApi.ignore(id)
      toast.success('Buchung ausgeblendet')
      await reload()
    })
  }

  const hide = (bookings: readonly BankTransaction[]) =>
    decide(async () => {
      await fewAtOnce(HIDDEN_AT_ONCE, bookings, ({ id }) => bankApi.ignore(id))
      toast.success(
        bookings.length === 1 ? 'Buchung ausgeblendet' : `${bookings.length} Buchungen ausgeblendet`,
      )
    })

  const sync = (connectionId: string) => decide(async () => tellImport(await bankApi.sync(connectionId)))

  const refresh = (connectionId: string) =>
    attempt(async () => {
      const { status, institutionName } = await bankApi.refresh(connectionId)
      if (status === 'linked') toast.success(`${institutionName} ist verbunden`)
      await reload()
    })

  return {
    overview,
    error,
    safe,
    single,
    picked,
    busy,
    askAccept,
    askIgnore,
    reload,
    tellImport,
    confirmPicked,
    confirmOne,
    reject,
    assign,
    ignore,
    hide,
    sync,
    refresh,
  }
}
