import { API_MESSAGES, ApiError } from './errors'

/** Moved or deleted since it was chosen, or lying in a cloud that doesn't give it. Sent again, it would fail again. */
const unreadable = () => Promise.reject(new ApiError(422, 'unreadable', API_MESSAGES.unreadable))

export const fileBytes = (file: Blob): Promise<ArrayBuffer> => file.arrayBuffer().catch(unreadable)

/** After a call without an answer: browsers report a file that they can't read as a broken line. */
export async function ensureReadable(content: unknown) {
  const parts = content instanceof FormData ? [...content.values()] : [content]
  // A deleted file counts as empty, and its parts can be read.
  for (const part of parts) if (part instanceof Blob) await fileBytes(part.size > 0 ? part.slice(0, 1) : part)
}
