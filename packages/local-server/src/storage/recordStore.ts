import { appendFileSync, readFileSync, renameSync, rmSync, truncateSync, writeFileSync } from 'node:fs'
import { isStorageFull } from './storageFull'

export interface StoredRecord {
  readonly id: string
}

/** Added to the journal's name for the lines that couldn't be read. */
export const DAMAGED = '.damaged'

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
  /** The journal's length in bytes, up to the end of its last whole line. */
  #size = 0
  #open: { changes: Change[]; undo: Change[] } | null = null

  constructor(file: string) {
    this.#file = file
    appendFileSync(file, '', { mode: 0o600 }) // a journal that can't be written is found out now
    this.#load()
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

  /** Replaces the journal by one line per record that still exists, if there is room for that. */
  compact() {
    const lines = [...this.#shelves].flatMap(([shelf, { records }]) =>
      [...records].map(([id, record]) => `${JSON.stringify([[shelf, id, record]])}\n`),
    )
    const journal = Buffer.from(lines.join(''))
    const draft = `${this.#file}.new`
    try {
      writeFileSync(draft, journal, { mode: 0o600, flush: true })
    } catch (error) {
      rmSync(draft, { force: true })
      if (isStorageFull(error)) return
      throw error
    }
    renameSync(draft, this.#file)
    this.#size = journal.length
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
    if (changes.length === 0) return
    const line = Buffer.from(`${JSON.stringify(changes)}\n`)
    try {
      appendFileSync(this.#file, line)
      this.#size += line.length
    } catch (error) {
      truncateSync(this.#file, this.#size) // else the next line would join the half that was written
      throw error
    }
  }

  #load() {
    const journal = readFileSync(this.#file)
    this.#size = journal.lastIndexOf('\n') + 1
    if (this.#size < journal.length) truncateSync(this.#file, this.#size) // a torn line was never answered
    const lines = journal.toString('utf8', 0, this.#size).split('\n').slice(0, -1)
    const damaged: string[] = []
    const changes = lines.flatMap((line) => {
      try {
        return JSON.parse(line) as Change[]
      } catch {
        damaged.push(line)
        return []
      }
    })
    for (const change of changes) this.#apply(change)
    if (damaged.length > 0) this.#putAside(damaged)
    const kept = [...this.#shelves.values()].reduce((sum, { records }) => sum + records.size, 0)
    if (damaged.length > 0 || changes.length > 2 * kept) this.compact()
  }

  #putAside(lines: string[]) {
    const file = `${this.#file}${DAMAGED}`
    appendFileSync(file, `${lines.join('\n')}\n`, { mode: 0o600 })
    console.error(
      `Unlesbare Zeilen der Daten: ${lines.length}. Sie liegen jetzt in ${file}, der Rest ist geladen.`,
    )
  }
}
