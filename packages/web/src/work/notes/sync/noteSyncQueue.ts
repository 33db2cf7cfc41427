import { isAbortError, isApiError, isSetupDemanded, isUnreached } from '@/api/errors'
import { UNTOLD_DROPS } from '@/offline/notesDatabase'
import { withDeviceLock } from '@/offline/outbox'
import { deepCopy } from '@/platform/deepCopy'
import { reportUnless } from '@/platform/failures'
import {
  isUnseenSave,
  mergeNoteOps,
  noteOpKey,
  rebaseNoteOp,
  rescueKey,
  type DroppedOp,
  type NoteOp,
  type NoteSyncOp,
  type NoteText,
  type RescueCopy,
  type WrittenOn,
} from './noteOps'
import type { NoteSyncStore } from './noteStores'

export const NOTE_SYNC_MAX_ATTEMPTS = 8

export interface FlushResult {
  sent: number
  failed: number
  dropped: string[]
  /** The server has answered, and could not take a change for now. */
  isServerBusy?: boolean
}

/** `unreached`: the server has not seen the change. `busy`: it may take it later. `refused`: it never will. */
function kindOfFailure(failure: unknown, op: NoteOp): 'unreached' | 'busy' | 'refused' {
  if (!isApiError(failure) || isUnreached(failure) || isSetupDemanded(failure)) return 'unreached'
  // A new page waits for the next sign-in, or its text would only be the rescue copy of a page that nobody has.
  if (failure.status === 401 && op.kind === 'create') return 'unreached'
  return failure.status >= 500 || failure.status === 408 || failure.status === 429 ? 'busy' : 'refused'
}

/** The changes of one user, sent in order. All windows of the app share its records and take turns at them. */
export class NoteSyncQueue {
  private seq = Date.now()
  private flushing: Promise<FlushResult> | null = null
  private again = false
  private readonly told = new Set<number | undefined>()

  constructor(
    readonly store: NoteSyncStore,
    private readonly send: (op: NoteOp, record: NoteSyncOp) => Promise<unknown>,
    /** Asked before every change: under another sign-in the server would refuse it for good. */
    private readonly maySend: () => boolean = () => true,
  ) {}

  /** Every read that leads to a write runs in here. Sending doesn't, so that typing never waits for the network. */
  locked<T>(step: () => Promise<T>): Promise<T> {
    return withDeviceLock('notes-records', step)
  }

  async current(key: string): Promise<NoteSyncOp | undefined> {
    return (await this.store.ops()).find((record) => record.key === key)
  }

  /** With all that was enqueued before this call. */
  pending(): Promise<NoteSyncOp[]> {
    return this.locked(async () => (await this.store.ops()).sort((one, other) => one.seq - other.seq))
  }

  /**
   * A save replaces a waiting one only if it was written on from it. That of another window keeps its own record:
   * the server then meets the two as a conflict, and keeps both texts.
   */
  enqueue(change: NoteOp, writtenOn?: WrittenOn): Promise<void> {
    const op = deepCopy(change)
    const key = noteOpKey(op)
    return this.locked(async () => {
      const records = await this.store.ops()
      const alike = records.filter((record) => noteOpKey(record.op) === key)
      const stored = alike.find((record) => !writtenOn || !isUnseenSave(record.op, writtenOn))
      // Behind those of other windows too, whose counters began at other times.
      if (!stored) this.seq = Math.max(this.seq, ...records.map(({ seq }) => seq)) + 1
      await this.store.putOp({
        key: stored?.key ?? (alike.length > 0 ? `${key}:${this.seq}` : key),
        seq: stored?.seq ?? this.seq,
        op: mergeNoteOps(stored?.op, op),
        tried: stored?.tried,
        base: stored ? stored.base : deepCopy(writtenOn),
        attempts: stored?.attempts ?? 0,
        lastError: null,
      })
      if (op.kind === 'save' && writtenOn) await this.forgetRescued(op.noteId, writtenOn)
    })
  }

  /** The texts of a page that the server did not take, save those that were written on. */
  async rescued(noteId: string): Promise<RescueCopy[]> {
    const kept = await this.store.cacheGet<RescueCopy[] | RescueCopy>(rescueKey(noteId))
    return [kept ?? []].flat() // earlier versions kept only one
  }

  discardRescued(noteId: string, text: NoteText): Promise<void> {
    return this.locked(() => this.forgetRescued(noteId, text))
  }

  private async forgetRescued(noteId: string, text: NoteText) {
    const copies = await this.rescued(noteId)
    const others = copies.filter(({ body }) => isUnseenSave({ kind: 'save', noteId, body }, text))
    if (others.length < copies.length) await this.store.cacheSet(rescueKey(noteId), others)
  }

  /** Joins a running flush, which then makes one more round. */
  flush(): Promise<FlushResult> {
    this.again = true
    return (this.flushing ??= this.rounds())
  }

  /** Ends when no flush is running any more. */
  async idle() {
    await Promise.allSettled([this.flushing])
  }

