/*
 * Answers the speech worker's requests, either loading a speech model or turning samples into
 * text. Each request runs inside answerRequest, which sends done or error, and takes its model
 * from a cache that belongs to the handler. A recognition therefore loads a missing model itself.
 * Requests that meet during a load share it, and only the one that began it gets the progress.
 */
import type { WhisperWorkerMessage } from './messages'
import { answerRequest, pipelineCache, sumProgress, type Post } from './pipelines'
import type { Runtime } from './runtime'

const TASK = 'automatic-speech-recognition'
/**
 * Longer sound is cut into windows of 30 seconds that overlap by 5 on each side, so that words at
 * a cut aren't lost.
 */
const GERMAN_DICTATION = { language: 'german', task: 'transcribe', chunk_length_s: 30, stride_length_s: 5 }

export async function hasWebGpuAdapter(): Promise<boolean> {
  try {
    return !!(await (navigator as { gpu?: { requestAdapter: () => Promise<unknown> } }).gpu?.requestAdapter())
  } catch {
    return false
  }
}

/** On the graphics processor where that works, else on WebAssembly. */
export async function loadSpeechPipeline(
  openRuntime: () => Promise<Runtime>,
  model: string,
  onProgress: (percent: number) => void,
) {
  const progress_callback = sumProgress(onProgress)
  if (await hasWebGpuAdapter()) {
    try {
      const dtype = { encoder_model: 'fp32', decoder_model_merged: 'q4' } as const
      // Awaited here and not just returned, or a rejected load would slip past the catch and never
      // fall back to WebAssembly.
      return await (await openRuntime()).pipeline(TASK, model, { device: 'webgpu', dtype, progress_callback })
    } catch {
      // Too little memory, or an operation that this processor lacks.
    }
  }
  return (await openRuntime()).pipeline(TASK, model, { dtype: 'q8', progress_callback })
}

/** The speech worker's side of the conversation. */
export function speechRecognition(openRuntime: () => Promise<Runtime>, post: Post) {
  const pipelineOf = pipelineCache<Awaited<ReturnType<typeof loadSpeechPipeline>>>()

  return (message: WhisperWorkerMessage) =>
    answerRequest(message.id, post, async (reply) => {
      const recognize = await pipelineOf(message.model, () =>
        loadSpeechPipeline(openRuntime, message.model, (percent) => reply({ type: 'progress', percent })),
      )
      if (message.type === 'load') return true
      // The runtime gives one result or a list of them; flat makes a list of either.
      const segments = [await recognize(message.audio, GERMAN_DICTATION)].flat()
      return segments
        .map(({ text }) => text ?? '')
        .join(' ')
        .trim()
    })
}
