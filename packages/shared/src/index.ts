export * from './appearance'
export {
  isCalendarDay,
  monthLength,
  parseIsoDay,
  periodDayIso,
  shiftPeriodDay,
  type PeriodDay,
} from './calendarDay'
export * from './correctQuery'
export * from './dates'
export * from './documentTypes'
export * from './germanFormat'
export * from './initials'
export * from './isRecord'
export * from './joinLines'
export * from './mentions'
export * from './mergeFields'
export * from './parseAmount'
export * from './searchText'
export * from './tone'
export * from './uuid'
