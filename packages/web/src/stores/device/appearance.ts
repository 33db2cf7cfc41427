import {
  APPEARANCE_DEFAULTS,
  APPEARANCE_STORAGE_KEY,
  appearanceAttrs,
  isRecord,
  normalizeAppearance,
  type AppearanceEnv,
  type AppearancePrefs,
} from '@vandrel/shared'
import type { SavedAppearance } from '@vandrel/shared/wire/profile'
import { defineStore } from 'pinia'
import { computed, onScopeDispose, reactive, ref } from 'vue'
import { profileApi } from '@/api/tables/profileApi'
import { isAbortError, isApiError, unusableAnswer } from '@/api/errors'
import { reportUnless } from '@/platform/failures'
import { readLocalJson, readLocalText, writeLocalJson, writeLocalText } from '@/platform/localText'
import { prefersReducedMotion } from '@/platform/environment'
import { accentAttr, DEFAULT_ACCENT, isAccentId, type AccentId } from './accents'
import { useAuthStore } from '../auth'
import { useToast } from '../toasts'
import { createUnsentChanges } from '../account/unsentChanges'

const ACCENT_KEY = 'zandro.accent'

const MEDIA_QUERIES = {
  prefersDark: '(prefers-color-scheme: dark)',
  prefersMoreContrast: '(prefers-contrast: more)',
  prefersReducedMotion: '(prefers-reduced-motion: reduce)',
} as const satisfies Record<keyof AppearanceEnv, string>

type PrefsPatch = Partial<AppearancePrefs>

/** A change of the looks. The accent belongs to this device, everything else follows the user. */
export type AppearanceChange = PrefsPatch & { accent?: string | null }

/** For every scroll that the app starts itself. */
export const preferredScrollBehavior = (): ScrollBehavior => (prefersReducedMotion() ? 'auto' : 'smooth')

function storedPrefs(): unknown {
  return readLocalJson(APPEARANCE_STORAGE_KEY)
}

function storedAccent(): AccentId {
  const id = readLocalText(ACCENT_KEY)
  return isAccentId(id) ? id : DEFAULT_ACCENT
}

/** Something else than the server may answer, such as a proxy with a page of its own. That must not reset the looks. */
function checked(answer: SavedAppearance): SavedAppearance {
  if (!isRecord(answer?.prefs)) throw unusableAnswer()
  return answer
}

function setRootAttribute(name: string, value: string | null) {
  const root = document.documentElement
  if (value === null) root.removeAttribute(name)
  else root.setAttribute(name, value)
}

