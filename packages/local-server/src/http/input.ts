import { isRecord } from '@vandrel/shared'
import type { Context } from 'hono'
import { invalid, Refusal } from './refusal'

interface TextRules {
  /** What the field is called in a message, with its article: "Der Name". */
  label?: string
  max?: number
}

/** Reads the members of a request body and says in German what is wrong with one. */
export class Input {
  constructor(readonly values: Readonly<Record<string, unknown>>) {}

  has(name: string): boolean {
    return Object.hasOwn(this.values, name) && this.values[name] !== undefined
  }

  /** A member that is itself a record; anything else counts as an empty one. */
  part(name: string): Input {
    const value = this.values[name]
    return new Input(isRecord(value) ? value : {})
  }

  /** A text that must be there; trimmed. */
  text(name: string, rules: TextRules = {}): string {
    const value = this.optionalText(name, rules)
    if (!value) throw invalid(name, `${rules.label ?? 'Eine Angabe'} fehlt.`)
    return value
  }

  optionalText(name: string, { label = 'Eine Angabe', max = 500 }: TextRules = {}): string | null {
    const value = this.values[name]
    if (value === undefined || value === null) return null
    if (typeof value !== 'string') throw invalid(name, `${label} ist ungültig.`)
    if (value.length > max) throw invalid(name, `${label} ist zu lang (höchstens ${max} Zeichen).`)
    return value.trim() || null
  }

  /** A secret is taken as typed: blanks may belong to it. */
  secret(name: string): string {
    const value = this.values[name]
    if (typeof value !== 'string' || !value) throw invalid(name, 'Das Passwort fehlt.')
    if (value.length > 1000) throw invalid(name, 'Das Passwort ist zu lang.')
    return value
  }

  oneOf<const Word extends string>(name: string, words: readonly Word[], fallback?: Word): Word {
    const value = this.values[name] ?? fallback
    if (!words.includes(value as Word)) throw invalid(name, 'Diese Auswahl ist ungültig.')
    return value as Word
  }

  flag(name: string): boolean {
    const value = this.values[name]
    if (typeof value !== 'boolean') throw invalid(name, 'Die Auswahl ist ungültig.')
    return value
  }

  texts(name: string, max = 200): string[] {
    const value = this.values[name]
    if (!Array.isArray(value) || value.length > max || value.some((entry) => typeof entry !== 'string')) {
      throw invalid(name, 'Die Liste ist ungültig.')
    }
    return [...new Set(value as string[])]
  }

  /** An ISO date, or null when it is cleared. */
  date(name: string): string | null {
    const value = this.optionalText(name, { label: 'Das Datum' })
    if (value && (!/^\d{4}-\d{2}-\d{2}$/.test(value) || Number.isNaN(Date.parse(value)))) {
      throw invalid(name, 'Das Datum ist ungültig.')
    }
    return value
  }
}

/** The JSON body of a request; no body counts as an empty one. */
export async function readInput(c: Context): Promise<Input> {
  const text = await c.req.text()
  let body: unknown
  try {
    body = text ? JSON.parse(text) : {}
  } catch {
    body = null
  }
  if (typeof body !== 'object' || body === null || Array.isArray(body)) {
    throw new Refusal(400, 'invalid_json', 'Die Anfrage ist nicht lesbar.')
  }
  return new Input(body as Record<string, unknown>)
}
