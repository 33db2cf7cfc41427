import type { ActionInput } from '@vandrel/shared'
import type { LibraryAction } from '@vandrel/shared/wire/actions'
import type { Schedule, ScheduleBody, ScheduleCadence } from '@vandrel/shared/wire/schedules'
import { changedFields } from '@/platform/changedFields'
import { isTimeOfDay } from '@/platform/format'
import { mergedText } from '@/platform/mergedText'

export const SCHEDULE_LIMITS = { name: 120, prompt: 2000 }

/** What the editor works on. With an action, `prompt` holds what is to be added to it. */
export interface ScheduleForm {
  name: string
  mode: 'prompt' | 'action'
  prompt: string
  actionId: string
  inputs: Record<string, string>
  kind: ScheduleCadence['kind']
  time: string
  weekday: number
  day: number
  pendroId: string
  enabled: boolean
  readAloud: boolean
}

export const newScheduleForm = (presetActionId?: string | null): ScheduleForm => ({
  name: '',
  mode: presetActionId ? 'action' : 'prompt',
  prompt: '',
  actionId: presetActionId ?? '',
  inputs: {},
  kind: 'weekdays',
  time: '08:00',
  weekday: 1,
  day: 1,
  pendroId: '',
  enabled: true,
  readAloud: false,
})

export const scheduleFormOf = (schedule: Schedule): ScheduleForm => ({
  name: schedule.name,
  mode: schedule.actionId ? 'action' : 'prompt',
  prompt: schedule.prompt ?? '',
  actionId: schedule.actionId ?? '',
  inputs: { ...schedule.inputs },
  kind: schedule.cadence.kind,
  time: schedule.cadence.time,
  weekday: schedule.cadence.weekday ?? 1,
  day: schedule.cadence.day ?? 1,
  pendroId: schedule.pendroId ?? '',
  enabled: schedule.enabled,
  readAloud: schedule.readAloud ?? false,
})

/**
 * Jobs are saved as a whole: what was changed in the sheet is laid over the job as it is `now`. A request that was changed
 * on another device as well holds both. `tried` was sent since without an answer.
 */
export function changedSchedule(
  opened: Schedule,
  form: ScheduleForm,
  now: Schedule,
  tried: string[],
): ScheduleForm {
  const [before, present] = [scheduleFormOf(opened), scheduleFormOf(now)]
  const changes = changedFields(
    before,
    form,
    ['mode', 'prompt', 'actionId', 'inputs'],
    ['kind', 'time', 'weekday', 'day'],
  )
  if (changes.prompt !== undefined && form.mode === present.mode)
    changes.prompt = mergedText(form.prompt, present.prompt, before.prompt, tried)
  return { ...present, ...changes }
}

type ScheduleTemplate = Pick<ScheduleForm, 'name' | 'prompt' | 'kind' | 'time'> &
  Partial<Pick<ScheduleForm, 'weekday' | 'day' | 'readAloud'>>

export const SCHEDULE_TEMPLATES: readonly ScheduleTemplate[] = [
  {
    name: 'Morgenbericht',
    prompt: 'Was braucht mich heute? Fasse offene Aufgaben, Freigaben und Fristen kurz zusammen.',
    kind: 'weekdays',
    time: '08:00',
    readAloud: true,
  },
  {
    name: 'Offene Rechnungen',
    prompt:
      'Zeig mir die offenen Eingangsrechnungen mit Lieferant, Betrag und Fälligkeit und bilde die Summe.',
    kind: 'weekly',
    time: '09:00',
    weekday: 1,
  },
  {
    name: 'Fristen der Woche',
    prompt: 'Welche Fristen laufen diese Woche ab? Sortiert nach Datum.',
    kind: 'weekly',
    time: '07:30',
    weekday: 1,
  },
  {
    name: 'Auslaufende Verträge',
    prompt: 'Welche Verträge enden oder müssen in den nächsten 90 Tagen gekündigt werden?',
    kind: 'monthly',
    time: '09:00',
    day: 1,
  },
]

/** Files can't be kept for a job that runs while nobody is there. */
export const scheduledInputs = (action: LibraryAction | undefined): ActionInput[] =>
  (action?.inputs ?? []).filter(({ kind }) => kind !== 'photo' && kind !== 'file')

/** A text that was emptied stays empty; only an untouched field has its default. */
export const scheduledValue = ({ inputs }: ScheduleForm, { key, default: first = '' }: ActionInput) =>
  inputs[key] ?? first

export type ScheduleErrors = Partial<Record<'name' | 'prompt' | 'action' | 'time', string>> & {
  inputs: Record<string, string>
}

export function validateScheduleForm(form: ScheduleForm, action: LibraryAction | undefined): ScheduleErrors {
  const chosen = form.mode === 'action' ? action : undefined
  const errors: ScheduleErrors = { inputs: {} }
  if (!form.name.trim() && !chosen) errors.name = 'Bitte gib dem Auftrag einen Namen.'
  if (form.name.length > SCHEDULE_LIMITS.name) errors.name = 'Höchstens 120 Zeichen.'
  if (form.mode === 'prompt' && !form.prompt.trim()) errors.prompt = 'Was soll Vandrel tun?'
  if (form.prompt.length > SCHEDULE_LIMITS.prompt) errors.prompt = 'Höchstens 2.000 Zeichen.'
  if (form.mode === 'action' && !form.actionId) errors.action = 'Bitte wähle eine Aktion.'
  if (!isTimeOfDay(form.time)) errors.time = 'Uhrzeit als HH:MM.'
  for (const input of scheduledInputs(chosen)) {
    if (input.required && !scheduledValue(form, input).trim())
      errors.inputs[input.key] = `${input.label} fehlt.`
  }
  return errors
}

export const hasErrors = ({ inputs, ...fields }: ScheduleErrors) =>
  Object.keys(fields).length > 0 || Object.keys(inputs).length > 0

export const cadenceOf = ({ kind, time, weekday, day }: ScheduleForm): ScheduleCadence => ({
  kind,
  time,
  ...(kind === 'weekly' && { weekday }),
  ...(kind === 'monthly' && { day }),
})

/**
 * `action` is the record of the chosen action. Without it (its list could not be loaded, or it can no longer be
 * scheduled) the job keeps its action and the values stored for it: it never turns into an own request.
 */
export function scheduleBodyFrom(form: ScheduleForm, action: LibraryAction | undefined): ScheduleBody {
  const name = form.name.trim()
  const prompt = form.prompt.trim()
  const always = {
    cadence: cadenceOf(form),
    pendroId: form.pendroId || null,
    enabled: form.enabled,
    readAloud: form.readAloud,
  }
  if (form.mode === 'prompt') return { ...always, name, prompt, actionId: null, inputs: {} }

  const values = action
    ? scheduledInputs(action).map((input) => [input.key, scheduledValue(form, input)] as const)
    : Object.entries(form.inputs)
  return {
    ...always,
    name: name || (action?.title ?? ''),
    ...(prompt && { prompt }),
    actionId: form.actionId,
    inputs: Object.fromEntries(values.flatMap(([key, value]) => (value.trim() ? [[key, value.trim()]] : []))),
  }
}
