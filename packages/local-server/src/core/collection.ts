import type { MiddlewareHandler } from 'hono'
import type { UserRole } from '@vandrel/shared/wire/session'
import { readInput, type Input } from '../http/input'
import { forbidden, invalid } from '../http/refusal'
import type { Rows } from '../storage/rows'
import type { Session } from './session'
import type { Api, SignedIn } from './subject'

/** What the collection itself keeps of every record. */
export interface Kept {
  id: string
  createdAt: string
  updatedAt: string
  /** Raised by every change. */
  version: number
}

interface CollectionRules<Row extends Kept> {
  /** A `firmTable` for what the firm shares, a `userTable` for what is one person's. */
  table: (session: Session) => Rows<Row>
  /** The members that the client may write, each with its value in a new record. */
  defaults: Omit<Row, keyof Kept>
  /** The record as it travels. */
  describe: (row: Row, session: Session) => object
  /** Who may add, change and delete; without it, everyone who may write. */
  writers?: UserRole[]
  /** Answers the list as `items` of an object instead of a bare list. */
  wrapped?: boolean
  /** Gives the values to write in place of the client's, or refuses them. `before` is absent for a new record. */
  check?: (values: Partial<Row>, before?: Readonly<Row>) => Partial<Row>
}

/** List, read, add, change and delete for records that need no rules of their own. */
export function collectionRoutes<Row extends Kept>(api: Api, path: string, rules: CollectionRules<Row>) {
  const { table, defaults, describe, writers, wrapped, check = (values) => values } = rules
  const requireWriter: MiddlewareHandler<SignedIn> = async (c, next) => {
    if (writers && !writers.includes(c.var.session.role)) throw forbidden()
    await next()
  }

  api.get(path, (c) => {
    const { session } = c.var
    const items = table(session)
      .list()
      .map((row) => describe(row, session))
    return c.json(wrapped ? { items } : items)
  })

  api.post(path, requireWriter, async (c) => {
    const { session } = c.var
    const given = check({ ...defaults, ...readValues(await readInput(c), defaults) } as Partial<Row>)
    const values = { ...given, ...newlyKept() }
    return c.json(describe(table(session).add(values as unknown as Omit<Row, 'id'>), session), 201)
  })

  api.get(`${path}/:id`, (c) => {
    const { session } = c.var
    return c.json(describe(table(session).require(c.req.param('id')), session))
  })

  api.on(['PATCH', 'PUT'], `${path}/:id`, requireWriter, async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const before = table(session).require(c.req.param('id'))
    const changes = {
      ...check(readValues(input, defaults) as Partial<Row>, before),
      version: before.version + 1,
      updatedAt: new Date().toISOString(),
    }
    return c.json(describe(table(session).patch(before.id, changes), session))
  })

  api.delete(`${path}/:id`, requireWriter, (c) => {
    const rows = table(c.var.session)
    rows.remove(rows.require(c.req.param('id')).id)
    return c.body(null, 204)
  })
}

/** The collection's own members of a record made now. */
export function newlyKept(): Omit<Kept, 'id'> {
  const now = new Date().toISOString()
  return { createdAt: now, updatedAt: now, version: 1 }
}

const kindOf = (value: unknown) => (value === null ? 'null' : Array.isArray(value) ? 'list' : typeof value)

/** A value must be of its default's kind; where that is null, anything goes. */
function readValues(input: Input, defaults: object) {
  const given = Object.entries(defaults).filter(([key]) => input.has(key))
  const wrong = given.find(([key, first]) => first !== null && kindOf(first) !== kindOf(input.values[key]))
  if (wrong) throw invalid(wrong[0], 'Eine Angabe ist ungültig.')
  return Object.fromEntries(given.map(([key]) => [key, input.values[key]]))
}
