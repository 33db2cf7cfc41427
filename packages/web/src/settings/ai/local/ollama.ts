/*
 * Turns a typed address into the base URL of an Ollama server and tests whether the browser can
 * reach it. `probeOllama` normalizes the address, stops before any request if it is empty or
 * blocked by the page's https, and otherwise asks the server for its models within a time limit.
 * Failures come back as an `OllamaProbe` too, with a message to show.
 */
import { isRecord } from '@vandrel/shared'
import { createTimeout } from '@/api/timeout'
import { counted } from '@/platform/format'

export const OLLAMA_PORT = 11434

export interface OllamaProbe {
  ok: boolean
  models: string[]
  message: string
  ms: number
}

const TEXTS = {
  empty: 'Bitte gib die Adresse des Rechners mit Ollama ein, z. B. 192.168.1.20.',
  blocked:
    'Diese Seite läuft über https – der Browser erlaubt dann keine http-Verbindung zu Ollama. Nimm die Desktop-App oder lass Ollama auf dem Server einrichten.',
  noModels:
    'Verbunden – aber noch kein Modell geladen. Auf dem Rechner z. B. „ollama pull qwen2.5:3b“ ausführen.',
  silent: 'Keine Antwort – ist der Rechner an und im selben Netz?',
  unreachable:
    'Nicht erreichbar. Läuft Ollama, und ist der Zugriff aus dem Netz erlaubt (OLLAMA_HOST=0.0.0.0, OLLAMA_ORIGINS=*)?',
}

const withoutEndSlashes = (text: string) => text.replace(/\/+$/, '')

export function normalizeOllamaUrl(typed: string): string {
  const bare = withoutEndSlashes(typed.trim())
  if (!bare) return ''
  const address = /^https?:\/\//i.test(bare) ? bare : `http://${bare}`
  try {
    const { protocol, hostname, port, pathname } = new URL(address)
    // `URL` drops a typed port 80, as it does none at all.
    const plainPort = /^http:\/\/[^/?#]*:80(?:[/?#]|$)/i.test(address) ? 80 : OLLAMA_PORT
    // `port` is empty when it is the scheme's default. For http that means 11434, or 80 if it was
    // typed; for https nothing is added.
    const shownPort = port || (protocol === 'http:' && plainPort)
    return `${protocol}//${hostname}${shownPort ? `:${shownPort}` : ''}${withoutEndSlashes(pathname)}`
  } catch {
    return address // the test will tell that it leads nowhere
  }
}

/** A secure page may speak without encryption only to its own machine. */
export const blockedBySecurePage = (address: string, scheme = location.protocol) =>
  scheme.startsWith('https') && /^http:\/\/(?!(?:localhost|127\.0\.0\.1|\[::1\])(?:[:/]|$))/i.test(address)

/**
 * An answer of another shape gives an empty list. Entries without a non-empty string as `name`
 * become `[]`, which `flatMap` flattens away.
 */
function modelNamesIn(answer: unknown): string[] {
  const models: unknown[] = isRecord(answer) && Array.isArray(answer.models) ? answer.models : []
  return models.flatMap((model) => (isRecord(model) && typeof model.name === 'string' && model.name) || [])
}

/** Asks the firm's computer for its models: directly, and without the user's token. Never fails. */
export async function probeOllama(typed: string, { timeoutMs = 6000 } = {}): Promise<OllamaProbe> {
  const address = normalizeOllamaUrl(typed)
  const startedAt = performance.now()
  const elapsed = () => Math.round(performance.now() - startedAt)
  const failed = (message: string) => ({ ok: false, models: [], message, ms: elapsed() })
  if (!address) return failed(TEXTS.empty)
  if (blockedBySecurePage(address)) return failed(TEXTS.blocked)

  const timeout = createTimeout(null, timeoutMs)
  try {
    // The signal stays in force while the body is read below, so a server that stalls halfway runs
    // into the same time limit.
    const response = await fetch(`${address}/api/tags`, { signal: timeout.signal })
    if (!response.ok) return failed(`Ollama antwortet mit Fehler ${response.status}.`)
    const models = modelNamesIn(await response.json())
    const ms = elapsed()
    const found = `Verbunden · ${counted(models.length, 'Modell', 'Modelle')} in ${ms} ms.`
    return { ok: true, models, message: models.length > 0 ? found : TEXTS.noModels, ms }
  } catch {
    // A refused connection, a body that is no JSON and a timeout all end here; only the timeout
    // has its own text.
    return failed(timeout.timedOut() ? TEXTS.silent : TEXTS.unreachable)
  } finally {
    timeout.dispose()
  }
}
