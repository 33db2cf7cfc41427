import { isSameOwner, onSessionEnd, sessionOwner, watchSession, type SessionOwner } from '@/api/session'
import { createCaptureClaims } from './captureClaims'
import { newClientId } from './clientId'
import { openDeviceDb } from './deviceDatabase'

/** In which a page that is loaded anew lets go of what it had. */
const RELOAD_MS = 700

interface WindowDrafts<Draft> extends SessionOwner {
  /** Of the window. */
  id: string
  drafts: readonly Draft[]
}

/**
 * Keeps what is written or attached and not sent yet: a photo may exist nowhere else, and phones close the page while
 * the camera is open. Each window has its own, so that nothing is sent from two.
 */
export function keptDrafts<Draft>(name: string) {
  const records = openDeviceDb<WindowDrafts<Draft>>(name, 'drafts', { keyPath: 'id' })
  const windows = createCaptureClaims()
  let id = newClientId()

  function keep(drafts: readonly Draft[]) {
    const owner = sessionOwner()
    if (!owner) return
    void windows.reserve(id)
    void (drafts.length > 0 ? records.put(id, { ...owner, id, drafts }) : records.delete(id))
  }

  async function claimFrom(window: string) {
    if (await windows.claim(window)) return true
    await new Promise((resolve) => setTimeout(resolve, RELOAD_MS))
    return windows.claim(window)
  }

  /** Hands over what a window has left that is closed, or whose user has signed out. Once `take` has ended, only that has it. */
  async function takeLeft(take: (drafts: readonly Draft[]) => unknown) {
    const isSameSession = watchSession()
    for (const record of await records.getAll()) {
      if (record.id === id || !isSameOwner(record, sessionOwner())) continue
      if (!(await claimFrom(record.id))) continue
      const left = await records.get(record.id)
      if (left && isSameSession()) {
        await take(left.drafts)
        await records.delete(record.id)
      }
      windows.release(record.id)
    }
  }

  onSessionEnd(() => {
    windows.unreserve(id)
    id = newClientId()
  })
  return { keep, takeLeft }
}

/** The same for what is begun in places of their own, each under its key. */
export function keptByPlace<Draft>(name: string) {
  const drafts = new Map<string, Draft>()
  const kept = keptDrafts<[place: string, draft: string]>(name)
  const store = () => kept.keep([...drafts].map(([place, draft]) => [place, JSON.stringify(draft)]))
  onSessionEnd(() => drafts.clear())

  return {
    get: (place: string): Draft | null => drafts.get(place) ?? null,

    put(place: string, draft: Draft) {
      drafts.set(place, draft)
      store()
    },

    forget(place: string) {
      if (drafts.delete(place)) store()
    },

    /** Takes over those of a page that was closed or loaded anew; to be awaited before `get`. */
    restore: () =>
      kept.takeLeft((left) => {
        for (const [place, draft] of left)
          if (!drafts.has(place)) drafts.set(place, JSON.parse(draft) as Draft)
        store()
      }),
  }
}
