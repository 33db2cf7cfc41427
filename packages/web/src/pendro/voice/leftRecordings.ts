import { effectScope } from 'vue'
import { offerToCopy } from '@/router/typedText'
import { ignoring, isLoadFailure } from '@/platform/failures'
import { useToast } from '@/stores/toasts'
import { holdRecording, letGoOfRecording, takeLeftRecordings, WORDS_TYPE } from './recordingsAtHand'
import { NOTHING_UNDERSTOOD, useVoiceInput } from './useVoiceInput'

/** What a closed page had not written down yet can be asked for again. Its field may be gone, so the text is to be copied. */
export const offerLeftRecordings = () =>
  takeLeftRecordings(async (recordings) => {
    const dictation = await import('./dictation').catch(ignoring(isLoadFailure))
    if (!dictation) return recordings
    for (const sound of recordings) {
      holdRecording(sound)
      const discard = () => letGoOfRecording(sound) // also before it was asked for
      if (sound.type === WORDS_TYPE) {
        const settled = { onCopied: discard, onDiscard: discard }
        offerToCopy('Dein Diktat von vorhin ist noch da.', await sound.text(), settled)
        continue
      }
      const mic = effectScope(true).run(() =>
        useVoiceInput({
          onResult: (text) => offerToCopy('Dein Diktat von vorhin ist jetzt aufgeschrieben.', text),
          onEmpty: () => useToast().info(NOTHING_UNDERSTOOD),
          onError: useToast().error,
        }),
      )!
      const session = { ...dictation.recordedInput(async () => sound), discard, cancel() {} }
      mic.offerAgain(session, 'Dein Diktat von vorhin ist noch nicht aufgeschrieben.')
    }
    return []
  })
