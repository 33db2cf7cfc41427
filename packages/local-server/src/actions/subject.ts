import { PACK_LABELS, type ActionDef } from '@vandrel/shared'
import type { ActionDetail, ActionLibrary, LibraryAction } from '@vandrel/shared/wire/actions'
import type { Firm } from '../core/session'
import type { Subject } from '../core/subject'
import { readPage } from '../http/page'
import { notFound } from '../http/refusal'
import { appliedPackIds } from '../packs/packs'

/** The flags by which the library can be asked: `?offline=true`. */
const FILTERS = ['offline', 'schedulable', 'hidden'] as const
const MOST_ACTIONS = 1000

export default {
  routes(api) {
    /** This server learns no habits, so it suggests the library's first. */
    api.get('/actions', async (c) => {
      const { actions } = await libraryOf(c.var.session)
      return c.json({ items: readPage(c, actions, { limit: 8 }).items.map(describe) })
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
      const action = (await libraryOf(c.var.session)).actions.find(({ id }) => id === c.req.param('id'))
      if (!action) throw notFound('Diese Aktion gibt es nicht.')
      return c.json({ ...describe(action), prompt: action.prompt, basedOn: null } satisfies ActionDetail)
    })
  },
} satisfies Subject

/** The actions of the firm's packs, then the general ones; one that two packs share stands once. */
async function libraryOf(firm: Firm) {
  const { ACTIONS_BY_PACK, GENERAL_ACTIONS } = await import('@vandrel/shared/actions')
  const packs = appliedPackIds(firm)
  const offered = [...packs.flatMap((id) => ACTIONS_BY_PACK[id]), ...GENERAL_ACTIONS]
  return {
    actions: [...new Map(offered.map((action) => [action.id, action])).values()],
    branches: packs.map((id) => ({ id, label: PACK_LABELS[id], count: ACTIONS_BY_PACK[id].length })),
  }
}

function describe(action: ActionDef): LibraryAction {
  const { prompt: _prompt, roles: _roles, jobs: _jobs, when: _when, scope: _scope, ...listed } = action
  return { ...listed, favorite: false, hidden: false, custom: false, editable: false, shared: false, uses: 0 }
}
