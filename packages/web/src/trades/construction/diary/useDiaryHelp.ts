import { weatherText } from '@vandrel/shared'
import type { BauDiaryEntry } from '@vandrel/shared/wire/construction'
import { computed, ref, watch, type Ref } from 'vue'
import { isApiError, isUnreached } from '@/api/errors'
import { bauApi } from '@/api/tables/bauApi'
import { useAction } from '@/design/states/useAction'
import { useVoiceInput } from '@/pendro/voice/useVoiceInput'
import { reportUnless } from '@/platform/failures'
import { toastError, useToast } from '@/stores/toasts'
import { appendText } from '@/platform/mergedText'
import { addDictated, type DiaryDraft } from './diaryDraft'

interface DiaryHelpOptions {
  entry: Ref<BauDiaryEntry | null>
  draft: Ref<DiaryDraft | null>
  /** Tells afterwards whether the same day is still shown. */
  watchPlace: () => { caseId: string; date: string; isHere: () => boolean }
  /** Changes with the day that is shown. */
  place: () => unknown
  /** The day's form. */
  form: () => Element | null
}

/** Fills the diary's form by dictation, and with the day's weather. */
export function useDiaryHelp({ entry, draft, watchPlace, place, form }: DiaryHelpOptions) {
  const toast = useToast()
  /** How the last dictation got into the fields: `ai`, or another word; empty without one. */
  const filledBy = ref('')
  const isSorting = ref(false)

  async function distribute(text: string) {
    if (!draft.value) return
    const { isHere } = watchPlace()
    draft.value.dictation = text
    // At once: on a bad line sorting takes a while, and the day may be saved or the page closed before it ends.
    draft.value.workDone = appendText(draft.value.workDone, text)
    filledBy.value = ''
    isSorting.value = true
    try {
      const { fields } = await bauApi.dictate(text)
      const { workDone = '' } = draft.value ?? {}
      const at = workDone.lastIndexOf(text) // the same words may stand further up
      if (!isHere() || !draft.value || at < 0) return // it was rewritten by hand
      draft.value.workDone = (workDone.slice(0, at) + workDone.slice(at + text.length)).trim()
      addDictated(draft.value, fields)
      filledBy.value = fields.via
    } catch (error) {
      reportUnless(error, isApiError)
      if (isHere() && !isUnreached(error)) toastError(error)
    } finally {
      if (isHere()) isSorting.value = false
    }
  }

  const mic = useVoiceInput({
    onResult: distribute,
    onEmpty: () => toast.info('Ich habe nichts verstanden – versuch es noch einmal.'),
    onError: toast.error,
    form,
  })
  /** Words were spoken that don't stand in the fields yet. */
  const isDictating = computed(() => isSorting.value || mic.state === 'recording' || mic.isUnheard)

  watch(place, () => {
    mic.forget() // it was meant for the day before
    isSorting.value = false
  })
  watch(entry, () => (filledBy.value = ''))

  const { busy: isFetchingWeather, run: fetchWeather } = useAction(async () => {
    const { caseId, date, isHere } = watchPlace()
    try {
      const { weather } = await bauApi.weather(caseId, date)
      if (!isHere() || !draft.value) return
      if (weather) Object.assign(draft.value, { weather, weatherText: weatherText(weather) })
      else
        toast.info(
          'Für die Baustelle habe ich keinen Standort – trag „Baustelle“ in den Projektangaben ein oder übernimm den Standort vom Handy.',
        )
    } catch (error) {
      if (!isUnreached(error)) throw error
      toast.error('Ohne Netz kein Wetterbericht – trag es bitte kurz selbst ein.')
    }
  })

  return { mic, isSorting, isDictating, filledBy, isFetchingWeather, fetchWeather }
}
