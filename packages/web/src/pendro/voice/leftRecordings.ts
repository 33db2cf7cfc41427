import { effectScope } from 'vue'
import { offerToCopy } from '@/router/typedText'
import { ignoring, isLoadFailure } from '@/platform/failures'
import { useToast } from '@/stores/toasts'
import { holdRecording, letGoOfRecording, takeLeftRecordings, WORDS_TYPE } from './recordingsAtHand'
import { NOTHING_UNDERSTOOD, useVoiceInput } from './useVoiceInput'

/** Kept until they are copied or swept away: the phone may close the page once more. */
function offerWords(message: string, text: string, words = new Blob([text], { type: WORDS_TYPE })) {
  holdRecording(words)
  const discard = () => letGoOfRecording(words)
  offerToCopy(message, text, { onCopied: discard, onDiscard: discard })
}

/** What a closed page had not written down yet can be asked for again. Its field may be gone, so the text is to be copied. */
export const offerLeftRecordings = () =>
  takeLeftRecordings(async (recordings) => {
    const dictation = await import('./dictation').catch(ignoring(isLoadFailure))
    if (!dictation) return recordings
    for (const sound of recordings) {
      if (sound.type === WORDS_TYPE) {
        offerWords('Dein Diktat von vorhin ist noch da.', await sound.text(), sound)
        continue
      }
      holdRecording(sound)
      const discard = () => letGoOfRecording(sound) // also before it was asked for
      const mic = effectScope(true).run(() =>
        useVoiceInput({
          onResult: (text) => offerWords('Dein Diktat von vorhin ist jetzt aufgeschrieben.', text),
          onEmpty: () => useToast().info(NOTHING_UNDERSTOOD),
          onError: useToast().error,
        }),
      )!
      const session = { ...dictation.recordedInput(async () => sound), discard, cancel() {} }
      mic.offerAgain(session, 'Dein Diktat von vorhin ist noch nicht aufgeschrieben.')
    }
    return []
  })
