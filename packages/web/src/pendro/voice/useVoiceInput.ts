import { isRecord } from '@vandrel/shared'
import {
  computed,
  getCurrentScope,
  hasInjectionContext,
  inject,
  onScopeDispose,
  reactive,
  ref,
  shallowRef,
} from 'vue'
import { routerKey } from 'vue-router'
import { API_MESSAGES, explainFailure, isAbortError } from '@/api/errors'
import { onSessionEnd } from '@/api/session'
import { askBeforeLeaving } from '@/design/widgets/useLeaveQuestion'
import { useEdit } from '@/platform/edits'
import { isLoadFailure } from '@/platform/failures'
import { formatMinSec } from '@/platform/format'
import { latest, type Run } from '@/platform/latest'
import { useToast } from '@/stores/toasts'
import type { VoiceInputOptions, VoiceInputSession } from './dictation'
import { canCaptureVoice, hasSpeechRecognition, VoiceError } from './voiceSupport'

type VoiceModule = Pick<typeof import('./voice'), 'startVoiceInput' | 'downloadWhisper' | 'whisperState'>

export type VoiceInputState = 'idle' | 'starting' | 'recording' | 'transcribing'

/** A speech model whose download waits for the user's yes. */
export interface ModelConsent {
  id: string
  label: string
  mb: number
}

export interface VoiceInputHandlers {
  onResult: (text: string) => void
  onEmpty?: () => void
  /** Is given a German sentence. */
  onError?: (message: string) => void
  load?: () => Promise<VoiceModule>
  /** What was said is still written down when the screen is left: only closing the page would lose it. */
  outlivesScreen?: boolean
  /** Nobody has pressed the microphone, so nobody is asked whether the words may be lost. */
  listensByItself?: () => boolean
  /** The form that the words go into. */
  form?: () => Element | null | undefined
}

const LIMIT_SECONDS = 120

export const NOTHING_UNDERSTOOD = 'Ich habe nichts verstanden – sag es gern noch einmal.'

export const WORDS_FIRST = 'Ich schreibe erst Dein Diktat auf – prüf es kurz und tipp dann noch einmal.'

/** What ends each dictation into a text. */
const dictations = new Set<() => boolean>()

/** Before a text goes out: true when somebody still speaks into it. Their words are then written down first. */
export const endDictation = () => [...dictations].some((end) => end())

export const canDictate = () => canCaptureVoice() || hasSpeechRecognition()

export function consentFromError(failure: unknown): ModelConsent | null {
  const { code, model } = (failure ?? {}) as { code?: unknown; model?: unknown }
  if (code !== 'consent_required' || !isRecord(model) || typeof model.id !== 'string') return null
  const { id, label, mb } = model
  return { id, label: typeof label === 'string' ? label : id, mb: typeof mb === 'number' ? mb : 0 }
}

const messageOf = (failure: unknown) =>
  isLoadFailure(failure) ? API_MESSAGES.network : explainFailure(failure)

