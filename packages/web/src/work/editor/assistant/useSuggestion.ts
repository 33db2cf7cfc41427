import type { AnswerUsage } from '@vandrel/shared/wire/aiPlan'
import type { AssistRequest } from '@vandrel/shared/wire/editor'
import { isRecord, looseText } from '@vandrel/shared'
import { reactive } from 'vue'
import { API_MESSAGES, explainFailure, isAbortError } from '@/api/errors'
import type { StreamEvent } from '@/api/stream'
import { editorDocsApi } from '@/api/tables/editorDocsApi'
import { latest } from '@/platform/latest'

const NOTHING_CAME = 'Dazu ist mir leider nichts eingefallen. Versuche es mit einer genaueren Anweisung.'

interface SuggestionOptions {
  /** Saves, so that the server reads the document as it is. */
  prepare: () => Promise<unknown>
  /** After every change of the text that streams in. */
  onText: (text: string) => void
}

/** The assistant's answer to one instruction, as it streams in. */
export function useSuggestion({ prepare, onText }: SuggestionOptions) {
  const requests = latest()
  const output = reactive({
    busy: false,
    text: '',
    error: null as string | null,
    instruction: '',
    label: '',
    usage: null as AnswerUsage | null,
  })

  function take(event: StreamEvent) {
    const text = typeof event.text === 'string' ? event.text : ''
    switch (event.type) {
      case 'token':
        output.text += text
        break
      case 'reset':
        output.text = ''
        break
      case 'done':
        output.text = text || output.text
        output.usage = isRecord(event.usage) ? (event.usage as unknown as AnswerUsage) : null
        break
      case 'error':
        output.error = looseText(event.message) || API_MESSAGES.unknown
        return
      default:
        return
    }
    onText(output.text)
  }

  async function ask(request: AssistRequest, label: string) {
    const { signal, isCurrent } = requests.start()
    const { instruction } = request
    Object.assign(output, { busy: true, text: '', error: null, usage: null, instruction, label })
    try {
      await prepare()
      if (isCurrent()) await editorDocsApi.assist(request, (event) => isCurrent() && take(event), signal)
      if (isCurrent() && !output.text.trim()) output.error ??= NOTHING_CAME
    } catch (error) {
      if (isCurrent() && !isAbortError(error)) output.error = explainFailure(error)
    }
    if (isCurrent()) output.busy = false
  }

  /** What has come so far stays. */
  function stop() {
    requests.cancel()
    output.busy = false
  }

  function clear() {
    stop()
    output.text = ''
    output.error = null
  }

  return { output, ask, stop, clear }
}
