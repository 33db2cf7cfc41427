import { API_MESSAGES, ApiError } from './errors'

/**
 * Builds the path of a request: path`/api/documents/${id}/file`. Every value becomes exactly one segment, so an id
 * from a link or an answer can't steer the request to another address. Browsers resolve `.` and `..` even when they
 * are encoded, and an empty id would address the list instead of its entry: no record has such an id.
 */
export function path(parts: TemplateStringsArray, ...ids: (string | number)[]): string {
  return ids.reduce<string>((built, id, at) => built + segment(String(id)) + parts[at + 1], parts[0] ?? '')
}

function segment(id: string) {
  if (id === '' || id === '.' || id === '..') throw new ApiError(404, 'bad_id', API_MESSAGES.notFound)
  return encodeURIComponent(id)
}