/** One voice input, from the press of a microphone to the text. It ends with the screen that holds it. */
export function useVoiceInput({
  onResult,
  onEmpty,
  onError,
  load = () => import('./voice'),
  outlivesScreen = false,
  listensByItself = () => false,
  form,
}: VoiceInputHandlers) {
  const toast = useToast()
  const state = ref<VoiceInputState>('idle')
  const level = ref(0)
  const seconds = ref(0)
  const interim = ref('')
  const consent = shallowRef<ModelConsent | null>(null)
  const downloading = ref(false)
  const voice = shallowRef<VoiceModule>()

  /** Only the current run changes anything: a dropped one may end long after the next has begun. */
  const runs = latest()
  let running: { run: Run; session: VoiceInputSession } | undefined
  let understanding = Promise.resolve()
  /** By the toasts that offer to try again. */
  const offers = new Map<number, VoiceInputSession>()
  /** Something was said that nobody has understood yet. */
  const isUnheard = computed(
    () => state.value === 'transcribing' || toast.toasts.some(({ id }) => offers.has(id)),
  )
  const router = hasInjectionContext() && inject(routerKey, null)
  /** For longer than a slip of the finger. */
  const isSpeaking = () => state.value === 'recording' && seconds.value > 1 && !listensByItself()
  const touch = hasInjectionContext() ? useEdit(() => isUnheard.value || isSpeaking()) : undefined
  let ticker: ReturnType<typeof setInterval> | undefined

  const loadVoice = async () => (voice.value ??= await load())

  function cancel() {
    runs.cancel()
    running?.session.cancel()
    running = undefined
    clearInterval(ticker)
    state.value = 'idle'
    level.value = 0
    interim.value = ''
  }

  /** Drops also what waits for another try: it was meant for a place that is left. */
  function forget() {
    cancel()
    offers.forEach((session, id) => {
      toast.dismiss(id)
      session.discard?.()
    })
  }

  function fail(failure: unknown) {
    cancel()
    if (isAbortError(failure)) return
    const wanted = consentFromError(failure)
    if (wanted) consent.value = wanted
    else onError?.(messageOf(failure))
  }

  /** Who speaks doesn't look: without a word, they would go on talking to nobody. */
  function endUnasked() {
    if (!listensByItself())
      toast.info(
        `${seconds.value >= LIMIT_SECONDS - 1 ? '2 Minuten erreicht' : 'Das Mikrofon ist weg'} – ich höre nicht mehr zu. Tipp aufs Mikrofon, um weiterzusprechen.`,
        { duration: 0 },
      )
    void stop()
  }

  const optionsFor = ({ signal, isCurrent }: Run): VoiceInputOptions => ({
    signal,
    onLevel: (loudness) => isCurrent() && (level.value = loudness),
    onInterim: (text) => isCurrent() && (interim.value = text),
    onAutoStop: () => isCurrent() && endUnasked(),
    onListeningEnd: () => isCurrent() && stop(),
  })

  async function start() {
    if (state.value !== 'idle') return
    const run = runs.start()
    state.value = 'starting'
    try {
      const session = await (await loadVoice()).startVoiceInput(optionsFor(run))
      if (!run.isCurrent()) return session.cancel()
      running = { run, session }
      touch?.()
      state.value = 'recording'
      seconds.value = 0
      ticker = setInterval(() => seconds.value++, 1000)
    } catch (failure) {
      if (run.isCurrent()) fail(failure)
    }
  }

  /** Ends once what was said is written down, also when that was asked for before. */
  function stop() {
    if (state.value === 'recording' && running) understand(running.run, running.session)
    return understanding
  }

  const understand = (run: Run, session: VoiceInputSession) => (understanding = writeDown(run, session))

  async function writeDown(run: Run, session: VoiceInputSession) {
    clearInterval(ticker)
    touch?.()
    state.value = 'transcribing'
    let text: string
    try {
      text = (await session.stop(run.signal)).text.trim()
    } catch (failure) {
      if (!run.isCurrent()) return
      const isRecorded = session.mode === 'record' && !(failure instanceof VoiceError)
      if (!isRecorded || isAbortError(failure) || consentFromError(failure)) {
        session.discard?.()
        return fail(failure)
      }
      cancel()
      return offerAgain(session, messageOf(failure))
    }
    if (!run.isCurrent()) return
    running = undefined
    cancel()
    if (text) onResult(text)
    else onEmpty?.()
  }

  /** What was said is still there, and need not be said again. */
  function offerAgain(session: VoiceInputSession, message: string) {
    const onClick = () =>
      state.value === 'idle' ? void understand(runs.start(), session) : offerAgain(session, message)
    const id = toast.error(message, {
      duration: 0,
      isOnlyCopy: true,
      onDiscard: session.discard,
      action: { label: 'Nochmal versuchen', onClick },
    })
    offers.set(id, session)
  }

  async function allowDownload() {
    if (!consent.value || downloading.value) return
    const { id } = consent.value
    const run = runs.start()
    downloading.value = true
    try {
      await (await loadVoice()).downloadWhisper(id, { consent: true })
      consent.value = null
    } catch (failure) {
      return run.isCurrent() ? onError?.(messageOf(failure)) : undefined
    } finally {
      downloading.value = false
    }
    if (run.isCurrent()) await start() // never on a screen that the user has left meanwhile
  }

  function endSpeech() {
    if (state.value !== 'recording' && state.value !== 'transcribing') return false
    void stop()
    return true
  }

  /** Sent while somebody speaks into it, the form would go off without their words. */
  function holdForm(event: Event) {
    if (event.target !== form?.() || !endSpeech()) return
    event.preventDefault()
    event.stopPropagation()
    toast.info(WORDS_FIRST)
  }

  onSessionEnd(cancel)
  if (getCurrentScope()) onScopeDispose(forget)
  if (form) {
    // On the document, and therefore before the form's own listeners.
    document.addEventListener('submit', holdForm, { capture: true })
    dictations.add(endSpeech)
    onScopeDispose(() => {
      document.removeEventListener('submit', holdForm, { capture: true })
      dictations.delete(endSpeech)
    })
  }
  if (router) {
    const stopAsking = askBeforeLeaving(
      router,
      () => isUnheard.value || isSpeaking(),
      (to, from) =>
        (!outlivesScreen || isSpeaking()) &&
        to.path !== from.path &&
        !(!form && to.meta.chat && from.meta.chat), // the composer stays
    )
    onScopeDispose(stopAsking)
  }

  return reactive({
    state,
    level,
    seconds,
    clock: computed(() => formatMinSec(seconds.value)),
    interim,
    isUnheard,
    consent,
    downloading,
    progress: computed(() => (consent.value && voice.value?.whisperState[consent.value.id]?.progress) ?? 0),
    start,
    stop,
    toggle: () => (state.value === 'recording' ? stop() : start()),
    cancel,
    forget,
    offerAgain,
    allowDownload,
    dismissConsent: () => void (downloading.value || (consent.value = null)),
    /** Something was said that is not written down yet, or can be asked for again. */
    holdsSpeech: () => state.value === 'transcribing' || offers.size > 0,
  })
}

export type VoiceInput = ReturnType<typeof useVoiceInput>
