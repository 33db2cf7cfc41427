import {
  addDays,
  addMonths,
  DEADLINE_TRIGGER_LABELS,
  GERMAN_WEEKDAYS,
  holidayOn,
  isWeekend,
  proceduralDeadlineById,
  todayIso,
  weekdayDateText,
  weekdayOf,
  type DeadlineTrigger,
} from '@vandrel/shared'
import type { CalcStep, DeadlineCalcRequest, DeadlineCalcResult } from '@vandrel/shared/wire/law'

export interface ReckoningRules {
  /** Whose holidays count; `DE` for the nationwide ones only. */
  state: string
  /** How many days before the due day the Vorfrist lies, for deadlines of a month or more. */
  vorfristDays: number
}

const SHORT_VORFRIST_DAYS = 4

const TRIGGER_DAYS: Record<DeadlineTrigger, string> = {
  zustellung: 'Der Tag der Zustellung',
  verkuendung: 'Der Tag der Verkündung',
  zugang: 'Der Tag des Zugangs',
  bekanntgabe: 'Der Tag der Bekanntgabe',
  eingang: 'Der Tag des Eingangs',
  wegfall_hindernis: 'Der Tag, an dem das Hindernis wegfiel,',
}

const UNITS = {
  days: { one: 'Ein Tag', many: 'Tage', basis: '§ 188 Abs. 1 BGB', add: addDays },
  weeks: {
    one: 'Eine Woche',
    many: 'Wochen',
    basis: '§ 188 Abs. 2 BGB',
    add: (day: string, weeks: number) => addDays(day, 7 * weeks),
  },
  months: { one: 'Ein Monat', many: 'Monate', basis: '§ 188 Abs. 2 BGB', add: addMonths },
}
const NUMBERS = [
  '',
  '',
  'Zwei',
  'Drei',
  'Vier',
  'Fünf',
  'Sechs',
  'Sieben',
  'Acht',
  'Neun',
  'Zehn',
  'Elf',
  'Zwölf',
]

/** Why nobody works on a day; nothing on a working day. */
const dayOff = (day: string, state: string) =>
  holidayOn(day, state) ?? (isWeekend(day) ? GERMAN_WEEKDAYS[weekdayOf(day)] : undefined)

/** The day itself, else the next one after or before it on which people work. */
export function workdayFrom(day: string, state: string, direction: 1 | -1): string {
  let found = day
  while (dayOff(found, state)) found = addDays(found, direction)
  return found
}

/** The working day on which the work on a deadline has to begin; never before the event that started it. */
export function preDueDateOf(dueDate: string, triggerDate: string, rules: ReckoningRules): string {
  const days = dueDate >= addMonths(triggerDate, 1) ? rules.vorfristDays : SHORT_VORFRIST_DAYS
  const preDueDate = workdayFrom(addDays(dueDate, -days), rules.state, -1)
  return preDueDate < triggerDate ? triggerDate : preDueDate
}

/** Reckons a deadline as the law does, and tells every step of it. */
export function reckonDeadline(request: DeadlineCalcRequest, rules: ReckoningRules): DeadlineCalcResult {
  const { triggerKind, triggerDate, verkuendungDate } = request
  const rule = proceduralDeadlineById(request.ruleId ?? '')
  const abroad = request.abroad ? rule?.abroad : undefined
  const offset = abroad?.offset ?? rule?.offset ?? request.customOffset!
  const [[unit, count]] = Object.entries(offset) as [[keyof typeof UNITS, number]]
  const { one, many, basis, add } = UNITS[unit]
  const length = count === 1 ? one : `${NUMBERS[count] ?? count} ${many}`
  const steps: CalcStep[] = []

  // A judgment that is served late, or never, becomes final all the same.
  const latestStart =
    verkuendungDate && rule?.outerLimitMonths
      ? addMonths(verkuendungDate, rule.outerLimitMonths)
      : triggerDate
  const start = latestStart < triggerDate ? latestStart : triggerDate
  if (start === triggerDate) {
    steps.push({ text: `${TRIGGER_DAYS[triggerKind]} zählt nicht mit`, basis: '§ 187 Abs. 1 BGB' })
  } else {
    const text = `Fünf Monate nach der Verkündung läuft die Frist auch ohne Zustellung: ab ${weekdayDateText(start)}`
    steps.push({ text, basis: rule!.basis })
  }
  if (abroad) steps.push({ text: `Bei Zustellung im Ausland: ${length}`, basis: abroad.basis })

  const end = add(start, count)
  const isCutShort = unit === 'months' && end.slice(8) !== start.slice(8)
  const endText = `${isCutShort ? 'letzten Tag des Monats, ' : ''}${weekdayDateText(end)}`
  steps.push({
    text: `${length} ${count === 1 ? 'endet' : 'enden'} am ${endText}`,
    basis: isCutShort ? '§ 188 Abs. 3 BGB' : basis,
  })

  const dueDate = workdayFrom(end, rules.state, 1)
  if (dueDate !== end) {
    steps.push({
      text: `${dayOff(end, rules.state)}: Die Frist endet am nächsten Werktag, ${weekdayDateText(dueDate)}`,
      basis: rule ? '§ 222 Abs. 2 ZPO' : '§ 193 BGB',
    })
  }

  return {
    dueDate,
    preDueDate: preDueDateOf(dueDate, start, rules),
    notfrist: rule?.notfrist ?? false,
    label: rule?.label ?? `${length} ab ${DEADLINE_TRIGGER_LABELS[triggerKind]}`,
    steps,
    warnings: [...warningsFor(request, dueDate), ...warningOfLocalHoliday(end, dueDate, rules.state)],
    state: rules.state,
  }
}

/** The holidays at the court's seat count, and that may lie in another state than the firm. */
function warningOfLocalHoliday(end: string, dueDate: string, state: string): string[] {
  const dueElsewhere = workdayFrom(end, 'DE', 1)
  if (dueElsewhere === dueDate) return []
  const holiday = holidayOn(dueElsewhere, state)
  return [
    `${holiday} ist nicht überall Feiertag. Gilt er am Ort des Gerichts nicht, endet die Frist schon am ${weekdayDateText(dueElsewhere)}.`,
  ]
}

function warningsFor(
  { ruleId, triggerDate, verkuendungDate }: DeadlineCalcRequest,
  dueDate: string,
): string[] {
  const hasOuterLimit = proceduralDeadlineById(ruleId ?? '')?.outerLimitMonths
  const found: [applies: boolean, warning: string][] = [
    [dueDate < todayIso(), 'Dieser Tag ist schon vorbei.'],
    [triggerDate > todayIso(), 'Der Auslöser liegt in der Zukunft.'],
    [(verkuendungDate ?? '') > triggerDate, 'Die Verkündung liegt nach der Zustellung – prüf beide Daten.'],
    [
      Boolean(hasOuterLimit) && !verkuendungDate,
      'Ohne Verkündungsdatum prüfe ich die Fünf-Monats-Grenze nicht.',
    ],
  ]
  return found.flatMap(([applies, warning]) => (applies ? [warning] : []))
}
