import { isRecord } from '@vandrel/shared'
import { shallowReactive } from 'vue'
import {
  isLeftInOtherFirm,
  isSameOwner,
  onSessionEnd,
  sessionOwner,
  watchSession,
  type SessionOwner,
} from '@/api/session'
import { ignoring, isStorageFailure } from '@/platform/failures'
import { createCaptureClaims } from './captureClaims'
import { newClientId } from './clientId'
import { openDeviceDb } from './deviceDatabase'

/** By then a page that was loaded anew has let go of what it had. */
const reloaded = new Promise((resolve) => setTimeout(resolve, 700))

interface WindowDrafts<Draft> extends SessionOwner {
  /** Of the window. */
  id: string
  keptAt: number
  drafts: readonly Draft[]
}

/** Gives back what it has no room for. */
type Take<Draft> = (
  drafts: readonly Draft[],
) => void | readonly Draft[] | Promise<void> | Promise<readonly Draft[]>

/**
 * Keeps what is written or attached and not sent yet: a photo may exist nowhere else, and phones close the page while
 * the camera is open. Each window has its own, so that nothing is sent from two. With `inAllSpaces`, they go along when
 * their user changes to another space.
 */
export function keptDrafts<Draft>(name: string, { inAllSpaces = false } = {}) {
  const records = openDeviceDb<WindowDrafts<Draft>>(name, 'drafts', { keyPath: 'id' })
  const windows = createCaptureClaims()
  let id = newClientId()

  function keep(drafts: readonly Draft[]) {
    const owner = sessionOwner()
    if (!owner) return
    void windows.reserve(id)
    void (drafts.length > 0
      ? records.put(id, { ...owner, id, keptAt: Date.now(), drafts })
      : records.delete(id))
  }

  const isOwn = (record: WindowDrafts<Draft>, owner = sessionOwner()) =>
    inAllSpaces ? record.userId === owner?.userId : isSameOwner(record, owner)

  /** This user's in windows that are closed, or open beside this one, the newest first. */
  async function inOtherWindows() {
    const others = (await records.getAll()).filter((record) => record.id !== id && isOwn(record))
    return others.sort((one, other) => other.keptAt - one.keptAt)
  }

  async function handOver(take: Take<Draft>) {
    const isSameSession = watchSession()
    for (const record of await inOtherWindows()) {
      if (!(await windows.claim(record.id)) && !(await reloaded.then(() => windows.claim(record.id))))
        continue
      const left = await records.get(record.id).then((found) => found && copyFiles(found))
      if (left && isSameSession()) {
        const rest = await take(left.drafts)
        await (rest?.length ? records.put(record.id, { ...left, drafts: rest }) : records.delete(record.id))
      }
      windows.release(record.id)
    }
  }

  let underWay: Promise<void> | undefined
  /**
   * Hands over what a window has left that is closed, or whose user has signed out. Once `take` has ended, only that has
   * it; what it gives back stays for the next time.
   */
  const takeLeft = (take: Take<Draft>) => (underWay ??= handOver(take).finally(() => (underWay = undefined)))

  onSessionEnd(() => {
    windows.unreserve(id)
    id = newClientId()
    underWay = undefined // it takes nothing for the next session
  })
  const keptElsewhere = async () => (await inOtherWindows()).flatMap(({ drafts }) => drafts)

  const keptForOtherFirms = async () =>
    (await records.getAll()).filter(isLeftInOtherFirm).flatMap(({ drafts }) => drafts)

  return { keep, takeLeft, keptElsewhere, keptForOtherFirms }
}

/** A copy that the device's database takes: it refuses what Vue watches. */
export function plain<Value>(value: Value): Value
export function plain(value: unknown): unknown {
  if (Array.isArray(value)) return Array.from(value, plain)
  if (value instanceof Blob || !isRecord(value)) return value
  return Object.fromEntries(Object.entries(value).map(([name, member]) => [name, plain(member)]))
}

const copyOf = (file: Blob, bytes: BlobPart[]) =>
  file instanceof File ? new File(bytes, file.name, file) : new Blob(bytes, file)

/**
 * Puts copies in place of the files in a record: iPhones can read a kept file only until its record is written anew or
 * deleted. One after another, since they may be large.
 */
export async function copyFiles<Holder extends object>(record: Holder): Promise<Holder> {
  for (const [name, value] of Object.entries(record)) {
    if (value instanceof Blob) {
      const bytes = await value.arrayBuffer().catch(ignoring(isStorageFailure))
      if (bytes) Reflect.set(record, name, copyOf(value, [bytes]))
    } else if (value && typeof value === 'object') await copyFiles(value)
  }
  return record
}

/** The same for what is begun in places of their own, each under its key. */
export function keptByPlace<Draft>(name: string) {
  const drafts = shallowReactive(new Map<string, Draft>())
  const kept = keptDrafts<[place: string, draft: Draft]>(name)
  const store = () => kept.keep([...drafts])
  onSessionEnd(() => drafts.clear())

  return {
    get: (place: string): Draft | null => drafts.get(place) ?? null,

    all: (): readonly Draft[] => [...drafts.values()],

    put(place: string, draft: Draft) {
      drafts.set(place, plain(draft))
      store()
    },

    forget(place: string) {
      if (drafts.delete(place)) store()
    },

    /** Takes over those of a page that was closed or loaded anew; to be awaited before `get`. */
    restore: () =>
      kept.takeLeft((left) => {
        const taken = left.filter(([place]) => !drafts.has(place))
        for (const [place, draft] of taken) drafts.set(place, draft)
        store()
        return left.filter((one) => !taken.includes(one))
      }),
  }
}
