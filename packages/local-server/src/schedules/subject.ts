/*
 * Offers the planned jobs over HTTP, has due ones started through everyMinute and fills in
 * examples for a demo. Creating a job and changing more than its switch go through readSchedule,
 * which checks the input, and nextRunOf, which derives the next run from the result. Stored jobs
 * leave through describe, so the list of run times and the owner's id stay on the server. Changing
 * and deleting go through findOwn first, while reading and running do not.
 */
import type { Schedule, ScheduleCadence } from '@vandrel/shared/wire/schedules'
import { findAction } from '../actions/library'
import { everyMinute } from '../core/everyMinute'
import type { Session } from '../core/session'
import type { Subject } from '../core/subject'
import { readInput, type Input } from '../http/input'
import { forbidden, invalid } from '../http/refusal'
import { hasNoOtherOwner } from '../people/colleagues'
import { nextRun } from './cadence'
import { runDueSchedules, runSchedule, schedules, type StoredSchedule } from './schedules'

const HOUR_MS = 3_600_000

/**
 * Takes ownerId and runTimes out of the answer and says instead whether this person may change the
 * job.
 */
const describe = (
  session: Session,
  { ownerId, runTimes: _runTimes, ...schedule }: StoredSchedule,
): Schedule => ({ ...schedule, canEdit: hasNoOtherOwner(session, ownerId) })

/** A job runs with the rights of who planned it, so nobody else says what it asks. */
function findOwn(session: Session, id: string) {
  const schedule = schedules(session).require(id)
  if (!hasNoOtherOwner(session, schedule.ownerId))
    throw forbidden('Diesen Auftrag kann nur ändern, wer ihn geplant hat.')
  return schedule
}

export default {
  routes(api) {
    api.get('/schedules', (c) => {
      const { session } = c.var
      return c.json(
        schedules(session)
          .list()
          .map((schedule) => describe(session, schedule)),
      )
    })
    api.get('/schedules/:id', (c) =>
      c.json(describe(c.var.session, schedules(c.var.session).require(c.req.param('id')))),
    )

    api.post('/schedules', async (c) => {
      const { session } = c.var
      const values = await readSchedule(session, await readInput(c))
      const added = schedules(session).add({
        ...values,
        nextRunAt: nextRunOf(values),
        lastRunAt: null,
        lastStatus: null,
        lastError: null,
        ownerId: session.account.id,
        runTimes: [],
      })
      return c.json(describe(session, added), 201)
    })

    api.patch('/schedules/:id', async (c) => {
      const { session } = c.var
      const schedule = findOwn(session, c.req.param('id'))
      const input = await readInput(c)
      // A body of just { enabled: true } flips the switch and keeps the rest as stored. Any
      // further field makes it a full edit, for which readSchedule wants the whole job.
      const onlySwitched = input.has('enabled') && Object.keys(input.values).length === 1
      // Switching skips readSchedule, so a job can still be switched off when its action can no
      // longer be planned.
      const values = onlySwitched
        ? { ...schedule, enabled: input.flag('enabled') }
        : await readSchedule(session, input)
      // Whoever saves becomes the owner. For the planner nothing changes; a job whose planner has
      // left passes to this person, and later runs use their session. The next run is counted anew
      // from now.
      const changes = { ...values, nextRunAt: nextRunOf(values), ownerId: session.account.id }
      return c.json(describe(session, schedules(session).patch(schedule.id, changes)))
    })

    api.delete('/schedules/:id', (c) => {
      const { session } = c.var
      schedules(session).remove(findOwn(session, c.req.param('id')).id)
      return c.body(null, 204)
    })

    // Asks for no ownership: a colleague who can see the job may run it, with their own session.
    // The planned time stays, and errors are passed on to the caller.
    api.post('/schedules/:id/run', async (c) =>
      c.json(await runSchedule(c.var.session, schedules(c.var.session).require(c.req.param('id')))),
    )
  },

  resume: (server) => everyMinute(server, runDueSchedules),

  demoAfter: ['documents', 'tasks'],
  addDemo({ owner }) {
    const ago = (hours: number) => new Date(Date.now() - hours * HOUR_MS).toISOString()
    const plan = (
      name: string,
      cadence: ScheduleCadence,
      details: Partial<StoredSchedule> & Pick<StoredSchedule, 'prompt'>,
    ) => {
      // The details come last, so the third example can be switched off despite the default.
      const values = { enabled: true, cadence, ...details }
      // The history is built from lastRunAt so that the two agree. nextRunAt stands after the
      // spread, so it is derived from the final switch and cadence.
      schedules(owner).add({
        name,
        actionId: null,
        inputs: {},
        pendroId: null,
        readAloud: false,
        lastRunAt: null,
        lastStatus: null,
        lastError: null,
        ownerId: owner.account.id,
        runTimes: details.lastRunAt ? [details.lastRunAt] : [],
        ...values,
        nextRunAt: nextRunOf(values),
      })
    }
    plan(
      'Morgenbericht',
      { kind: 'weekdays', time: '07:00' },
      { prompt: 'Was braucht mich heute?', readAloud: true, lastRunAt: ago(20), lastStatus: 'ok' },
    )
    plan(
      'Offene Rechnungen',
      { kind: 'weekly', time: '09:00', weekday: 1 },
      { prompt: 'Welche Rechnungen sind offen?', lastRunAt: ago(90), lastStatus: 'ok' },
    )
    plan(
      'Holzpreise vergleichen',
      { kind: 'monthly', time: '08:00', day: 1 },
      { prompt: 'Was haben wir im letzten Monat für Holz ausgegeben?', enabled: false },
    )
  },
} satisfies Subject

