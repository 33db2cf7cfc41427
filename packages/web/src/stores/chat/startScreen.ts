import { todayIso } from '@vandrel/shared'
import type { StartScreen } from '@vandrel/shared/wire/conversations'
import type { PendroConfig } from '@vandrel/shared/wire/pendros'
import { computed, ref, shallowRef } from 'vue'
import { explainFailure, isAbortError, isApiError } from '@/api/errors'
import { onSessionEnd } from '@/api/session'
import { chatApi } from '@/api/tables/chatApi'
import { ignoring } from '@/platform/failures'
import { latest } from '@/platform/latest'
import type { ConversationList } from './conversationList'
import { isAllDone } from './isAllDone'
import { cardsAmong } from './messages'
import type { Opening } from './opening'
import type { Thread } from './thread'

interface Parts {
  thread: Thread
  list: ConversationList
  opening: Opening
  celebrate: () => void
}

/** The cards get new ids with every answer. Those that say the same stay as they are, with all that is open in them. */
const contentOf = ({ cards, ...others }: StartScreen) =>
  JSON.stringify([others, cards.map((card) => ({ ...card, id: '' }))])

/** What a new conversation begins with: the start screen, and the profile that will answer. */
export function createStartScreen({ thread, list, opening, celebrate }: Parts) {
  const start = shallowRef<StartScreen | null>(null)
  let dayOfStart = ''
  const startLoading = ref(false)
  const startError = ref<string | null>(null)
  const pendros = shallowRef<PendroConfig[]>([])
  const loads = latest()

  const defaultPendro = computed(
    () => pendros.value.find(({ isDefault }) => isDefault) ?? start.value?.pendro ?? pendros.value[0] ?? null,
  )

  const activePendro = computed(() => {
    const wanted = thread.pendroId.value ?? list.find(thread.activeId.value)?.pendroId
    return pendros.value.find(({ id }) => id === wanted) ?? defaultPendro.value
  })

  async function loadStart() {
    const { signal, isCurrent } = loads.start()
    startLoading.value = true
    try {
      const loaded = await chatApi.start(thread.pendroId.value, signal)
      if (!isCurrent()) return
      startError.value = null // not before: on a dead line, the screen would flicker with every try
      const hadWork = start.value !== null && !isAllDone(start.value.cards)
      const fresh = { ...loaded, cards: cardsAmong(loaded.cards) }
      dayOfStart = todayIso()
      if (!start.value || contentOf(start.value) !== contentOf(fresh)) start.value = fresh
      if (hadWork && isAllDone(start.value.cards)) celebrate()
    } catch (failure) {
      if (!isCurrent() || isAbortError(failure)) return
      startError.value = explainFailure(failure)
      if (dayOfStart !== todayIso()) start.value = null // it names its own day, and what was due then
    } finally {
      if (isCurrent()) startLoading.value = false
    }
  }

  async function loadPendros() {
    pendros.value = (await chatApi.pendros().catch(ignoring(isApiError))) ?? pendros.value
  }

  /** Begins a conversation with the profile that explains the app. */
  async function openHelp(): Promise<PendroConfig> {
    const helper = await chatApi.helpPendro()
    if (!pendros.value.some(({ id }) => id === helper.id)) pendros.value = [...pendros.value, helper]
    opening.startNew()
    thread.pendroId.value = helper.id
    void loadStart()
    return helper
  }

  onSessionEnd(() => {
    loads.cancel()
    start.value = startError.value = null
    startLoading.value = false
    pendros.value = []
  })

  return {
    start,
    startLoading,
    startError,
    pendros,
    defaultPendro,
    activePendro,
    loadStart,
    loadPendros,
    openHelp,
  }
}
