import { formatEur, type Tone } from '@vandrel/shared'
import type { Deadline, Task } from '@vandrel/shared/wire/tasks'
import type { FocusHint } from '@vandrel/shared/wire/today'
import {
  daysUntil,
  deadlineBookPath,
  deadlineKindMeta,
  dueInfo,
  dueLabel,
  overdueSince,
} from '@/stores/tasks/deadlineRules'
import { isOpenAction, sortTasks, taskActionsFor, taskKindMeta } from '@/stores/tasks/taskRules'

export interface NowAction {
  id: string
  label: string
  /** A path or an anchor that is followed in place of acting. */
  to?: string
}

/** One row of what needs the user now: a task, a deadline, or a hint of the server. */
export interface NowItem {
  key: string
  source: 'task' | 'deadline' | 'hint'
  /** The id of the task or deadline. */
  refId: string | null
  icon: string
  tone: Tone
  title: string
  meta: string | null
  to: string | null
  primary: NowAction | null
  more: NowAction[]
  /** Its own deadline, and those folded into it. */
  deadlineIds: string[]
  /** Lower comes first. */
  rank: number
  docId: string | null
  /** Of a deadline: the words about its day. */
  hint: string | null
  /** Of a deadline: what a task says that stands for it, too. */
  reminder?: string | null
}

export const FOCUS_KIND_META: Readonly<Record<FocusHint['kind'], { tone: Tone; icon: string }>> = {
  overdue: { tone: 'rose', icon: 'triangle-exclamation' },
  approval: { tone: 'yellow', icon: 'hourglass-half' },
  skonto: { tone: 'green', icon: 'percent' },
  task: { tone: 'violet', icon: 'list-check' },
  deadline: { tone: 'yellow', icon: 'clock' },
  review: { tone: 'teal', icon: 'magnifying-glass' },
  appointment: { tone: 'blue', icon: 'calendar-day' },
  bank: { tone: 'teal', icon: 'building-columns' },
}

export const FINISH_DEADLINE: NowAction = { id: 'deadline-done', label: 'Erledigt' }

const ENDS_TODAY = 'heute fällig'
const ENDS_TOMORROW = 'morgen fällig'
const RANK = { overdue: 0, today: 1, tomorrow: 2, hint: 3, later: 4 }

export function urgencyRank(days: number | null | undefined): number {
  if (days == null) return RANK.later
  return days < 0 ? RANK.overdue : days === 0 ? RANK.today : days === 1 ? RANK.tomorrow : RANK.later
}

/** Joins what there is to say, each thing once. */
export function joinMeta(parts: readonly (string | null | undefined | false)[]): string | null {
  const said = new Map<string, string>()
  for (const part of parts) if (part && !said.has(part.toLowerCase())) said.set(part.toLowerCase(), part)
  return [...said.values()].join(' · ') || null
}

const documentLink = (id: string) => `/dokument/${id}`
const openDocument = (id: string): NowAction => ({ id: 'open', label: 'Öffnen', to: documentLink(id) })

export function deadlineIdOfHint({ id, kind }: FocusHint): string | null {
  const isAboutDeadline = kind === 'skonto' || kind === 'deadline'
  return (isAboutDeadline && /:(.+)/.exec(id)?.[1]) || null
}

