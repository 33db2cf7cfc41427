import { ref } from 'vue'
import { onSessionEnd } from '@/api/session'
import { ignoring, isLoadFailure } from '@/platform/failures'
import type { ThreadMessage } from './messages'

// Safari says nothing until something was said within a click, and answers come later than that.
if (/^Apple/.test(navigator.vendor))
  document.addEventListener(
    'click',
    () => window.speechSynthesis?.speak(Object.assign(new SpeechSynthesisUtterance(' '), { volume: 0 })),
    { once: true, capture: true },
  )

const loadSpeech = () => import('../speech').catch(ignoring(isLoadFailure))

/** Reads one message aloud at a time. */
export function createReadAloud() {
  const speakingKey = ref<string | null>(null)
  /** Counts the readings, so that the end of one can't end the next of the same message. */
  let readings = 0
  /** The question that has just gone out was dictated, and the user wants to hear its answer. */
  const readsNextAnswer = ref(false)

  function stopSpeech() {
    if (speakingKey.value === null) return
    speakingKey.value = null
    readings += 1
    void loadSpeech().then((speech) => speech?.stopSpeaking())
  }

  /** The same press starts and stops. Ends with the reading; false when that was stopped or gave way to another. */
  async function speakMessage({ key, text }: ThreadMessage): Promise<boolean> {
    const wasReading = speakingKey.value === key
    stopSpeech()
    if (wasReading) return false

    speakingKey.value = key
    const reading = ++readings
    const speech = await loadSpeech()
    // A microphone that is pressed anywhere silences the voice, too.
    const wasHeardOut = reading === readings && (await speech?.speak(text))
    if (reading !== readings) return false
    speakingKey.value = null
    return wasHeardOut ?? true
  }

  onSessionEnd(() => {
    stopSpeech()
    readsNextAnswer.value = false
  })

  return { speakingKey, readsNextAnswer, speakMessage, stopSpeech }
}
