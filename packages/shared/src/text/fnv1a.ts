/** A 32-bit hash that is the same on every device: for picking a look by id, never for secrets. */
export function fnv1a(text: string): number {
  let hash = 2166136261
  for (let at = 0; at < text.length; at++) hash = Math.imul(hash ^ text.charCodeAt(at), 16777619)
  return hash >>> 0
}
