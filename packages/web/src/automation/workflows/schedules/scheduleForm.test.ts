/*
 * Follows a scheduled job from stored record to form, through validation, and back to the body
 * that is sent. The cases turn on where a value comes from: the form itself, the default of the
 * chosen action, or a job that somebody else has changed meanwhile.
 */
import type { LibraryAction } from '@vandrel/shared/wire/actions'
import type { Schedule } from '@vandrel/shared/wire/schedules'
import { describe, expect, it } from 'vitest'
import {
  changedSchedule,
  hasErrors,
  newScheduleForm,
  scheduleBodyFrom,
  scheduleFormOf,
  validateScheduleForm,
} from './scheduleForm'

/**
 * Holds just what the form code reads, hence the cast. The photo is required on purpose:
 * `scheduledInputs` leaves it out, so it must not count as missing.
 */
const action = {
  id: 'umsatz',
  title: 'Umsatz zeigen',
  inputs: [
    { kind: 'period', key: 'zeitraum', label: 'Zeitraum', required: true, default: 'letzter-monat' },
    { kind: 'text', key: 'worauf', label: 'Worauf achten', required: false },
    { kind: 'photo', key: 'foto', label: 'Foto', required: true },
  ],
} as unknown as LibraryAction

it('leaves the request of a renamed job as a colleague has changed it meanwhile', () => {
  const cadence = { kind: 'daily', time: '07:00' }
  const [asking, acting] = [
    { name: 'Früh', prompt: 'Was steht an?', cadence },
    { name: 'Früh', actionId: 'umsatz', cadence },
  ] as Schedule[]
  // Tried in both directions. Only the name differs from the opened job, so mode, request, action
  // and inputs have to come from `now` together; a mixture could pair the mode of one job with the
  // request of the other.
  for (const [opened, now] of [
    [asking!, acting!],
    [acting!, asking!],
  ] as const)
    expect(changedSchedule(opened, { ...scheduleFormOf(opened), name: 'Morgens' }, now, [])).toEqual({
      ...scheduleFormOf(now),
      name: 'Morgens',
    })
})

describe('a job with an action', () => {
  const form = newScheduleForm(action.id)

  it('takes the name and the defaults of the action, and asks for no photo', () => {
    // The form has no name of its own, which is allowed because the title of the action steps in.
    expect(hasErrors(validateScheduleForm(form, action))).toBe(false)
    // `worauf` has neither a value nor a default, and blank values are left out of the body.
    expect(scheduleBodyFrom(form, action)).toMatchObject({
      name: 'Umsatz zeigen',
      actionId: 'umsatz',
      inputs: { zeitraum: 'letzter-monat' },
    })
  })

  it('misses a required value that was emptied', () => {
    // An empty string isn't nullish, so `??` keeps it and the default doesn't return.
    const emptied = { ...form, inputs: { zeitraum: '' } }
    expect(validateScheduleForm(emptied, action).inputs).toEqual({ zeitraum: 'Zeitraum fehlt.' })
  })

  it('stays that job while the list of actions is out of reach', () => {
    const stored = scheduleFormOf({
      id: 's1',
      name: 'Umsatz',
      actionId: 'umsatz',
      inputs: { zeitraum: 'heute' },
      cadence: { kind: 'monthly', time: '09:00', day: 31 },
      pendroId: 'p1',
      enabled: true,
      nextRunAt: null,
      lastRunAt: null,
      lastStatus: null,
      lastError: null,
    })
    // Without the action's record the stored inputs are sent as they are. Day 31 stays because the
    // job is monthly, while the weekday that the form fills in is dropped.
    expect(scheduleBodyFrom({ ...stored, time: '10:15' }, undefined)).toEqual({
      name: 'Umsatz',
      actionId: 'umsatz',
      inputs: { zeitraum: 'heute' },
      cadence: { kind: 'monthly', time: '10:15', day: 31 },
      pendroId: 'p1',
      enabled: true,
      readAloud: false,
    })
  })
})

it.each([
  ['without a name', { prompt: 'Was ist offen?' }, 'name', 'Bitte gib dem Auftrag einen Namen.'],
  ['without a request', { name: 'Bericht', prompt: ' ' }, 'prompt', 'Was soll Vandrel tun?'],
  [
    'with too long a request',
    { name: 'Bericht', prompt: 'x'.repeat(2001) },
    'prompt',
    'Höchstens 2.000 Zeichen.',
  ],
  ['without an action', { name: 'Bericht', mode: 'action' }, 'action', 'Bitte wähle eine Aktion.'],
  ['at no time of day', { name: 'Bericht', prompt: 'Los', time: '24:00' }, 'time', 'Uhrzeit als HH:MM.'],
] as const)('refuses a job %s', (_case, values, field, message) => {
  // Each case is laid over a fresh form and breaks one rule only, so the exact comparison also
  // shows that no other field complains. 2001 characters are one too many, and 24:00 is no time of
  // day.
  const errors = validateScheduleForm({ ...newScheduleForm(), ...values }, undefined)
  expect(errors).toEqual({ [field]: message, inputs: {} })
})
