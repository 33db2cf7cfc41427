import { computed, watch } from 'vue'
import { useRoute, useRouter, type RouteLocationRaw } from 'vue-router'
import { LONGEST_QUESTION } from '@/pendro/ask/questionLength'
import { useChatStore } from '@/stores/chat'
import { takePendingAction } from '@/stores/chat/pendingAction'
import { isBegun } from '@/stores/device/siteMode'
import { useCanvas } from '@/stores/shell/useCanvas'
import { toastError } from '@/stores/toasts'
import { hasAttachments } from '../composer/useAttachments'
import { CHAT_QUERY_KEYS, requestFromQuery } from './chatQuery'
import { sendFiles } from './handOverFiles'

const READ_ALOUD_WAIT_MS = 15_000

/** Keeps address and thread in step, and carries out what the address asks for. */
export function useChatRouteQuery(openCamera: () => void, startDictation: (prefill: string) => void) {
  const route = useRoute()
  const router = useRouter()
  const chat = useChatStore()
  const canvas = useCanvas()

  const routeId = computed(() => (typeof route.params.id === 'string' ? route.params.id : null))

  // A second replacement would cancel the first, and a question left in the address is asked again at every reload.
  let replacing: Promise<unknown> = Promise.resolve()
  function replaceInTurn(target: () => RouteLocationRaw) {
    const replace = async () => route.meta.chat && router.replace(target())
    return (replacing = replacing.then(replace, replace))
  }

  const dropFromQuery = (keys: readonly string[]) =>
    replaceInTurn(() => ({
      query: Object.fromEntries(Object.entries(route.query).filter(([key]) => !keys.includes(key))),
      hash: route.hash,
    }))

  function open(id: string) {
    const isOther = id !== chat.activeId
    void chat.open(id) // a question that failed in the former one stands in the composer now
    // What was asked about there is meant there, unless words or files about it are still to be sent.
    if (isOther && !chat.typed && !hasAttachments()) chat.setContext(null)
  }

  function follow(id: string | null) {
    if (!id && chat.activeId) chat.startNew()
    else if (id && (id !== chat.activeId || !chat.hasMessages)) open(id)
    else if (!id) chat.openError = null
    canvas.close()
  }
  watch(routeId, (id) => route.meta.chat && follow(id), { immediate: true })

  // A new conversation gets its address, also when that still names one that was left or could not be opened.
  watch(
    () => chat.activeId,
    (id, formerId) => {
      if (!id || id === routeId.value || (formerId && routeId.value)) return
      void replaceInTurn(() => ({ name: 'chat-c', params: { id }, query: route.query, hash: route.hash }))
    },
  )

  async function consumeQuery() {
    const { query } = route
    const request = route.meta.chat && requestFromQuery(query)
    if (!request) return
    await dropFromQuery(CHAT_QUERY_KEYS)
    if (!request.question && 'case' in query) {
      const isUnsent = isBegun(chat.typed) || hasAttachments() // about the former place
      if (request.context || !isUnsent) chat.setContext(request.context)
    }
    if (request.wantsCamera) openCamera()
    if (request.wantsDictation) startDictation(request.prefill)
    if (!request.question) return

    const { question, actionId } = request
    const { hint, files } = (actionId && takePendingAction(actionId)) || {}
    if (hint?.newConversation && chat.hasMessages) chat.startNew()
    const context = hint?.context ?? request.context
    if (!hint && question.length > LONGEST_QUESTION) {
      chat.setContext(context)
      chat.typed = [question, chat.typed].filter(Boolean).join('\n')
      return
    }
    const options = {
      ...(hint && { label: hint.title, attachments: hint.attachments }),
      ...(actionId && { actionId }),
      ...(context && { context }),
    }
    if (files?.length) await sendFiles(files, question, { ...options, source: 'camera' }).catch(toastError)
    else await chat.ask(question, options)
  }
  watch([() => route.query.q, () => route.query.kamera, () => route.query.diktat], consumeQuery)

  const isThreadShown = () => !chat.opening && chat.hasMessages
  let readsUntil = 0
  watch(isThreadShown, (isShown) => {
    if (!isShown || Date.now() > readsUntil) return
    readsUntil = 0
    const answer = chat.messages.findLast(({ role, text }) => role === 'assistant' && text.trim())
    if (answer) void chat.speakMessage(answer)
  })

  function readAloudFromQuery() {
    if (route.query.vorlesen !== '1') return
    void dropFromQuery(['vorlesen'])
    readsUntil = Date.now() + READ_ALOUD_WAIT_MS
    // A planned job answers in one conversation each time: what is held of it may be yesterday's.
    const { activeId, context } = chat
    if (!activeId || !isThreadShown()) return
    chat.startNew()
    chat.setContext(context)
    void chat.open(activeId)
  }
  watch(() => route.query.vorlesen, readAloudFromQuery) // a notice can be tapped in the chat, too

  return { routeId, consumeQuery, readAloudFromQuery }
}