  /**
   * The drops that the user has not heard of; from now on they count as told. One whose text is still kept here is told
   * again after a restart: a page that is in no list can't be found otherwise.
   */
  takeUntoldDrops(): Promise<DroppedOp[]> {
    return this.locked(async () => {
      const drops = (await this.store.cacheGet<DroppedOp[]>(UNTOLD_DROPS)) ?? []
      const kept: DroppedOp[] = []
      for (const drop of drops) {
        if (drop.rescuedNoteId && (await this.rescued(drop.rescuedNoteId)).length > 0) kept.push(drop)
      }
      if (kept.length < drops.length) await this.store.cacheSet(UNTOLD_DROPS, kept)
      const untold = kept.filter(({ at }) => !this.told.has(at))
      for (const { at } of kept) this.told.add(at)
      return [...drops.filter(({ rescuedNoteId }) => !rescuedNoteId), ...untold]
    })
  }

  private async rounds(): Promise<FlushResult> {
    const totals: FlushResult = { sent: 0, failed: 0, dropped: [] }
    try {
      do {
        this.again = false
        await withDeviceLock('notes-flush', () => this.run(totals))
      } while (this.again && totals.failed === 0)
      return totals
    } finally {
      this.flushing = null
    }
  }

  private async run(totals: FlushResult) {
    for (const { key } of await this.pending()) {
      const record = await this.sendable(key)
      if (!this.maySend()) return
      if (record && !(await this.attempt({ ...record, op: record.tried ?? record.op }, totals))) return
    }
  }

  /** The record as it is by now. What is written on a page waits for its creation: the server would answer 404. */
  private async sendable(key: string) {
    const records = await this.store.ops()
    const record = records.find((one) => one.key === key)
    const op = record?.op
    if (op?.kind !== 'save' && op?.kind !== 'patch') return record
    return records.some((one) => one.op.kind === 'create' && one.op.noteId === op.noteId) ? undefined : record
  }

  /** False when the round has to end. */
  private async attempt(record: NoteSyncOp, totals: FlushResult): Promise<boolean> {
    let answer: unknown
    try {
      answer = await this.send(record.op, record)
    } catch (failure) {
      if (isAbortError(failure)) return false
      reportUnless(failure, isApiError)
      return this.locked(() => this.afterFailure(record, failure, totals))
    }
    await this.locked(() => this.afterSuccess(record, answer))
    totals.sent += 1
    return true
  }

  private async afterSuccess(sent: NoteSyncOp, answer: unknown) {
    const stored = await this.current(sent.key)
    if (!stored || JSON.stringify(stored.op) === JSON.stringify(sent.op)) return this.store.deleteOp(sent.key)
    const op = rebaseNoteOp(stored.op, answer)
    const base = sent.op.kind === 'save' ? { ...sent.op.body, since: stored.base?.since } : undefined
    await this.store.putOp({ ...stored, op, base, tried: undefined, attempts: 0, lastError: null })
    this.again = true
  }

  private async afterFailure(sent: NoteSyncOp, failure: unknown, totals: FlushResult) {
    const stored = (await this.current(sent.key)) ?? sent
    const kind = kindOfFailure(failure, sent.op)
    // An answer that got lost says nothing of the change: a busy server would soon have it given up.
    const attempts = sent.attempts + (kind === 'unreached' ? 0 : 1)
    const message = failure instanceof Error ? failure.message : String(failure)

    if (kind !== 'refused') totals.failed += 1
    if (kind === 'busy') totals.isServerBusy = true
    // A new page is never given up for a failing server: all that was written on it would go with it.
    const isGivenUp = kind === 'busy' && attempts >= NOTE_SYNC_MAX_ATTEMPTS && sent.op.kind !== 'create'
    if (kind === 'refused' || isGivenUp) {
      await this.drop(stored, message)
      totals.dropped.push(message)
    } else {
      const tried = kind === 'unreached' && sent.op.kind === 'save' ? sent.op : stored.tried
      await this.store.putOp({ ...stored, tried, attempts, lastError: message })
    }
    return kind !== 'unreached'
  }

  /** The record goes last: whenever the app is closed, the text is still somewhere. */
  private async drop({ key, op }: NoteSyncOp, reason: string) {
    if (op.kind === 'save') {
      const copy: RescueCopy = { at: Date.now(), body: op.body }
      await this.store.cacheSet(rescueKey(op.noteId), [...(await this.rescued(op.noteId)), copy])
    }
    const untold = (await this.store.cacheGet<DroppedOp[]>(UNTOLD_DROPS)) ?? []
    const rescuedNoteId = op.kind === 'save' ? op.noteId : null
    const message = op.kind === 'todo' && op.title ? `„${op.title}“ – ${reason}` : reason
    await this.store.cacheSet(UNTOLD_DROPS, [...untold, { message, rescuedNoteId, at: Date.now() }])
    await this.store.deleteOp(key)
  }
}
