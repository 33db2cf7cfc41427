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
}

/** List, read, add, change and delete for records that need no rules of their own. */
export function collectionRoutes<Row extends Kept>(api: Api, path: string, rules: CollectionRules<Row>) {
  const { table, defaults, describe, writers, wrapped } = rules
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
    const values = { ...defaults, ...readValues(await readInput(c), defaults), ...newlyKept() }
    return c.json(describe(table(session).add(values as Omit<Row, 'id'>), session), 201)
  })

  api.get(`${path}/:id`, (c) => {
    const { session } = c.var
    return c.json(describe(table(session).require(c.req.param('id')), session))
  })

  api.on(['PATCH', 'PUT'], `${path}/:id`, requireWriter, async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const { id, version } = table(session).require(c.req.param('id'))
    const changes = {
      ...readValues(input, defaults),
      version: version + 1,
      updatedAt: new Date().toISOString(),
    }
    return c.json(describe(table(session).patch(id, changes as Partial<Row>), session))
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