/**
 * A job switched off has no next run, so times that pass meanwhile are not made up for when it is
 * switched on again.
 */
const nextRunOf = ({ enabled, cadence }: Pick<Schedule, 'enabled' | 'cadence'>) =>
  enabled ? nextRun(cadence) : null

async function readSchedule(session: Session, input: Input) {
  const actionId = input.optionalText('actionId')
  const values = input.part('inputs')
  // The keys of the inputs are free, but each value has to be a text of at most 2000 characters.
  const schedule = {
    name: input.text('name', { label: 'Der Name', max: 120 }),
    prompt: input.optionalText('prompt', { label: 'Der Auftrag', max: 2000 }),
    actionId,
    inputs: Object.fromEntries(
      Object.keys(values.values).map((key) => [key, values.text(key, { max: 2000 })]),
    ),
    cadence: readCadence(input.part('cadence')),
    pendroId: input.optionalText('pendroId'),
    enabled: input.flag('enabled'),
    readAloud: input.flag('readAloud'),
  }
  // With an action the prompt is optional, an addition to it; without one it is all there is to
  // ask.
  if (!actionId && !schedule.prompt) throw invalid('prompt', 'Der Auftrag fehlt.')
  // An action this person cannot find is refused in the same way as one that cannot be planned.
  if (actionId && !(await findAction(session, actionId))?.schedulable)
    throw invalid('actionId', 'Diese Aktion lässt sich nicht einplanen.')
  return schedule
}

function readCadence(input: Input): ScheduleCadence {
  const kind = input.oneOf('kind', ['daily', 'weekdays', 'weekly', 'monthly'])
  const time = input.text('time', { label: 'Die Uhrzeit' })
  // Two digits are required because the time is later put into an ISO timestamp: "07:30" passes,
  // "7:30" and "24:00" do not.
  if (!/^([01]\d|2[0-3]):[0-5]\d$/.test(time)) throw invalid('time', 'Die Uhrzeit ist ungültig.')
  // Reads the raw value, so the text "7" is refused where the number 7 is accepted, and so is a
  // missing day.
  const dayOf = (name: string, last: number) => {
    const day = input.values[name]
    if (!Number.isInteger(day) || Number(day) < 1 || Number(day) > last)
      throw invalid(name, 'Der Tag ist ungültig.')
    return Number(day)
  }
  // Just the day that fits the kind is read: a weekday sent along with a daily job is neither
  // checked nor kept. Weekday 7 is Sunday.
  return {
    kind,
    time,
    ...(kind === 'weekly' && { weekday: dayOf('weekday', 7) }),
    ...(kind === 'monthly' && { day: dayOf('day', 31) }),
  }
}
