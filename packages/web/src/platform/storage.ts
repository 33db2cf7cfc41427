import type { PreferencesPlugin } from '@capacitor/preferences'
import { isNative } from './environment'

/**
 * Loads the plugin with its first use. A function must never resolve to the plugin itself: it answers to every
 * name, `then` included, so that awaiting it would call it.
 */
const loadPlugin = () => import('@capacitor/preferences')

/** The phone shell's preferences; null in browsers and in the desktop app. */
export const shellPreferences: Pick<PreferencesPlugin, 'get' | 'set' | 'remove' | 'keys'> | null = isNative
  ? {
      get: async (options) => (await loadPlugin()).Preferences.get(options),
      set: async (options) => (await loadPlugin()).Preferences.set(options),
      remove: async (options) => (await loadPlugin()).Preferences.remove(options),
      keys: async () => (await loadPlugin()).Preferences.keys(),
    }
  : null

interface TextStorage {
  get: (key: string) => Promise<string | null>
  set: (key: string, text: string) => Promise<void>
  remove: (key: string) => Promise<void>
  keys: () => Promise<string[]>
}

const deviceStorage: TextStorage = shellPreferences
  ? {
      get: async (key) => (await shellPreferences.get({ key })).value,
      set: (key, value) => shellPreferences.set({ key, value }),
      remove: (key) => shellPreferences.remove({ key }),
      keys: async () => (await shellPreferences.keys()).keys,
    }
  : {
      get: async (key) => localStorage.getItem(key),
      set: async (key, text) => localStorage.setItem(key, text),
      remove: async (key) => localStorage.removeItem(key),
      keys: async () => Object.keys(localStorage),
    }

/** The stored text; null when there is none or the storage is blocked. */
export const getStoredText = (key: string) => deviceStorage.get(key).catch(() => null)

/** Tells whether the device has kept the text: its storage may be full or blocked. The former value then stays. */
export const setStoredText = (key: string, text: string) =>
  deviceStorage.set(key, text).then(
    () => true,
    () => false,
  )

/** The stored value; null when there is none, or none that can be read. */
export async function getStoredJson<T = unknown>(key: string): Promise<T | null> {
  try {
    return JSON.parse((await getStoredText(key)) ?? 'null') as T | null
  } catch {
    return null
  }
}

/** Like `setStoredText`, for a value as JSON. */
export const setStoredJson = (key: string, value: unknown) => setStoredText(key, JSON.stringify(value))

export const removeStored = (key: string) => deviceStorage.remove(key).catch(() => {})

/** Every key that begins with `prefix`. */
export async function storedKeysBelow(prefix: string): Promise<string[]> {
  const keys = await deviceStorage.keys().catch(() => [])
  return keys.filter((key) => key.startsWith(prefix))
}

export async function removeStoredBelow(prefix: string): Promise<void> {
  await Promise.all((await storedKeysBelow(prefix)).map(removeStored))
}
