/* What page and model workers say to each other. A request and its answers carry the same `id`. */

export interface ChatTurn {
  role: 'system' | 'user' | 'assistant'
  content: string
}

export type WhisperRequest =
  { type: 'load'; model: string } | { type: 'recognize'; model: string; audio: Float32Array }

export type LlmRequest = { model: string; dtype: 'q4f16' } & (
  { type: 'load' } | { type: 'generate'; messages: ChatTurn[]; maxTokens: number }
)

export type WorkerAnswer =
  | { type: 'progress'; percent: number }
  | { type: 'token'; text: string }
  | { type: 'done'; result: string | true }
  | { type: 'error'; message: string }

export type Numbered<Message> = Message & { id: number }

export type WhisperWorkerMessage = Numbered<WhisperRequest>
export type LlmWorkerMessage = Numbered<LlmRequest> | { type: 'interrupt' }
