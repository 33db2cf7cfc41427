import { watch } from 'vue'
import { NOTHING_UNDERSTOOD, useVoiceInput } from '@/pendro/voice/useVoiceInput'
import { useChatStore } from '@/stores/chat'
import { useToast } from '@/stores/toasts'
import { voicePrefs } from '@/stores/speech/voicePrefs'
import { isStopPhrase } from './handsFree'

interface ComposerVoiceHost {
  /** Whether these words may go out as they are: nothing else waits in the composer, and Pendro is free. */
  canSendAlone: (spoken: string) => boolean
  send: (spoken: string) => void
  write: (spoken: string) => void
  stopAnswer: () => void
}

/** Dictation into the composer, and the hands-free loop: speak, hear the answer, speak again. */
export function useComposerVoice(host: ComposerVoiceHost) {
  const chat = useChatStore()
  const toast = useToast()
  let wasSentByVoice = false
  let holdsDictation = false
  /** The loop has opened the microphone, not a press. */
  let listensByItself = false

  function endLoop() {
    wasSentByVoice = false
    if (listensByItself) mic.cancel()
  }

  /** The user sends what stands in the field: that ends the loop, and a dictated question is answered aloud. */
  function onSendByHand() {
    endLoop()
    chat.readsNextAnswer = holdsDictation && voicePrefs.readAfterVoice
    holdsDictation = false
  }

  function onResult(spoken: string) {
    if (chat.handsFree && isStopPhrase(spoken)) {
      wasSentByVoice = false
      host.stopAnswer()
      chat.setHandsFree(false)
      toast.info('Freisprechen ist aus.')
    } else if (chat.handsFree && host.canSendAlone(spoken)) {
      wasSentByVoice = true
      host.send(spoken)
    } else {
      holdsDictation = true
      host.write(spoken)
    }
  }

  const mic = useVoiceInput({
    onResult,
    onEmpty: () => toast.info(NOTHING_UNDERSTOOD),
    onError: (message) => toast.error(message),
    listensByItself: () => listensByItself,
  })

  watch(
    () => chat.listenTick,
    () => {
      if (!chat.handsFree || !wasSentByVoice || mic.state !== 'idle') return
      listensByItself = true
      void mic.start()
    },
  )
  watch(
    () => mic.state,
    (state) => (listensByItself &&= state === 'starting' || state === 'recording'),
    { flush: 'sync' },
  )
  watch(
    () => chat.handsFree,
    (isOn) => isOn || endLoop(),
  )

  /** The user speaks, or has spoken words that are still being written down. */
  const isDictating = () => ['recording', 'transcribing'].includes(mic.state) && !listensByItself

  return { mic, isDictating, onSendByHand }
}
