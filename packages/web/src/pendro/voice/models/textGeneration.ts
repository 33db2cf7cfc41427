/*
 * Answers the language model worker's requests: loads a model, streams an answer piece by piece as
 * tokens and ends with the whole text. Each generation gets a stopping criterion of its own, kept
 * in a variable that the handler shares, so an interrupt, which carries no id, reaches the
 * generation begun last. While a model loads there may be nothing to stop yet, so a running count
 * of interrupts bridges that time.
 */
import type { LlmRequest, LlmWorkerMessage, Numbered } from './messages'
import { answerRequest, pipelineCache, sumProgress, type Post, type Reply } from './pipelines'
import type { Runtime } from './runtime'

/** On the graphics processor only: anywhere else an answer would take minutes. */
export async function loadTextPipeline(
  openRuntime: () => Promise<Runtime>,
  { model, dtype }: LlmRequest,
  onProgress: (percent: number) => void,
) {
  const runtime = await openRuntime()
  const options = { device: 'webgpu', dtype, progress_callback: sumProgress(onProgress) } as const
  return { runtime, generator: await runtime.pipeline('text-generation', model, options) }
}

/** The language model worker's side of the conversation. */
export function textGeneration(openRuntime: () => Promise<Runtime>, post: Post) {
  const pipelineOf = pipelineCache<Awaited<ReturnType<typeof loadTextPipeline>>>()
  let stopping: { interrupt: () => void } | undefined
  let interrupts = 0

  async function work(request: Numbered<LlmRequest>, reply: Reply) {
    // Noted before the first await. If the count goes from 0 to 1 during the load, this request
    // ends empty, while a later one starts from 1 and runs.
    const interruptsBefore = interrupts
    const { runtime, generator } = await pipelineOf(request.model, () =>
      loadTextPipeline(openRuntime, request, (percent) => reply({ type: 'progress', percent })),
    )
    if (request.type === 'load') return true
    if (interrupts > interruptsBefore) return '' // while the model was loading

    let answer = ''
    const streamer = new runtime.TextStreamer(generator.tokenizer, {
      skip_prompt: true,
      skip_special_tokens: true,
      callback_function(text: string) {
        answer += text
        reply({ type: 'token', text })
      },
    })
    const stopping_criteria = (stopping = new runtime.InterruptableStoppingCriteria())
    const options = { max_new_tokens: request.maxTokens, do_sample: false, streamer, stopping_criteria }
    // A stopped generation returns here as well, so an interrupted answer ends as done with the
    // words so far.
    await generator(request.messages, options)
    return answer.trim()
  }

  return async (message: LlmWorkerMessage) => {
    if (message.type !== 'interrupt') return answerRequest(message.id, post, (reply) => work(message, reply))
    interrupts++
    stopping?.interrupt()
  }
}
