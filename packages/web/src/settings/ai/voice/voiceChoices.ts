/*
 * Carries out what is chosen for voice input: preferences are stored at once, while fetching or
 * deleting a Whisper model goes through a question first. A failed preference write ends in a
 * toast, so callers of `chooseVoice` need not catch it.
 */
import { deleteWhisper, downloadWhisper, type WhisperModel } from '@/pendro/voice/models/whisper'
import { toastError } from '@/stores/toasts'
import { setVoicePrefs, type VoicePrefs } from '@/stores/speech/voicePrefs'
import { askToDelete, askToDownload } from '../modelQuestions'

/** There is no save button: a choice is written at once. */
export const chooseVoice = (patch: Partial<VoicePrefs>) => setVoicePrefs(patch).catch(toastError)

export const offerWhisper = ({ id, label, mb }: WhisperModel) =>
  askToDownload({
    name: `„${label}“`,
    text: `Ich lade das Whisper-Modell einmalig von Hugging Face – ca. ${mb} MB, am besten im WLAN. Danach liegt es im Speicher dieses Browsers: Das Diktat läuft dann ganz auf dem Gerät, auch offline, und keine Aufnahme verlässt es.`,
    async action() {
      // The download has to succeed before the model is made the preferred one; if it throws, the
      // preference stays as it was.
      await downloadWhisper(id, { consent: true })
      await setVoicePrefs({ whisperModel: id })
    },
    success: `„${label}“ liegt jetzt auf dem Gerät – das Diktat geht auch offline.`,
  })

export const dropWhisper = ({ id, label }: WhisperModel) =>
  askToDelete({
    name: `„${label}“`,
    text: 'Du kannst es jederzeit wieder herunterladen. Bis dahin diktiere ich über den Server oder den Browser.',
    action: () => deleteWhisper(id),
  })