export const documentIdOfLink = ({ to }: FocusHint) => /^\/dokument\/([^?#]+)/.exec(to ?? '')?.[1] ?? null

type RowActions = Pick<NowItem, 'primary' | 'more'>

export function deadlineRowActions(
  deadline: Deadline | undefined,
  docId: string | null,
  canWrite: boolean,
): RowActions {
  const book = deadline && deadlineBookPath(deadline)
  const finish =
    deadline && canWrite ? [book ? { id: 'book', label: 'Fristenbuch', to: book } : FINISH_DEADLINE] : []
  return docId ? { primary: openDocument(docId), more: finish } : { primary: finish[0] ?? null, more: [] }
}

export function taskRowActions(task: Task, canWrite: boolean): RowActions {
  const { document } = task
  const kept = taskActionsFor(task).filter(({ id }) => (isOpenAction(id) ? document : canWrite))
  const actions = kept.map(({ id, label }): NowAction =>
    isOpenAction(id) && document ? { id, label, to: documentLink(document.id) } : { id, label },
  )
  const recommended = actions[kept.findIndex(({ primary }) => primary)]
  const primary = recommended ?? actions[0] ?? (document ? openDocument(document.id) : null)
  return { primary, more: actions.filter((action) => action !== primary) }
}

/** "Kündigung: heute fällig" */
const reminderOf = (deadline: Deadline | undefined, dayWords: string) =>
  deadline ? `${deadlineKindMeta(deadline.kind).label}: ${dayWords}` : dayWords

function deadlineRow(id: string, deadline: Deadline | undefined, docId: string | null, canWrite: boolean) {
  return {
    key: `deadline:${id}`,
    source: 'deadline' as const,
    refId: id,
    deadlineIds: [id],
    docId,
    ...deadlineRowActions(deadline, docId, canWrite),
  }
}

/** Everybody has its row. Without the name, two would do it, or each would leave it to the other. */
const colleagueOn = (deadline: Deadline | undefined, userId: string | undefined) =>
  deadline?.owner && deadline.owner.id !== userId && `Zuständig: ${deadline.owner.name}`

export function overdueDeadlineItem(
  deadline: Deadline,
  canWrite: boolean,
  now: Date,
  userId?: string,
): NowItem {
  const { id, title, dueDate, amount, document, caseName, note } = deadline
  return {
    ...deadlineRow(id, deadline, document?.id ?? null, canWrite),
    ...FOCUS_KIND_META.overdue,
    title,
    meta: joinMeta([
      overdueSince(daysUntil(dueDate, now)),
      colleagueOn(deadline, userId),
      amount != null && formatEur(amount),
      caseName,
      note,
    ]),
    to: document ? documentLink(document.id) : null,
    rank: RANK.overdue,
    hint: 'überfällig',
    reminder: reminderOf(deadline, 'überfällig'),
  }
}

/** `deadline` is missing when the overview doesn't list the one that the hint names. */
export function deadlineHintItem(
  hint: FocusHint,
  deadline: Deadline | undefined,
  canWrite: boolean,
  now: Date,
  userId?: string,
): NowItem {
  const docId = deadline?.document?.id ?? documentIdOfLink(hint)
  const isSkonto = hint.kind === 'skonto'
  const due = deadline && dueInfo(deadline.dueDate, now)
  const rank = Math.min(isSkonto ? RANK.today : RANK.tomorrow, urgencyRank(due?.days))
  // One that the calendar or the deadline book leads to may be far off.
  const dayWords = isSkonto ? null : due ? dueLabel(due) : ENDS_TOMORROW
  return {
    ...deadlineRow(deadlineIdOfHint(hint) ?? hint.id, deadline, docId, canWrite),
    ...FOCUS_KIND_META[hint.kind],
    title: hint.text,
    meta: joinMeta([hint.detail, colleagueOn(deadline, userId), deadline?.caseName, deadline?.note]),
    to: docId ? documentLink(docId) : hint.to || null,
    rank,
    hint: dayWords,
    reminder: dayWords ? reminderOf(deadline, dayWords) : hint.detail,
  }
}

export function plainHintItem({ id, kind, text, detail, to }: FocusHint): NowItem {
  return {
    key: `hint:${id}`,
    source: 'hint',
    refId: null,
    ...FOCUS_KIND_META[kind],
    title: text,
    meta: detail || null,
    to: to || null,
    primary: to ? { id: 'open', label: kind === 'review' ? 'Prüfen' : 'Ansehen', to } : null,
    more: [],
    deadlineIds: [],
    rank: RANK.hint,
    docId: null,
    hint: null,
  }
}

export function taskNowItem(task: Task, canWrite: boolean, now: Date): NowItem {
  const { id, title, detail, dueDate, document } = task
  const { icon, tone } = taskKindMeta(task.kind)
  const due = dueDate ? dueInfo(dueDate, now) : null
  return {
    key: `task:${id}`,
    source: 'task',
    refId: id,
    icon,
    tone: due?.overdue ? 'rose' : tone,
    title,
    meta: joinMeta([due && dueLabel(due), detail || document?.title]),
    to: document ? documentLink(document.id) : null,
    ...taskRowActions(task, canWrite),
    deadlineIds: [],
    rank: urgencyRank(due?.days),
    docId: document?.id ?? null,
    hint: null,
  }
}

/** Lets the task of the same document stand for a deadline, too, and say what is due. False when there is none. */
function foldInto(taskRows: readonly NowItem[], deadline: NowItem): boolean {
  const { docId, rank, deadlineIds, hint, reminder } = deadline
  const row = docId ? taskRows.find((one) => one.docId === docId) : undefined
  if (!row) return false
  row.rank = Math.min(row.rank, rank)
  if (!row.hint || hint === ENDS_TODAY) row.hint = hint
  row.deadlineIds.push(...deadlineIds)
  if (rank === RANK.overdue) row.tone = 'rose'
  const said = row.meta?.split(' · ').filter((part) => part !== hint) ?? []
  row.meta = joinMeta([reminder, ...said])
  return true
}

interface NowInput {
  tasks: readonly Task[]
  deadlines: readonly Deadline[]
  focus: readonly FocusHint[]
  /** How many documents wait for a review. */
  needsReview?: number
  canWrite: boolean
  userId?: string
  now?: Date
}

/** Everything that needs the user, the most urgent first. */
export function buildNowItems({
  tasks,
  deadlines,
  focus,
  needsReview = 1,
  canWrite,
  userId,
  now = new Date(),
}: NowInput): NowItem[] {
  const deadlineRows = deadlines
    .filter(({ status, dueDate }) => status === 'open' && daysUntil(dueDate, now) < 0)
    .sort((a, b) => a.dueDate.localeCompare(b.dueDate))
    .map((deadline) => overdueDeadlineItem(deadline, canWrite, now, userId))
  const hintRows: NowItem[] = []
  const reviewTasks = tasks.filter(({ kind, document }) => kind === 'review' && document)

  for (const hint of focus) {
    const deadlineId = deadlineIdOfHint(hint)
    if (deadlineId) {
      const deadline = deadlines.find(({ id }) => id === deadlineId)
      const isFinished = deadline && deadline.status !== 'open'
      const hasRow = deadlineRows.some(({ refId }) => refId === deadlineId)
      if (!isFinished && !hasRow) deadlineRows.push(deadlineHintItem(hint, deadline, canWrite, now, userId))
    } else if (hint.kind === 'bank' || (hint.kind === 'review' && reviewTasks.length < needsReview)) {
      hintRows.push(plainHintItem(hint))
    }
  }

  // Papers to look at some day come last: those of an imported folder would hide what colleagues ask for.
  const canWait = ({ kind, dueDate }: Task) => Number(kind === 'review' && !dueDate)
  const taskRows = sortTasks(tasks)
    .sort((one, other) => canWait(one) - canWait(other))
    .map((task) => taskNowItem(task, canWrite, now))
  const ownRows = deadlineRows.filter((row) => !foldInto(taskRows, row))
  return [...ownRows, ...hintRows, ...taskRows].sort((a, b) => a.rank - b.rank)
}

const FIRST_ROWS = 5

/**
 * Also each deadline that ends today or tomorrow: five unpaid bills must not hide an appeal, which the screen's list of
 * deadlines leaves out as shown here.
 */
export const shownAtFirst = (items: readonly NowItem[]) =>
  items.filter(({ hint }, at) => at < FIRST_ROWS || hint === ENDS_TODAY || hint === ENDS_TOMORROW)
