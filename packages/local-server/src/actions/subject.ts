import { isRecord, type ActionDef } from '@vandrel/shared'
import type { ActionDetail, ActionLibrary, LibraryAction } from '@vandrel/shared/wire/actions'
import type { Call, Subject } from '../core/subject'
import { readInput } from '../http/input'
import { readPage } from '../http/page'
import { notFound } from '../http/refusal'
import { fillAction } from './fillAction'
import { findAction, libraryOf } from './library'

/** The flags by which the library can be asked: `?offline=true`. */
const FILTERS = ['offline', 'schedulable', 'hidden'] as const
const MOST_ACTIONS = 1000

/** This server learns no habits. It suggests first what its Pendro can do without a language model. */
const UNDERSTOOD = [
  'was-braucht-mich',
  'fristen-woche',
  'dokument-finden',
  'aufgabe-anlegen',
  'foto-ablegen',
  'erinnerung-anlegen',
  'ueberfaellig',
  'datei-ablegen',
]

export default {
  guestsMayWrite: ['/actions/:id/run'],

  routes(api) {
    api.get('/actions', async (c) => {
      const { actions } = await libraryOf(c.var.session)
      const first = UNDERSTOOD.flatMap((wanted) => actions.filter(({ id }) => id === wanted))
      const { items } = readPage(c, [...new Set([...first, ...actions])], { limit: 8 })
      return c.json({ items: items.map(describe) })
    })

    api.get('/actions/library', async (c) => {
      const { actions, branches } = await libraryOf(c.var.session)
      const query = c.req.query()
      const wanted = actions
        .map(describe)
        .filter((action) => FILTERS.every((flag) => !query[flag] || query[flag] === String(action[flag])))
      const { items } = readPage(c, wanted, { limit: MOST_ACTIONS, maxLimit: MOST_ACTIONS })
      return c.json({ items, branches } satisfies ActionLibrary)
    })

    api.get('/actions/:id', async (c) => {
      const action = await requireAction(c)
      return c.json({ ...describe(action), prompt: action.prompt, basedOn: null } satisfies ActionDetail)
    })

    api.post('/actions/:id/run', async (c) => {
      const { inputs } = (await readInput(c)).values
      return c.json(fillAction(c.var.session, await requireAction(c), isRecord(inputs) ? inputs : {}))
    })
  },
} satisfies Subject

async function requireAction(c: Call) {
  const action = await findAction(c.var.session, c.req.param('id'))
  if (!action) throw notFound('Diese Aktion gibt es nicht.')
  return action
}

function describe(action: ActionDef): LibraryAction {
  const { prompt: _prompt, roles: _roles, jobs: _jobs, when: _when, scope: _scope, ...listed } = action
  return { ...listed, favorite: false, hidden: false, custom: false, editable: false, shared: false, uses: 0 }
}
