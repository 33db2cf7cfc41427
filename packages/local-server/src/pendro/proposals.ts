/*
 * Takes a proposed task or deadline from its preview to the real entry. previewOf turns it into
 * the rows, inputs and items of a confirmation card, withInputs and withItems return changed
 * copies with what came back from that card, and carryOut makes the entries and words the reply.
 * Nothing is created before carryOut, which therefore looks up the case and the colleague again.
 */
import { formatIsoDate } from '@vandrel/shared'
import { cases } from '../cases/cases'
import type { Session } from '../core/session'
import { currentMembership } from '../core/tenants'
import { addOwnDeadline } from '../deadlines/reminders'
import type { Input } from '../http/input'
import { invalid } from '../http/refusal'
import { addTask, tellOfTask } from '../tasks/tasks'
import { plain, type Answer } from './answer'
import { tasksCards } from './workRules'

export const TITLE_LENGTH = 200

/** What Pendro would create. Only tasks come several at once. */
export interface Proposal {
  tool: 'create_task' | 'create_deadline'
  titles: string[]
  dueDate: string | null
  caseId: string | null
  /** A deadline for the person alone. */
  isReminder?: boolean
  /** The colleague who gets the tasks; else the person who asks. */
  assignee?: { id: string; name: string }
}

/** The members of a confirmation card that tell what would happen. */
export function previewOf({ tool, titles, dueDate, assignee }: Proposal) {
  const isDeadline = tool === 'create_deadline'
  const moreRows = [
    ...(assignee ? [{ label: 'Für', after: assignee.name }] : []),
    ...(dueDate ? [{ label: 'Fällig', after: formatIsoDate(dueDate) }] : []),
  ]
  const dayInput = {
    key: 'dueDate',
    label: 'Fällig am',
    value: dueDate ?? '',
    type: 'date',
    required: isDeadline,
  }
  const [title = ''] = titles
  if (titles.length > 1) {
    // The ids are positions in titles, which is how withItems finds them again. A list offers only
    // the day for correction, not its titles.
    const items = titles.map((label, at) => ({ id: String(at), label, selected: true }))
    return { title: `${titles.length} Aufgaben anlegen`, rows: moreRows, inputs: [dayInput], items }
  }
  return {
    title: isDeadline ? 'Frist eintragen' : 'Aufgabe anlegen',
    rows: [{ label: isDeadline ? 'Frist' : 'Aufgabe', after: title }, ...moreRows],
    inputs: [{ key: 'title', label: 'Titel', value: title, type: 'text', required: true }, dayInput],
  }
}

/** The proposal with what the person has corrected. */
export function withInputs(proposal: Proposal, inputs: Input): Proposal {
  // The card of a list has no title field, so a title sent for several tasks is ignored instead of
  // replacing them all.
  const isRenamed = inputs.has('title') && proposal.titles.length === 1
  return {
    ...proposal,
    ...(isRenamed && { titles: [inputs.text('title', { label: 'Der Titel', max: TITLE_LENGTH })] }),
    ...(inputs.has('dueDate') && { dueDate: inputs.date('dueDate') }),
  }
}

/** The proposal without the items that the person has unticked. */
export function withItems(proposal: Proposal, itemIds: readonly string[]): Proposal {
  // Of three titles, the ids "0" and "2" keep the first and the third. An id that fits no position
  // has no effect.
  const titles = proposal.titles.filter((_, at) => itemIds.includes(String(at)))
  if (titles.length === 0) throw invalid('items', 'Wähle mindestens einen Eintrag.')
  return { ...proposal, titles }
}

/** What Pendro says when it has done what it proposed. */
export type Report = Pick<Answer, 'text' | 'cards'>

export function carryOut(session: Session, proposal: Proposal): Report {
  const { tool, titles, dueDate, assignee, isReminder } = proposal
  // A case that this session can't find any more doesn't stop the entry: it is made without one.
  const caseId = cases(session).get(proposal.caseId)?.id ?? null
  const [title = ''] = titles
  if (tool === 'create_task') {
    const me = session.account.id
    // The colleague may have left between the proposal and the yes, so the membership is checked
    // at this moment.
    const assigneeId = assignee && currentMembership(session.server, session.tenant.id, assignee.id)?.userId
    if (assignee && !assigneeId)
      throw invalid('assignee', `${assignee.name} gehört nicht mehr zu Deiner Firma.`)
    // Whoever names themselves gets an ordinary task of their own: no requestedBy, and its card is
    // shown.
    const isGiven = !!assigneeId && assigneeId !== me
    const made = titles.map((one) =>
      addTask(session, {
        kind: 'custom',
        title: one,
        dueDate,
        caseId,
        assigneeId: assigneeId ?? me,
        ...(isGiven && { requestedBy: me }),
      }),
    )
    for (const task of made) tellOfTask(session, task)
    const what = made.length > 1 ? `${made.length} Aufgaben` : `die Aufgabe „${plain(title)}“`
    return {
      text: `Ich habe ${what}${isGiven ? ` für ${plain(assignee.name)}` : ''} angelegt.`,
      cards: isGiven ? [] : tasksCards(made, 'Neu angelegt'), // it stands in the colleague's list
    }
  }
  // A proposal may lack its day, and the card then asks for it. This stops a yes that still comes
  // without one.
  if (!dueDate) throw invalid('dueDate', 'Bitte wähl den Tag, an dem die Frist endet.')
  const kind = isReminder ? 'reminder' : 'custom'
  addOwnDeadline(session, { title, dueDate, kind, caseId })
  return { text: `Ich habe die Frist „${plain(title)}“ für den ${formatIsoDate(dueDate)} eingetragen.` }
}
