/*
 * Keeps what apps have proposed to a user until that user confirms or dismisses it. Confirming
 * turns the proposal into a task or a letter draft, dismissing just removes it.
 */
import { markdownToDoc, normalizeEditorDoc } from '@vandrel/shared'
import type { AppProposal } from '@vandrel/shared/wire/connect'
import { together, userTable, type Session } from '../core/session'
import type { Api } from '../core/subject'
import { addEditorDoc } from '../editor/editorDocs'
import { addTask } from '../tasks/tasks'

interface StoredProposal extends Omit<AppProposal, 'kind'> {
  kind: 'task' | 'draft'
  /** The text of a draft, as Markdown. */
  text?: string
}

export const proposals = userTable<StoredProposal>('appProposals', {
  missing: 'Diesen Vorschlag gibt es nicht mehr.',
})

function carryOut(session: Session, { kind, title, detail, dueDate = null, text = '' }: StoredProposal) {
  if (kind === 'task') {
    addTask(session, {
      kind: 'custom',
      title,
      detail: detail ?? '',
      dueDate,
      assigneeId: session.account.id,
    })
  } else {
    // The Markdown of a draft becomes editor content here, when it is confirmed; a draft without
    // text gives a document made from ''.
    const content = normalizeEditorDoc(markdownToDoc(text))
    addEditorDoc(session, { title, kind: 'letter', content, meta: {}, caseId: null })
  }
}

export function proposalRoutes(api: Api) {
  api.get('/connect/proposals', (c) => {
    const items = proposals(c.var.session).list()
    // The text of a draft is left out of the list, as AppProposal is all that is shown.
    return c.json({ items: items.map(({ text: _text, ...shown }) => shown satisfies AppProposal) })
  })
  api.post('/connect/proposals/:id/confirm', (c) => {
    const { session } = c.var
    const proposal = proposals(session).require(c.req.param('id'))
    // The proposal was read beforehand, so it can still be carried out after its removal. A second
    // confirmation stops at require and creates nothing twice.
    together(session, () => {
      proposals(session).remove(proposal.id)
      carryOut(session, proposal)
    })
    return c.body(null, 204)
  })
  api.post('/connect/proposals/:id/dismiss', (c) => {
    const { session } = c.var
    proposals(session).remove(proposals(session).require(c.req.param('id')).id)
    return c.body(null, 204)
  })
}
