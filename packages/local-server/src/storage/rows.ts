import { randomUUID } from 'node:crypto'
import { notFound } from '../http/refusal'
import type { RecordStore, StoredRecord } from './recordStore'

interface RowsOptions<Row> {
  /** The sentence for an id that leads nowhere. */
  missing?: string
  /** Records that fail this test don't exist for the caller. */
  isVisible?: (row: Row) => boolean
}

/** The records of one table, as far as the caller may see them. Records are replaced, never changed. */
export class Rows<Row extends StoredRecord> {
  readonly #store: RecordStore
  readonly #shelf: string
  readonly #missing: string | undefined
  readonly isVisible: (row: Row) => boolean

  constructor(store: RecordStore, shelf: string, { missing, isVisible = () => true }: RowsOptions<Row> = {}) {
    this.#store = store
    this.#shelf = shelf
    this.#missing = missing
    this.isVisible = isVisible
  }

  get(id: string | null | undefined): Readonly<Row> | undefined {
    const row = id ? this.#all().get(id) : undefined
    return row && this.isVisible(row) ? row : undefined
  }

  /** Refuses with 404 when there is none. */
  require(id: string | null | undefined): Readonly<Row> {
    const row = this.get(id)
    if (!row) throw notFound(this.#missing)
    return row
  }

  /** In the order in which they were first written. */
  list(matches: (row: Readonly<Row>) => boolean = () => true): Readonly<Row>[] {
    return [...this.#all().values()].filter((row) => matches(row) && this.isVisible(row))
  }

  find(matches: (row: Readonly<Row>) => boolean): Readonly<Row> | undefined {
    for (const row of this.#all().values()) if (matches(row) && this.isVisible(row)) return row
    return undefined
  }

  /** Like `list` for one member's value, but by an index: for questions asked once per row of a long list. */
  where<Key extends keyof Row>(key: Key, value: Row[Key]): Readonly<Row>[] {
    const index = this.#store.derive(this.#shelf, key, () => {
      const groups = new Map<unknown, Row[]>()
      for (const row of this.#all().values()) {
        if (!groups.get(row[key])?.push(row)) groups.set(row[key], [row])
      }
      return groups
    })
    return index.get(value)?.filter(this.isVisible) ?? []
  }

  /** The order is remembered for this very `compare` function until the table changes. */
  sorted(compare: (a: Row, b: Row) => number): Readonly<Row>[] {
    return this.#store
      .derive(this.#shelf, compare, () => [...this.#all().values()].sort(compare))
      .filter(this.isVisible)
  }

  /** Writes a new record under a new id. */
  add(values: Omit<Row, 'id'>): Readonly<Row> {
    return this.put({ ...values, id: randomUUID() } as Row)
  }

  /** Writes a record under an id of the caller's choice. */
  put(row: Row): Readonly<Row> {
    this.#store.write(this.#shelf, row.id, row)
    return row
  }

  /** Lays the changes over the record as it is now; refuses with 404 when it is gone. */
  patch(id: string, changes: Partial<Row>): Readonly<Row> {
    return this.put({ ...this.require(id), ...changes, id })
  }

  remove(id: string) {
    if (this.get(id)) this.#store.write(this.#shelf, id, null)
  }

  #all() {
    return this.#store.read(this.#shelf) as ReadonlyMap<string, Row>
  }
}
