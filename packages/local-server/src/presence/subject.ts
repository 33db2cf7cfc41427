/*
 * Tells who is working in a document or form and who holds the lock on a block. Clients send
 * heartbeats; each one replaces the sender's own row in a map held per server, and colleagues are
 * told only if the visible state changed. Rows expire when heartbeats stay away, so a lost client
 * gives up its lock without saying goodbye.
 */
import { COLLAB_INTERVAL_MS } from '@vandrel/shared'
import type { EditPresence } from '@vandrel/shared/wire/presence'
import { perServer } from '../core/server'
import type { Session } from '../core/session'
import type { Subject } from '../core/subject'
import { editorDocs } from '../editor/editorDocs'
import { forms } from '../forms/forms'
import { readInput } from '../http/input'
import { tellFirm } from '../team/realtime'

/**
 * seenAt stays on the server; if it reached presenceOf, every heartbeat would look like a change.
 */
type Visitor = EditPresence['editors'][number] & { holdsLock: boolean; seenAt: number }

/** Two heartbeats may be lost. */
const GONE_AFTER_MS = 3 * COLLAB_INTERVAL_MS

/** Who is in which document or form, by target. In memory only: after a restart the next heartbeats fill it. */
const visitorsOf = perServer(() => new Map<string, Visitor[]>())

/**
 * A target reads like "form:ID"; any other kind is looked up among the editor documents.
 */
function recordsFor(session: Session, target: string) {
  const [kind, id] = target.split(':')
  return { id, records: (kind === 'form' ? forms : editorDocs)(session) }
}

function canOpen(session: Session, target: string) {
  const { id, records } = recordsFor(session, target)
  return !!records.get(id)
}

/** Those who are still there; 404 for a target that the person can't open. */
function visitorsAt(session: Session, target: string): Visitor[] {
  const { id, records } = recordsFor(session, target)
  // Comes before the map is read, so nobody learns who is in something they can't open.
  records.require(id)
  return (
    visitorsOf(session.server)
      .get(target)
      ?.filter(({ seenAt }) => Date.now() - seenAt < GONE_AFTER_MS) ?? []
  )
}

const presenceOf = (target: string, visitors: Visitor[]): EditPresence => ({
  target,
  editors: visitors.map(({ userId, name, since, block }) => ({ userId, name, since, block })),
  locks: visitors.flatMap(({ userId, name, block, holdsLock }) =>
    holdsLock && block ? { block, userId, name } : [],
  ),
})

export default {
  guestsMayWrite: ['/collab'],

  routes(api) {
    api.get('/collab/:target', (c) => {
      const target = c.req.param('target')
      return c.json(presenceOf(target, visitorsAt(c.var.session, target)))
    })

    api.post('/collab/:target/heartbeat', async (c) => {
      const { session } = c.var
      const { id: userId, name } = session.account
      const target = c.req.param('target')
      const input = await readInput(c)
      // Nothing is awaited from here until the map is written, so two heartbeats can't both take
      // the same lock.
      const before = visitorsAt(session, target)
      const others = before.filter((visitor) => visitor.userId !== userId)

      const block = input.optionalText('block', { max: 120 })
      // Guests appear as visitors but never hold a lock.
      const wantsLock = block !== null && input.values.lock === true && session.role !== 'guest'
      const holder = wantsLock ? others.find((other) => other.holdsLock && other.block === block) : undefined
      // Kept from the earlier heartbeat, so it tells when the visit began.
      const since = before.find((visitor) => visitor.userId === userId)?.since ?? new Date().toISOString()
      // The row is built anew each time: a heartbeat that doesn't ask for the lock again gives it
      // up.
      const own = { userId, name, since, block, holdsLock: wantsLock && !holder, seenAt: Date.now() }

      const isHere = input.values.leave !== true
      // In the same place as before, so that only a real change is told.
      const stay = before.map((visitor) => (visitor.userId === userId ? own : visitor))
      // Three cases: whoever leaves is dropped, a known visitor is replaced in place, and a new
      // one goes to the end.
      const visitors = !isHere ? others : others.length < before.length ? stay : [...others, own]
      const after = presenceOf(target, visitors)
      // Storing the filtered list also clears out those who have expired, and an empty target is
      // removed so that the map doesn't grow.
      if (visitors.length > 0) visitorsOf(session.server).set(target, visitors)
      else visitorsOf(session.server).delete(target)
      if (JSON.stringify(after) !== JSON.stringify(presenceOf(target, before))) {
        // Asked for each colleague, since access to the target may differ.
        tellFirm(session, (colleague) =>
          canOpen(colleague, target) ? { type: 'edit_presence', ...after } : null,
        )
      }
      // The sender stays present in the block and learns who holds it.
      const denied = holder ? { block, name: holder.name } : null
      return c.json({ ...after, denied } satisfies EditPresence)
    })
  },
} satisfies Subject
