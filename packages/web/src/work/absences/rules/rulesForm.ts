/*
 * Takes an absence policy apart into form fields and puts it together again. rulesToForm fills the
 * fields, rulesOf reads them back into a policy, and rulesProblems judges that parsed policy
 * rather than the typed text, so rulesOf has to run first. The lists above them feed the form's
 * choices.
 */
import { ABSENCE_KINDS, ABSENCE_POLICY_DEFAULTS, type AbsencePolicy } from '@vandrel/shared'
import { leaveDaysError, numberToType, typedNumber } from './profileForm'

const STATUTORY_CERTIFICATE_DAY = 4

export const APPROVAL_KINDS = ABSENCE_POLICY_DEFAULTS.approvalKinds.map((kind) => ({
  kind,
  label: ABSENCE_KINDS[kind].label,
}))

export const VISIBILITIES = [
  { value: 'vacation_visible', label: 'Urlaub sichtbar' },
  { value: 'absent_only', label: 'Nur „abwesend“' },
] as const

export const CERTIFICATE_DAYS = [1, 2, 3, 4].map((value) => ({
  value,
  label: `Ab dem ${value}. Tag${value === STATUTORY_CERTIFICATE_DAY ? ' (Gesetz)' : ''}`,
}))

/** Numbers are kept as typed, so that a field can say what is wrong with one. */
export const rulesToForm = (rules: AbsencePolicy) => ({
  leaveDays: numberToType(rules.defaultAnnualDays),
  approvalKinds: [...rules.approvalKinds],
  teamVisibility: rules.teamVisibility,
  warnAt: String(rules.overlapWarnAt),
  certificateDay: rules.certificateAfterDays as number | null,
  retentionYears: String(rules.sickRetentionYears),
})

/**
 * A certificate day of null becomes 4 here. The form's own approvalKinds array is handed on,
 * whereas rulesToForm makes a copy, so editing the form leaves the loaded policy alone.
 */
export const rulesOf = (form: ReturnType<typeof rulesToForm>): AbsencePolicy => ({
  defaultAnnualDays: typedNumber(form.leaveDays),
  approvalKinds: form.approvalKinds,
  teamVisibility: form.teamVisibility,
  overlapWarnAt: typedNumber(form.warnAt),
  certificateAfterDays: form.certificateDay ?? STATUTORY_CERTIFICATE_DAY,
  sickRetentionYears: typedNumber(form.retentionYears),
})

export function rulesProblems({ defaultAnnualDays, overlapWarnAt, sickRetentionYears }: AbsencePolicy) {
  // Number.isInteger turns away NaN and fractions such as 2.5. Infinity as the upper bound means
  // no limit.
  const isWholeUpTo = (value: number, most: number) => Number.isInteger(value) && value >= 1 && value <= most
  return {
    leaveDays: leaveDaysError(defaultAnnualDays),
    warnAt: isWholeUpTo(overlapWarnAt, Infinity) ? undefined : 'Mindestens 1.',
    retentionYears: isWholeUpTo(sickRetentionYears, 10) ? undefined : '1 bis 10 Jahre.',
  }
}
