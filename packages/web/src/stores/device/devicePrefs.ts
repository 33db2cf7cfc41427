import { isRecord } from '@vandrel/shared'
import { readonly, shallowReactive } from 'vue'
import { onStoredElsewhere } from '@/platform/localText'
import { getStoredJson, setStoredJson } from '@/platform/storage'

const MOST_CONSENTS = 10

export const textOfAtMost = (length: number, value: unknown) =>
  typeof value === 'string' && value.length <= length ? value : ''

/** The ids of the models whose download the user has allowed. */
export const consentsIn = (value: unknown): string[] =>
  Array.isArray(value) ? value.filter((id) => typeof id === 'string').slice(0, MOST_CONSENTS) : []

export const fieldsOf = (value: unknown): Record<string, unknown> => (isRecord(value) ? value : {})

/** A record of choices that belong to the device, whoever signs in: read once, checked, and written whole. */
export function devicePrefs<Prefs extends object>(key: string, normalize: (value: unknown) => Prefs) {
  const prefs = shallowReactive(normalize(null))
  let loading: Promise<void> | undefined

  const read = async () => void Object.assign(prefs, normalize(await getStoredJson(key)))
  const load = () => (loading ??= read())
  onStoredElsewhere(key, read)

  /** A change that depends on the present values is a function: it sees them after the first load. */
  async function set(patch: Partial<Prefs> | ((present: Prefs) => Partial<Prefs>)): Promise<void> {
    await load() // else the stored record would arrive later and undo this change
    const next = normalize({ ...prefs, ...(typeof patch === 'function' ? patch(prefs) : patch) })
    Object.assign(prefs, next)
    if (!(await setStoredJson(key, next))) {
      throw new Error('Die Einstellung ließ sich auf diesem Gerät nicht speichern.')
    }
  }

  return { prefs: readonly(prefs), load, set }
}
