import { randomUUID } from 'node:crypto'
import { Hono, type Context } from 'hono'
import { requireAdmin, type SignedIn } from '../accounts/session'
import { readInput } from '../http/input'
import { notFound } from '../http/refusal'
import type { Server } from '../server'

/** A record of a subject that needs no rules of its own: the server keeps what the client sends. */
export interface Thing {
  id: string
  tenantId: string
  kind: string
  createdAt: string
  values: Record<string, unknown>
}

interface CollectionRules {
  /** Answers the list as `items` of an object instead of a bare list. */
  wrapped?: boolean
  /** What a new record has before the client's values are laid over it. */
  defaults?: Record<string, unknown>
  /** Only administrators may change it. */
  adminWrites?: boolean
}

/** List, read, write and delete for the records of one kind. */
export function collectionRoutes({ records }: Server, kind: string, rules: CollectionRules = {}) {
  const routes = new Hono<SignedIn>()
  const { wrapped = false, defaults = {}, adminWrites = false } = rules
  if (adminWrites) {
    routes.use(async (c, next) => (c.req.method === 'GET' ? next() : requireAdmin(c, next)))
  }

  const find = (c: Context<SignedIn>) => {
    const thing = records.get('things', c.req.param('id') ?? '')
    if (thing?.kind !== kind || thing.tenantId !== c.var.session.tenant.id) throw notFound()
    return thing
  }

  routes.get('/', (c) => {
    const tenantId = c.var.session.tenant.id
    const items = records
      .list('things', (one) => one.kind === kind && one.tenantId === tenantId)
      .map(describe)
    return c.json(wrapped ? { items } : items)
  })

  routes.post('/', async (c) => {
    const { values } = await readInput(c)
    const thing = records.put('things', {
      id: randomUUID(),
      tenantId: c.var.session.tenant.id,
      kind,
      createdAt: new Date().toISOString(),
      values: { ...defaults, ...values },
    })
    return c.json(describe(thing), 201)
  })

  routes.get('/:id', (c) => c.json(describe(find(c))))

  routes.on(['PATCH', 'PUT'], '/:id', async (c) => {
    const thing = find(c)
    const { values } = await readInput(c)
    return c.json(describe(records.patch('things', thing.id, { values: { ...thing.values, ...values } })!))
  })

  routes.delete('/:id', (c) => {
    records.remove('things', find(c).id)
    return c.body(null, 204)
  })

  return routes
}

const describe = ({ id, createdAt, values }: Thing) => ({ ...values, id, createdAt })
