import { ref, shallowRef } from 'vue'
import { sessionOwner, watchSession } from '@/api/session'
import { createCaptureClaims } from '@/offline/captureClaims'
import { openQueueStore } from '@/offline/captureQueue'
import { belongsTo, byCreation, summarizeCapture, type CaptureSummary } from '@/offline/captureSummary'
import { memoryFallbackStore, memoryQueueStore } from '@/offline/memoryQueueStore'
import type { QueuedCapture, QueueStore } from '@/offline/queuedCapture'
import { unsavedChangesStore } from '@/offline/unsavedChangesStore'
import { isStorageFailure, reportUnless } from '@/platform/failures'

export type OwnQueue = ReturnType<typeof createOwnQueue>

/** For a `catch` around the queue: the device can't reach it at this moment, and the files stay in it. */
export const whenUnreadable =
  <T>(fallback: T) =>
  (error: unknown): T => {
    reportUnless(error, isStorageFailure)
    return fallback
  }

const owner = () => sessionOwner() ?? { userId: null, tenantId: null }

/** The captured files on this device, as the signed-in user sees them. */
export function createOwnQueue() {
  const items = shallowRef<CaptureSummary[]>([])
  const storageDegraded = ref(false)
  const claims = createCaptureClaims()
  const memory = memoryQueueStore()

  const withMemoryFallback = (device: QueueStore) =>
    unsavedChangesStore(memoryFallbackStore(device, () => void (storageDegraded.value = true), memory))

  let store = withMemoryFallback(openQueueStore())
  /** True during a session whose user became known only after its start. */
  let adoptsOwnerless = () => false
  const reads = { started: 0, shown: 0 }

  const isOwn = (record: QueuedCapture) => belongsTo(record, owner())

  /** Changes all files for which the test holds, except those that are being sent now, here or in another window. */
  async function changeWhere(test: (record: QueuedCapture) => boolean, change: Partial<QueuedCapture>) {
    for (const { clientId } of (await store.all()).filter(test)) {
      if (!(await claims.claim(clientId))) continue
      try {
        const record = await store.get(clientId)
        if (record && test(record)) await store.update({ ...record, ...change })
      } finally {
        claims.release(clientId)
      }
    }
  }

  /** Oldest first. */
  async function ownRecords() {
    if (adoptsOwnerless()) {
      const { userId: ownerId, tenantId } = owner()
      const stamp = { ownerId, tenantId: tenantId ?? undefined }
      await changeWhere((record) => record.ownerId === null, stamp).catch(whenUnreadable(undefined))
    }
    return (await store.all()).filter(isOwn).sort(byCreation)
  }

  /**
   * For another firm or space of the user: it goes out only once they are back there, if they can be. With nobody signed
   * in, all that waits for an owner.
   */
  async function countForOtherFirms() {
    const { userId } = owner()
    const records = await store.all().catch(whenUnreadable([]))
    return records.filter((record) => !isOwn(record) && (!userId || record.ownerId === userId)).length
  }

  async function refresh() {
    const read = ++reads.started
    const records = await ownRecords().catch(whenUnreadable([]))
    if (read < reads.shown) return // a later read came back first
    reads.shown = read
    items.value = records.map(summarizeCapture)
  }

  /** Opens the queue. Files that were on their way when the app ended wait again. */
  async function open(device?: QueueStore) {
    if (device) store = withMemoryFallback(device)
    const putBackInterrupted = () =>
      changeWhere(({ status }) => status === 'uploading', { status: 'pending' })
    try {
      await putBackInterrupted().catch(putBackInterrupted) // phones fail to open a database once, and then it works
    } catch (error) {
      reportUnless(error, isStorageFailure)
      store = unsavedChangesStore(memory)
    }
    await refresh()
  }

  /**
   * After a start without network the app may know that someone is signed in, but not who. What they captured in that
   * time is theirs as soon as the server tells their name, also what was being written or sent at that moment.
   */
  function adoptOwnerless() {
    adoptsOwnerless = watchSession()
  }

  return {
    get store() {
      return store
    },
    items,
    storageDegraded,
    claims,
    owner,
    isOwn,
    changeWhere,
    ownRecords,
    countForOtherFirms,
    refresh,
    open,
    adoptOwnerless,
  }
}
