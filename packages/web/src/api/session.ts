import { getCurrentScope, onScopeDispose, shallowRef } from 'vue'
import { reportFault } from '@/platform/failures'

/** Whom a session belongs to. The same user in another firm is another owner. */
export interface SessionOwner {
  userId: string
  tenantId: string | null
}

let session = 0
const owner = shallowRef<SessionOwner | null>(null)
const resets = new Set<{ run: () => void }>()

/** The number of the session that holds now. A refreshed token doesn't change it. For `api/` and the `auth` store. */
export const currentSession = () => session

/**
 * Gives a test whether the session of this moment still holds. Calls to the server need none, since they end as
 * aborted by themselves; it is for other waits (the device's storage, a worker) that come before a change.
 */
export function watchSession(): () => boolean {
  const watched = session
  return () => watched === session
}

/** Who is signed in, reactively; null when nobody is, or while the server has not yet told who. */
export const sessionOwner = () => owner.value

export const isSameOwner = (one: Partial<SessionOwner> | null, other: Partial<SessionOwner> | null) =>
  !!one?.userId && one.userId === other?.userId && (one.tenantId ?? null) === (other.tenantId ?? null)

/** Whether it was left by the signed-in user in another firm, or in their private space. */
export const isLeftInOtherFirm = (left: Partial<SessionOwner>) =>
  !!left.userId && left.userId === owner.value?.userId && !isSameOwner(left, owner.value)

/** The firm to stamp on what the device keeps. */
export const currentTenantId = () => owner.value?.tenantId ?? null

/** Whether a stamp is that of the firm in which the user works now. A record without one may be any firm's. */
export const isOfCurrentTenant = ({ tenantId }: { tenantId?: string | null }) =>
  tenantId === currentTenantId()

/**
 * Runs `reset` synchronously at logout and before another user or tenant takes over. It is for memory and caches:
 * what waits on the device to be sent stays. Registered in a store or component, it ends with that.
 */
export function onSessionEnd(reset: () => void): () => void {
  const entry = { run: reset }
  const release = () => void resets.delete(entry)
  resets.add(entry)
  if (getCurrentScope()) onScopeDispose(release)
  return release
}

/** For the `auth` store only. */
export function setSessionOwner(next: SessionOwner | null) {
  if (!isSameOwner(owner.value, next)) owner.value = next
}

/** For the `auth` store only: answers that are under way no longer count. */
export function dropPendingAnswers() {
  session += 1
}

/** For the `auth` store only: drops pending answers and runs every reset. */
export function beginNextSession() {
  dropPendingAnswers()
  for (const { run } of [...resets]) {
    try {
      run()
    } catch (error) {
      reportFault(error) // the other resets must still run
    }
  }
}