export const useAppearanceStore = defineStore('appearance', () => {
  const wasStored = readLocalText(APPEARANCE_STORAGE_KEY) !== null
  const media = Object.entries(MEDIA_QUERIES).map(
    ([name, query]) => [name as keyof AppearanceEnv, window.matchMedia?.(query)] as const,
  )

  const prefs = ref<AppearancePrefs>(normalizeAppearance(storedPrefs()))
  const env = reactive<AppearanceEnv>({
    prefersDark: false,
    prefersMoreContrast: false,
    prefersReducedMotion: false,
  })
  const accent = ref<AccentId>(storedAccent())
  const synced = ref(false)

  const attrs = computed(() => appearanceAttrs(prefs.value, env))
  const reducedMotion = computed(() => attrs.value['data-motion'] === 'reduce')
  const isDark = computed(() => attrs.value['data-theme'] === 'dark')

  const unsent = createUnsentChanges<AppearancePrefs>()
  /** Whose changes are unsent; those of the sign-in page belong to the next user. */
  let changedBy: string | undefined
  const stored = storedPrefs()
  if (isRecord(stored) && isRecord(stored.unsent)) {
    unsent.add(stored.unsent) // chosen without network, before the app was closed
    changedBy = stored.changedBy as string | undefined
  }
  /** The theme comes from an older version, and the server has not been asked yet. */
  let hasLegacyTheme = false
  let isWatching = false

  function readEnv() {
    for (const [name, query] of media) env[name] = query?.matches ?? false
  }
  readEnv()

  function writeAttrs() {
    const { textScale, ...attributes } = attrs.value
    for (const [name, value] of Object.entries(attributes)) setRootAttribute(name, value)
    document.documentElement.style.setProperty('--text-scale', textScale)
  }

  function followDevice() {
    readEnv()
    writeAttrs()
  }

  function apply() {
    writeAttrs()
    setRootAttribute('data-accent', accentAttr(accent.value))
    writeLocalJson(APPEARANCE_STORAGE_KEY, { ...prefs.value, unsent: unsent.all(), changedBy })
  }

  function init() {
    readEnv()
    if (!isWatching) for (const [, query] of media) query?.addEventListener('change', followDevice)
    isWatching = true
    apply()
  }
  onScopeDispose(() => {
    for (const [, query] of media) query?.removeEventListener('change', followDevice)
  })

  function setAccent(id: AccentId) {
    accent.value = id
    setRootAttribute('data-accent', accentAttr(id))
    writeLocalText(ACCENT_KEY, accentAttr(id))
  }

  function show(next: PrefsPatch) {
    prefs.value = normalizeAppearance({ ...prefs.value, ...next })
    apply()
  }

  /** Takes over the accent and gives the rest. */
  function splitOffAccent({ accent: wanted, ...rest }: AppearanceChange): PrefsPatch {
    if (isAccentId(wanted)) setAccent(wanted)
    return rest
  }

  /** What the server has not taken yet stays in force over what it answers. */
  function takeFromServer(answer: SavedAppearance) {
    synced.value = true
    prefs.value = normalizeAppearance({ ...normalizeAppearance(answer.prefs), ...unsent.all() })
    apply()
  }

  function forgetChangesOfOthers() {
    const userId = useAuthStore().user?.id
    if (!userId) return
    if (changedBy && changedBy !== userId) unsent.clear()
    changedBy = userId
  }

  /** False when the server has refused the change or could not be reached. */
  async function send(patch: PrefsPatch): Promise<boolean> {
    const change = unsent.add(patch)
    apply()
    try {
      const answer = checked(await profileApi.updateAppearance(patch))
      unsent.confirm(change)
      if (unsent.isNewest(change)) takeFromServer(answer)
      return true
    } catch (error) {
      reportUnless(error, isApiError)
      return isAbortError(error) // the next user is not to be told
    }
  }

  /** Shows a change at once and sends it. False when it holds on this device only, until the next sync. */
  async function update(change: AppearanceChange): Promise<boolean> {
    const patch = splitOffAccent(change)
    if (Object.keys(patch).length === 0) return true
    forgetChangesOfOthers()
    show(patch)
    const isSaved = await send(patch)
    if (!isSaved) useToast().error('Konnte nicht speichern – gilt erst mal nur auf diesem Gerät.')
    return isSaved
  }

  /** A change that the server knows already. */
  function applyRemote(change: AppearanceChange) {
    show(splitOffAccent(change))
  }

  const reset = () => update({ ...APPEARANCE_DEFAULTS, accent: DEFAULT_ACCENT })

  /** Sends what the server has not taken yet; without such changes takes over what it has. */
  async function syncFromServer(signal?: AbortSignal) {
    forgetChangesOfOthers()
    const isUnchanged = unsent.watch()
    try {
      const answer = checked(await profileApi.appearance(signal))
      const legacy = hasLegacyTheme && !answer.updatedAt ? { theme: prefs.value.theme } : {}
      hasLegacyTheme = false

      const patch = { ...legacy, ...unsent.all() }
      if (Object.keys(patch).length > 0) await send(patch)
      else if (isUnchanged()) takeFromServer(answer)
    } catch (error) {
      reportUnless(error, isApiError) // the looks of this device hold until the next sign-in or start.
    }
  }

  /** Takes over the theme that older versions kept among the settings. */
  function adoptLegacyTheme(theme: unknown) {
    if (wasStored || synced.value || theme === prefs.value.theme || (theme !== 'dark' && theme !== 'system'))
      return
    hasLegacyTheme = true
    show({ theme })
  }

  return {
    prefs,
    env,
    accent,
    synced,
    attrs,
    reducedMotion,
    isDark,
    init,
    apply,
    setAccent,
    syncFromServer,
    update,
    applyRemote,
    reset,
    adoptLegacyTheme,
  }
})
