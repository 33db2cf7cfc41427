import {
  appendFileSync,
  closeSync,
  existsSync,
  fsyncSync,
  openSync,
  readFileSync,
  renameSync,
  writeSync,
} from 'node:fs'

export interface StoredRecord {
  readonly id: string
}

type Change = [table: string, id: string, record: StoredRecord | null]

/**
 * All records in memory, every change in a journal file. One line of the journal holds what belongs
 * together, so a line torn by a crash takes nothing with it that was answered before.
 */
export class RecordStore<Tables> {
  readonly #file: string
  readonly #tables = new Map<string, Map<string, StoredRecord>>()
  #open: { changes: Change[]; undo: Change[] } | null = null

  constructor(file: string) {
    this.#file = file
    if (existsSync(file)) this.#read()
    this.#compact()
  }

  get<Name extends keyof Tables & string>(table: Name, id: string): Readonly<Tables[Name]> | undefined {
    return this.#table(table).get(id) as Tables[Name] | undefined
  }

  /** The records of a table in the order in which they were first written. */
  list<Name extends keyof Tables & string>(
    table: Name,
    matches: (record: Readonly<Tables[Name]>) => boolean = () => true,
  ): Readonly<Tables[Name]>[] {
    return ([...this.#table(table).values()] as Tables[Name][]).filter(matches)
  }

  find<Name extends keyof Tables & string>(
    table: Name,
    matches: (record: Readonly<Tables[Name]>) => boolean,
  ): Readonly<Tables[Name]> | undefined {
    for (const record of this.#table(table).values()) {
      if (matches(record as Tables[Name])) return record as Tables[Name]
    }
    return undefined
  }

  put<Name extends keyof Tables & string>(table: Name, record: Tables[Name] & StoredRecord): Tables[Name] {
    this.#change([table, record.id, record])
    return record
  }

  /** Lays the changes over a record that is there; a missing one is never created. */
  patch<Name extends keyof Tables & string>(
    table: Name,
    id: string,
    changes: Partial<Tables[Name]>,
  ): Tables[Name] | undefined {
    const before = this.#table(table).get(id)
    if (!before) return undefined
    const record = { ...before, ...changes, id }
    this.#change([table, id, record])
    return record as Tables[Name]
  }

  remove<Name extends keyof Tables & string>(table: Name, id: string): boolean {
    if (!this.#table(table).has(id)) return false
    this.#change([table, id, null])
    return true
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

  #table(name: string): Map<string, StoredRecord> {
    let table = this.#tables.get(name)
    if (!table) this.#tables.set(name, (table = new Map()))
    return table
  }

  #change(change: Change) {
    const [table, id] = change
    if (this.#open) {
      this.#open.undo.push([table, id, this.#table(table).get(id) ?? null])
      this.#open.changes.push(change)
    } else {
      this.#append([change])
    }
    this.#apply(change)
  }

  #apply([table, id, record]: Change) {
    if (record) this.#table(table).set(id, record)
    else this.#table(table).delete(id)
  }

  #append(changes: Change[]) {
    if (changes.length > 0) appendFileSync(this.#file, `${JSON.stringify(changes)}\n`, { mode: 0o600 })
  }

  #read() {
    const lines = readFileSync(this.#file, 'utf8').split('\n')
    lines.pop() // what follows the last line feed was never finished, so it was never answered
    for (const line of lines) for (const change of JSON.parse(line) as Change[]) this.#apply(change)
  }

  /** Replaces the journal by one line per record that still exists. */
  #compact() {
    const draft = `${this.#file}.new`
    const handle = openSync(draft, 'w', 0o600)
    for (const [table, records] of this.#tables) {
      for (const [id, record] of records) writeSync(handle, `${JSON.stringify([[table, id, record]])}\n`)
    }
    fsyncSync(handle)
    closeSync(handle)
    renameSync(draft, this.#file)
  }
}
