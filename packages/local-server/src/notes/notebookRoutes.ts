/*
 * Serves the notebooks, their sections and the order in which things are shown. Handlers look a
 * notebook up through the caller's session, check the right to change it, patch the record and
 * answer through `describe`, which turns the stored form into the one on the wire. Sections live
 * inside their notebook's record, so each change to one writes the whole list anew. The order of
 * notebooks is kept per person, while that of pages and sections is stored with them and thus the
 * same for all readers.
 */
import { randomUUID } from 'node:crypto'
import type { Notebook } from '@vandrel/shared/wire/notes'
import { cases } from '../cases/cases'
import { together, userTable, type Session } from '../core/session'
import type { Api } from '../core/subject'
import { accounts, currentMembership, isAdminRole } from '../core/tenants'
import { groups } from '../groups/groups'
import { Input, readInput } from '../http/input'
import { forbidden, invalid, notFound } from '../http/refusal'
import {
  addNotebook,
  colorAt,
  mayWriteIn,
  nameFor,
  notebooks,
  ownNotebook,
  writableNotebook,
  type Share,
  type StoredNotebook,
} from './notebooks'
import { pages, writablePage } from './pages'

const NAME = { label: 'Der Name', max: 80 }
const ORDER_MAX = 5000

/** Everyone sorts the notebooks for themselves; one record per person. */
const orders = userTable<{ id: string; ids: string[] }>('notebookOrder')

/** In the order of `ids`; what they don't name follows as it stood. */
function inOrder<Item extends { id: string }>(items: readonly Item[], ids: readonly string[]) {
  // Unnamed items share the place `ids.length`, and the sort is stable. With items a, b, c, d and
  // ids c, a the places are 1, 2, 0, 2, which gives c, a, b, d.
  const place = ({ id }: Item) => (ids.includes(id) ? ids.indexOf(id) : ids.length)
  return items.toSorted((a, b) => place(a) - place(b))
}

/**
 * Undefined when the target is gone or this session can't see it. `describe` then leaves the share
 * out of its answer, while `readShares` refuses the whole list.
 */
function nameOf(session: Session, { kind, id }: Share): string | undefined {
  if (kind === 'group') return groups(session).get(id)?.name
  if (kind === 'case') return cases(session).get(id)?.name
  // An account alone isn't enough: whoever has no current membership in this firm gets no name,
  // and so can't be given a share.
  return currentMembership(session.server, session.tenant.id, id)
    ? accounts(session.server).get(id)?.name
    : undefined
}

function describe(session: Session, notebook: StoredNotebook): Notebook {
  const { isDeleted: _isDeleted, shares, ...shown } = notebook
  return {
    ...shown,
    name: nameFor(session, notebook),
    shares: shares.flatMap((share) => {
      const name = nameOf(session, share)
      return name ? { ...share, name } : []
    }),
    isOwner: notebook.ownerId === session.account.id,
    canWrite: mayWriteIn(session, notebook.id),
    pageCount: pages(session)
      .where('notebookId', notebook.id)
      .filter(({ deletedAt }) => !deletedAt).length,
  }
}

function readShares(session: Session, { values: { shares = [] } }: Input): Share[] {
  // A missing list counts as an empty one, so a notebook can be set to shared before anybody is
  // chosen.
  if (!Array.isArray(shares) || shares.length > 200) throw invalid('shares', 'Die Liste ist ungültig.')
  return shares.map((given) => {
    // Wrapped as a field, so that an entry of the list goes through the same checks as a request
    // body.
    const entry = new Input({ given }).part('given')
    const share = {
      kind: entry.oneOf('kind', ['user', 'group', 'case']),
      id: entry.text('id'),
      canWrite: entry.flag('canWrite'),
    }
    if (!nameOf(session, share))
      throw invalid('shares', 'Eine der Personen, Gruppen oder eines der Projekte gibt es nicht mehr.')
    return share
  })
}

