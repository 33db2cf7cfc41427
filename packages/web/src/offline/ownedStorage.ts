import { isRecord } from '@vandrel/shared'
import { isSameOwner, sessionOwner, type SessionOwner } from '@/api/session'
import { readLocalJson, writeLocalJson, writeLocalText } from '@/platform/localText'

interface Entry extends SessionOwner {
  value: unknown
}

const isEntry = (entry: unknown): entry is Entry => isRecord(entry) && typeof entry.userId === 'string'

/**
 * A value that this device keeps for each user and firm apart; it outlasts the logout. `parse` checks what was read
 * and gives null for what it can't use. Work that may end after its session passes the owner it began with.
 */
export function ownedStorage<T>(key: string, parse: (stored: unknown) => T | null) {
  function entries(): Entry[] {
    const stored = readLocalJson(key)
    return Array.isArray(stored) ? stored.filter(isEntry) : []
  }

  const entriesOfOthers = (owner: SessionOwner | null) =>
    entries().filter((entry) => !isSameOwner(entry, owner))

  return {
    read(owner = sessionOwner()): T | null {
      const own = entries().find((entry) => isSameOwner(entry, owner))
      return own ? parse(own.value) : null
    },

    /** False when nobody is signed in, or the storage is full or blocked. */
    write: (value: T, owner = sessionOwner()): boolean =>
      owner !== null && writeLocalJson(key, [...entriesOfOthers(owner), { ...owner, value }]),

    remove(owner = sessionOwner()) {
      const others = entriesOfOthers(owner)
      writeLocalText(key, others.length > 0 ? JSON.stringify(others) : null)
    },
  }
}
