import type { PushConfig, PushPrefs, PushPrefsChange } from '@vandrel/shared/wire/push'
import { ref } from 'vue'
import { optimistic } from '@/api/optimistic'
import { pushApi } from '@/api/tables/pushApi'
import { toastError } from '@/stores/toasts'

/** A user who has never chosen anything may have none of the values. */
const complete = (prefs: Partial<PushPrefs> = {}): PushPrefs => ({
  timeZone: prefs.timeZone ?? '',
  types: { ...prefs.types },
  quiet: { enabled: false, start: 20, end: 7, ...prefs.quiet },
})

/** What the server knows of the user's push messages, and the changes to it. */
export function usePushPrefs() {
  const config = ref<PushConfig | null>(null)
  let newest: symbol | undefined
  let unanswered = 0

  async function loadConfig() {
    const wasSettled = unanswered === 0
    const before = newest
    const answer = await pushApi.config()
    // An answer that a save has overlapped may lack what the screen already shows.
    const shown = wasSettled && newest === before ? undefined : config.value?.prefs
    return (config.value = { ...answer, prefs: shown ?? complete(answer.prefs) })
  }

  /** Shows the change at once. A refusal takes back only what it refused, not what was switched since. */
  async function savePushPrefs(change: PushPrefsChange) {
    const prefs = config.value?.prefs
    if (!prefs) return
    const thisSave = (newest = Symbol())
    unanswered += 1
    try {
      const saved = await optimistic(
        (set) => {
          if (change.timeZone) set(prefs, { timeZone: change.timeZone })
          set(prefs.types, change.types ?? {})
          set(prefs.quiet, change.quiet ?? {})
        },
        () => pushApi.savePrefs(change),
      )
      // Any other answer may lack a change that the screen already shows.
      if (unanswered === 1 && thisSave === newest) Object.assign(prefs, complete(saved))
    } catch (failure) {
      toastError(failure)
    } finally {
      unanswered -= 1
    }
  }

  return { config, loadConfig, savePushPrefs }
}
