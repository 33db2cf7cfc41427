/*
 * Keeps the planned jobs and turns each run into a question to Pendro, whose answer lands in a
 * conversation. runDueSchedules picks jobs by nextRunAt, moves that time on and starts runAndTell
 * in the background. That calls runSchedule, which builds the text with requestOf and writes the
 * outcome back to the job, and then notifies the planner. Called directly, runSchedule sends no
 * notification and leaves nextRunAt as it was.
 */
import { cutText } from '@vandrel/shared'
import type { Schedule } from '@vandrel/shared/wire/schedules'
import { findAction } from '../actions/library'
import { fillAction } from '../actions/fillAction'
import { automationSettings } from '../automations/settings'
import { addQuestion, conversations, keepAnswer, startConversation } from '../conversations/conversations'
import { inBackground } from '../core/background'
import { firmTable, sessionIn, staff, type Firm, type Session } from '../core/session'
import { Refusal } from '../http/refusal'
import { notify } from '../notifications/notifications'
import type { FromPack } from '../packs/packs'
import { answerQuestion } from '../pendro/answerQuestion'
import { nextRun } from './cadence'

export interface StoredSchedule extends FromPack, Omit<Schedule, 'readAloud' | 'prompt' | 'inputs'> {
  prompt: string | null
  inputs: Record<string, string>
  readAloud: boolean
  /** Who planned it: its answers go to them. */
  ownerId: string
  /** Of the last hundred runs. */
  runTimes: string[]
}

export const schedules = firmTable<StoredSchedule>('schedules', {
  missing: 'Diesen Auftrag gibt es nicht mehr.',
  visibleTo: staff,
})

async function requestOf(
  session: Session,
  { actionId, inputs, prompt, ownerId }: StoredSchedule,
): Promise<string> {
  if (!actionId) return prompt ?? ''
  // An action may be its author's alone, and a colleague runs the job for once.
  const planner = sessionIn(session, ownerId) ?? session
  const action = await findAction(planner, actionId)
  if (!action) throw new Refusal(409, 'action_missing', 'Die Aktion dieses Auftrags gibt es nicht mehr.')
  // The job's own prompt is added below the action's, with an empty line between; a null prompt
  // drops out and leaves no gap.
  return [fillAction(session, action, inputs).prompt, prompt].filter(Boolean).join('\n\n')
}

/** Asks Pendro as this person, and keeps the answer in the job's own conversation. */
export async function runSchedule(session: Session, schedule: StoredSchedule) {
  const lastRunAt = new Date().toISOString()
  // Worked out before the attempt and saved on both outcomes, so failed runs count too. With 100
  // times stored, the oldest falls off.
  const ran = { lastRunAt, runTimes: [...schedule.runTimes, lastRunAt].slice(-100) }
  try {
    const text = await requestOf(session, schedule)
    const conversation =
      conversations(session).find(({ scheduleId }) => scheduleId === schedule.id) ??
      startConversation(session, { text, pendroId: schedule.pendroId }, schedule.name)
    // Arguments are evaluated in order, so the question is added to the conversation before Pendro
    // is asked.
    const answer = keepAnswer(
      session,
      addQuestion(session, conversation.id, { text }),
      answerQuestion(session, { text, pendroId: schedule.pendroId }),
    )
    // The scheduleId is what the lookup above searches for, so the next run continues this
    // conversation instead of starting another.
    conversations(session).patch(conversation.id, { scheduleId: schedule.id, unread: true })
    schedules(session).patch(schedule.id, { ...ran, lastStatus: 'ok', lastError: null })
    return { text: answer.content, conversationId: conversation.id }
  } catch (error) {
    // A Refusal carries a message meant for people; other errors are replaced by a general
    // sentence.
    const lastError = error instanceof Refusal ? error.message : 'Das hat leider nicht geklappt.'
    schedules(session).patch(schedule.id, { ...ran, lastStatus: 'error', lastError })
    throw error
  }
}

/** Runs what has come due, for the people who planned it. What was missed while the server stood still runs once. */
export function runDueSchedules(firm: Firm) {
  if (automationSettings(firm).paused) return
  const now = new Date().toISOString()
  // Both times come from toISOString, in UTC and of equal length, so comparing them as strings
  // orders them by time.
  const due = schedules(firm)
    .list()
    .filter(({ enabled, nextRunAt }) => enabled && nextRunAt !== null && nextRunAt <= now)
  for (const schedule of due) {
    const session = sessionIn(firm, schedule.ownerId)
    // The next time is set before the run starts, so a slow run is not picked up again at the next
    // check. It counts from now: a daily job that missed three days runs once.
    schedules(firm).patch(
      schedule.id,
      session ? { nextRunAt: nextRun(schedule.cadence) } : { ...WITHOUT_OWNER, lastRunAt: now },
    )
    if (session) void inBackground(firm.server, `Auftrag ${schedule.id}`, () => runAndTell(session, schedule))
  }
}

/** Whoever switches it on again takes it over. */
const WITHOUT_OWNER = {
  enabled: false,
  nextRunAt: null,
  lastStatus: 'error',
  lastError: 'Wer das geplant hat, ist nicht mehr da. Schalte es ein, dann läuft es für Dich.',
} as const

async function runAndTell(session: Session, schedule: StoredSchedule) {
  const report = (body: string, href: string) =>
    notify(session, schedule.ownerId, {
      kind: 'schedule',
      title: schedule.name,
      body: cutText(body, 300),
      href,
    })
  try {
    const { text, conversationId } = await runSchedule(session, schedule)
    // "Es sind **40 €** [2]." becomes "Es sind 40 €."
    const plainText = text.replaceAll('**', '').replace(/ \[\d+\]/g, '') // a notification shows marks as they are
    report(plainText, `/c/${conversationId}${schedule.readAloud ? '?vorlesen=1' : ''}`)
  } catch (error) {
    // The error ends here, since nobody waits for a background run; runSchedule has already noted
    // it on the job.
    if (!(error instanceof Refusal)) console.error(error)
    report('Der Auftrag ist nicht durchgelaufen.', '/zeitplan')
  }
}
