import { isLoadFailure } from '@/platform/failures'

const RELOADED_KEY = 'zandro.reloaded'

interface ReloadEnvironment {
  storage: Pick<Storage, 'getItem' | 'setItem'>
  load: (path: string) => void
}

/** The tab's storage; even looking at it throws where the browser blocks it. */
const tab: ReloadEnvironment = {
  get storage() {
    return window.sessionStorage
  },
  load: (path) => window.location.assign(path),
}

/**
 * After a new version was deployed, the code of a screen may be gone: a full load fetches the current version.
 * It happens once for a target and tab. Where that can't be remembered it doesn't happen at all, or the page
 * would reload for ever.
 */
export function reloadOnce(error: unknown, path: string, environment = tab) {
  if (!isLoadFailure(error)) return
  try {
    const { storage } = environment
    if (storage.getItem(RELOADED_KEY) === path) return
    storage.setItem(RELOADED_KEY, path)
  } catch {
    return
  }
  environment.load(path)
}
