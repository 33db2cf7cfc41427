import { shallowRef } from 'vue'
import { onSessionEnd, sessionOwner, watchSession } from '@/api/session'
import { withDeviceLock } from '@/offline/outbox'
import { getStoredJson, setStoredJson } from '@/platform/storage'
import { isEntry, type ChatOutboxEntry } from './outboxEntries'

const KEY = 'zandro.chat.outbox'

export type EntriesChange = (entries: ChatOutboxEntry[]) => ChatOutboxEntry[]

export function ownerStamp(): Pick<ChatOutboxEntry, 'ownerId' | 'tenantId'> {
  const owner = sessionOwner()
  return { ownerId: owner?.userId ?? null, ...(owner?.tenantId && { tenantId: owner.tenantId }) }
}

/**
 * The signed-in user's waiting questions. The device's storage holds the truth, for all windows and users: every
 * change reads it anew, and writes back what belongs to others as it was.
 */
export function createStoredOutbox(onChanged: (former: readonly ChatOutboxEntry[]) => void) {
  const entries = shallowRef<ChatOutboxEntry[]>([])
  /** The device refused the last write, so memory knows more than it does. */
  let isUnsaved = false

  function change(apply: EntriesChange): Promise<void> {
    const stamp = ownerStamp()
    const isSameSession = watchSession()
    const isInMemory = ({ id }: ChatOutboxEntry) => entries.value.some((entry) => entry.id === id)
    // What was asked before the server told who is signed in has no owner yet.
    const isOwn = (entry: ChatOutboxEntry) =>
      entry.ownerId
        ? entry.ownerId === stamp.ownerId && (!entry.tenantId || entry.tenantId === stamp.tenantId)
        : stamp.ownerId === null || isInMemory(entry)

    return withDeviceLock('chat-outbox', async () => {
      const stored = await getStoredJson(KEY)
      const all = Array.isArray(stored) ? stored.filter(isEntry) : []
      const own = isUnsaved && isSameSession() ? entries.value : all.filter(isOwn)
      own.sort((a, b) => a.createdAt - b.createdAt) // one that was put back after a sign-out stands last
      const next = apply(own.map((entry) => (entry.ownerId ? entry : { ...entry, ...stamp })))

      const isSame = JSON.stringify(next) === JSON.stringify(all.filter(isOwn))
      const isSaved = isSame || (await setStoredJson(KEY, [...all.filter((entry) => !isOwn(entry)), ...next]))
      if (!isSameSession()) return
      isUnsaved = !isSaved
      const former = entries.value
      entries.value = next.filter((entry) => !entry.ownerId || isOwn(entry)) // a former user may have added one
      onChanged(former)
    })
  }

  onSessionEnd(() => {
    entries.value = []
    isUnsaved = false
  })

  return { entries, change }
}
