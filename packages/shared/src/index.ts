export * from './actionCatalogue'
export * from './actionCategories'
export * from './actions'
export * from './appearance'
export * from './builtInActions'
export {
  isCalendarDay,
  monthLength,
  parseIsoDay,
  periodDayIso,
  shiftPeriodDay,
  type PeriodDay,
} from './calendarDay'
export * from './cards'
export * from './correctQuery'
export * from './dates'
export * from './documentTypes'
export * from './federalStates'
export * from './germanFormat'
export * from './guideSpots'
export * from './initials'
export * from './isRecord'
export * from './joinLines'
export * from './mentions'
export * from './mergeFields'
export * from './navTargets'
export * from './packs'
export * from './parseAmount'
export * from './periods'
export * from './searchText'
export * from './sharedActions'
export * from './tone'
export * from './uiIntents'
export * from './uuid'
export * from './wellFormedText'
