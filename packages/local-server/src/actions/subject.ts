/*
 * Answers the requests about actions: suggestions, the filtered library, creating, changing and
 * deleting own ones, marking and running. Routes that take an id and a body look the action up
 * before they read the body, so a refusal there ends the request with nothing stored. Changes and
 * deletions go through requireOwn, which also asks mayEdit, while marks and runs need only
 * requireAction.
 */
import { isRecord } from '@vandrel/shared'
import type { ActionLibrary } from '@vandrel/shared/wire/actions'
import type { Session } from '../core/session'
import type { Subject } from '../core/subject'
import { readInput } from '../http/input'
import { readPage } from '../http/page'
import { forbidden } from '../http/refusal'
import { countUse, mark, marksOf } from './actionMarks'
import { addDemoActions } from './demoActions'
import { fillAction } from './fillAction'
import { describeAction, libraryOf, listAction, requireAction } from './library'
import { addOwnAction, mayEdit, ownActions, readOwnAction } from './ownActions'
import { suggestActions } from './suggestActions'

/** The flags by which the library can be asked: `?offline=true`. */
const FILTERS = ['offline', 'schedulable', 'hidden'] as const
/**
 * Serves as both the default and the upper bound of a library page, so a client that names no
 * limit gets as large a page as it could ask for.
 */
const MOST_ACTIONS = 1000

/**
 * The guard in app.ts reads these paths as patterns in which `:id` stands for one segment: a guest
 * may post to /actions/abc/run, but not to /actions or /actions/abc.
 */
export default {
  guestsMayWrite: ['/actions/:id/run', '/actions/:id/favorite', '/actions/:id/hidden'],

  routes(api) {
    api.get('/actions', async (c) => {
      const { items } = readPage(c, await suggestActions(c.var.session), { limit: 8 })
      return c.json({ items })
    })

    api.get('/actions/library', async (c) => {
      const { session } = c.var
      const { actions, branches } = await libraryOf(session)
      const query = c.req.query()
      // A flag that is missing or empty in the query filters nothing. Values are compared as text,
      // so `offline=false` keeps those whose flag is false, and several flags must all match.
      const wanted = actions
        .map((action) => listAction(session, action))
        .filter((action) => FILTERS.every((flag) => !query[flag] || query[flag] === String(action[flag])))
      const { items } = readPage(c, wanted, { limit: MOST_ACTIONS, maxLimit: MOST_ACTIONS })
      return c.json({ items, branches } satisfies ActionLibrary)
    })

    api.post('/actions', async (c) => {
      const { id } = addOwnAction(c.var.session, readOwnAction(await readInput(c)))
      return c.json(await describeAction(c.var.session, id), 201)
    })

    api.get('/actions/:id', async (c) => c.json(await describeAction(c.var.session, c.req.param('id'))))

    api.put('/actions/:id', async (c) => {
      const { session } = c.var
      const { id } = requireOwn(session, c.req.param('id'))
      const input = await readInput(c)
      // A body of `{ shared }` alone patches that one field. With a further key the joined text
      // differs, such as 'shared,title', and the whole action is read anew.
      const isSharingOnly = Object.keys(input.values).join() === 'shared'
      ownActions(session).patch(id, isSharingOnly ? { shared: input.flag('shared') } : readOwnAction(input))
      return c.json(await describeAction(session, id))
    })

    api.delete('/actions/:id', (c) => {
      ownActions(c.var.session).remove(requireOwn(c.var.session, c.req.param('id')).id)
      return c.body(null, 204)
    })

    api.post('/actions/:id/favorite', async (c) => {
      const { id } = await requireAction(c.var.session, c.req.param('id'))
      const input = await readInput(c)
      // Without the field the mark is toggled, so sending the same request twice undoes it; with
      // the field a repeat changes nothing.
      const wanted = input.has('favorite') ? input.flag('favorite') : !marksOf(c.var.session, id).favorite
      return c.json({ favorite: mark(c.var.session, id, { favorite: wanted }).favorite })
    })

    api.post('/actions/:id/hidden', async (c) => {
      const { id } = await requireAction(c.var.session, c.req.param('id'))
      const input = await readInput(c)
      const wanted = input.has('hidden') ? input.flag('hidden') : !marksOf(c.var.session, id).hidden
      // Hiding also takes the favorite mark away, and showing the action again does not bring it
      // back.
      const changes = wanted ? { hidden: true, favorite: false } : { hidden: false }
      return c.json({ hidden: mark(c.var.session, id, changes).hidden })
    })

    api.post('/actions/:id/run', async (c) => {
      const { session } = c.var
      const action = await requireAction(session, c.req.param('id'))
      const { inputs } = (await readInput(c)).values
      const result = fillAction(session, action, isRecord(inputs) ? inputs : {})
      // Counted only after filling has succeeded: an error thrown there leaves the number of uses
      // as it was.
      countUse(session, action.id)
      return c.json(result)
    })
  },

  addDemo: addDemoActions,
} satisfies Subject

function requireOwn(session: Session, id: string) {
  const action = ownActions(session).require(id)
  if (!mayEdit(session, action)) throw forbidden('Diese Aktion kann nur ändern, wer sie angelegt hat.')
  return action
}
