import { appendFileSync, existsSync, readFileSync, renameSync, writeFileSync } from 'node:fs'

export interface StoredRecord {
  readonly id: string
}

type Change = [shelf: string, id: string, record: StoredRecord | null]

interface Shelf {
  records: Map<string, StoredRecord>
  /** What was worked out from the records; emptied by every change. */
  derived: Map<unknown, unknown>
}

/**
 * All records in memory, on named shelves, and every change in a journal file. One line of the journal holds
 * what belongs together, so a line torn by a crash takes nothing with it that was answered before.
 */
export class RecordStore {
  readonly #file: string
  readonly #shelves = new Map<string, Shelf>()
  #open: { changes: Change[]; undo: Change[] } | null = null

  constructor(file: string) {
    this.#file = file
    if (existsSync(file)) this.#load()
  }

  shelfNames(): string[] {
    return [...this.#shelves.keys()]
  }

  /** The records of a shelf by id, in the order in which they were first written. */
  read(shelf: string): ReadonlyMap<string, StoredRecord> {
    return this.#shelf(shelf).records
  }

  /** Writes a record, or removes it with null. */
  write(shelf: string, id: string, record: StoredRecord | null) {
    const change: Change = [shelf, id, record]
    if (this.#open) {
      this.#open.undo.push([shelf, id, this.read(shelf).get(id) ?? null])
      this.#open.changes.push(change)
    } else {
      this.#append([change])
    }
    this.#apply(change)
  }

  /** Remembers the result of `work` under `key` until the shelf changes. */
  derive<Result>(shelf: string, key: unknown, work: () => Result): Result {
    const { derived } = this.#shelf(shelf)
    if (!derived.has(key)) derived.set(key, work())
    return derived.get(key) as Result
  }

  /** Writes all changes of `work` as one; when it throws, none of them holds. */
  together<Result>(work: () => Result): Result {
    if (this.#open) return work()
    const open = (this.#open = { changes: [] as Change[], undo: [] as Change[] })
    try {
      const result = work()
      this.#append(open.changes)
      return result
    } catch (error) {
      for (const change of open.undo.reverse()) this.#apply(change)
      throw error
    } finally {
      this.#open = null
    }
  }

  /** Replaces the journal by one line per record that still exists. */
  compact() {
    const lines = [...this.#shelves].flatMap(([shelf, { records }]) =>
      [...records].map(([id, record]) => `${JSON.stringify([[shelf, id, record]])}\n`),
    )
    const draft = `${this.#file}.new`
    writeFileSync(draft, lines.join(''), { mode: 0o600, flush: true })
    renameSync(draft, this.#file)
  }

  #shelf(name: string): Shelf {
    let shelf = this.#shelves.get(name)
    if (!shelf) this.#shelves.set(name, (shelf = { records: new Map(), derived: new Map() }))
    return shelf
  }

  #apply([name, id, record]: Change) {
    const { records, derived } = this.#shelf(name)
    if (record) records.set(id, record)
    else records.delete(id)
    derived.clear()
  }

  #append(changes: Change[]) {
    if (changes.length > 0) appendFileSync(this.#file, `${JSON.stringify(changes)}\n`, { mode: 0o600 })
  }

  #load() {
    const lines = readFileSync(this.#file, 'utf8').split('\n')
    const isTorn = lines.pop() !== '' // what follows the last line feed was never answered
    const changes = lines.flatMap((line) => JSON.parse(line) as Change[])
    for (const change of changes) this.#apply(change)
    const kept = [...this.#shelves.values()].reduce((sum, { records }) => sum + records.size, 0)
    if (isTorn || changes.length > 2 * kept) this.compact()
  }
}