export function notebookRoutes(api: Api) {
  api.get('/notebooks', (c) => {
    const { session } = c.var
    // Notebooks in the trash count too: whoever has deleted their last one isn't handed a new one
    // each time the list is loaded.
    const hasHadOne = notebooks(session).where('ownerId', session.account.id).length > 0
    if (!hasHadOne && session.role !== 'guest') ownNotebook(session)
    const shown = notebooks(session).where('isDeleted', false)
    // The first one opens by itself: what is written there unasked must not be read by all.
    const ownFirst = shown.filter(({ visibility }) => visibility === 'private').slice(0, 1)
    // A stored order wins, even if it puts the private notebook last. Notebooks added since then
    // aren't in it and follow at the end.
    const all = inOrder(shown, orders(session).get(session.account.id)?.ids ?? ownFirst.map(({ id }) => id))
    return c.json(all.map((notebook) => describe(session, notebook)))
  })

  api.post('/notebooks', async (c) => {
    const { session } = c.var
    return c.json(describe(session, addNotebook(session, (await readInput(c)).text('name', NAME))), 201)
  })

  api.patch('/notebooks/:id', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    // `require` sees only what the caller has access to, so the administrator role helps with a
    // notebook that is shared with them, not with a stranger's private one.
    const { id, ownerId } = notebooks(session).require(c.req.param('id'))
    if (ownerId !== session.account.id && !isAdminRole(session.role)) throw forbidden()
    // False when the field wasn't sent, which makes the spread below add nothing.
    const visibility = input.has('visibility') && input.oneOf('visibility', ['private', 'team', 'shared'])
    // `accessTo` lets the owner alone into a private notebook, so an administrator would shut
    // themselves out with this very change.
    if (visibility === 'private' && ownerId !== session.account.id)
      throw forbidden('Für sich allein behalten kann ein Notizbuch nur, wem es gehört.')
    // The shares are replaced as a whole along with the visibility: private and team empty them,
    // shared takes the list that was sent. Shares sent without a visibility are ignored.
    const changed = notebooks(session).patch(id, {
      ...(input.has('name') && { name: input.text('name', NAME) }),
      ...(visibility && { visibility, shares: visibility === 'shared' ? readShares(session, input) : [] }),
    })
    return c.json(describe(session, changed))
  })

  api.delete('/notebooks/:id', (c) => {
    const { session } = c.var
    const { id, ownerId } = notebooks(session).require(c.req.param('id'))
    // Stricter than renaming: here the administrator role doesn't help.
    if (ownerId !== session.account.id) throw forbidden()
    together(session, () => {
      const now = new Date().toISOString()
      // A page that was already in the trash keeps its earlier time; the others get the same one.
      for (const page of pages(session).where('notebookId', id))
        pages(session).patch(page.id, { deletedAt: page.deletedAt ?? now })
      notebooks(session).patch(id, { isDeleted: true })
    })
    return c.body(null, 204)
  })

  api.post('/notebooks/:id/sections', async (c) => {
    const { session } = c.var
    const name = (await readInput(c)).text('name', NAME)
    const { id, sections } = writableNotebook(session, c.req.param('id'))
    const section = { id: randomUUID(), name, color: colorAt(sections.length + 1) }
    notebooks(session).patch(id, { sections: [...sections, section] })
    return c.json(section, 201)
  })

  api.patch('/note-sections/:id', async (c) => {
    const { session } = c.var
    const name = (await readInput(c)).text('name', NAME)
    const { notebook, section } = writableSection(session, c.req.param('id'))
    const renamed = { ...section, name }
    // Comparing by identity works because `section` was taken from this very `notebook` object; a
    // section looked up anew might not be the same object.
    notebooks(session).patch(notebook.id, {
      sections: notebook.sections.map((one) => (one === section ? renamed : one)),
    })
    return c.json(renamed)
  })

  api.delete('/note-sections/:id', (c) => {
    const { session } = c.var
    const { notebook, section } = writableSection(session, c.req.param('id'))
    together(session, () => {
      // The pages stay in the notebook and merely lose their section, so that none points to one
      // that is gone.
      for (const { id } of pages(session).where('sectionId', section.id))
        pages(session).patch(id, { sectionId: null })
      notebooks(session).patch(notebook.id, { sections: notebook.sections.filter((one) => one !== section) })
    })
    return c.body(null, 204)
  })

  api.post('/notes/reorder', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const kind = input.oneOf('kind', ['notes', 'notebooks', 'sections'])
    together(session, () => REORDER[kind](session, input.texts('ids', ORDER_MAX)))
    return c.body(null, 204)
  })
}

function writableSection(session: Session, sectionId: string) {
  // Searches what the caller can see, and only then asks for the right to write: a section in a
  // hidden notebook is reported as missing, one in a notebook open for reading as forbidden.
  const holder = notebooks(session).find(({ sections }) => sections.some(({ id }) => id === sectionId))
  if (!holder) throw notFound('Diesen Abschnitt gibt es nicht mehr.')
  const notebook = writableNotebook(session, holder.id)
  return { notebook, section: notebook.sections.find(({ id }) => id === sectionId)! }
}

/**
 * One way to store an order for each `kind` that the reorder route accepts; the keys must match
 * the list it checks against.
 */
const REORDER = {
  // Replaces the person's earlier order. Ids that belong to no shown notebook do no harm, as
  // `inOrder` looks up the items and not the ids.
  notebooks: (session: Session, ids: string[]) => orders(session).put({ id: session.account.id, ids }),
  /** Only the pages that were shown are named: they swap places, and the others keep theirs. */
  notes(session: Session, ids: string[]) {
    // Pages A, B, C with sort 10, 20, 30 and ids C, A: the places are 10 and 30, so C gets 10, A
    // gets 30 and B stays at 20. All pages are checked for write access before the first is
    // patched, so a refusal leaves the order as it was.
    const places = ids.map((id) => writablePage(session, id).sort).sort((a, b) => a - b)
    ids.forEach((id, at) => pages(session).patch(id, { sort: places[at]! }))
  },
  sections(session: Session, ids: string[]) {
    // The first id decides which notebook is sorted; sections of it that aren't named move behind
    // the named ones.
    const { notebook } = writableSection(session, ids[0] ?? '')
    notebooks(session).patch(notebook.id, { sections: inOrder(notebook.sections, ids) })
  },
}
