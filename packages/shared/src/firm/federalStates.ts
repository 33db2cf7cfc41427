/** The German federal states, which differ in their public holidays. */
export const federalStates = [
  { code: 'BW', name: 'Baden-Württemberg' },
  { code: 'BY', name: 'Bayern' },
  { code: 'BE', name: 'Berlin' },
  { code: 'BB', name: 'Brandenburg' },
  { code: 'HB', name: 'Bremen' },
  { code: 'HH', name: 'Hamburg' },
  { code: 'HE', name: 'Hessen' },
  { code: 'MV', name: 'Mecklenburg-Vorpommern' },
  { code: 'NI', name: 'Niedersachsen' },
  { code: 'NW', name: 'Nordrhein-Westfalen' },
  { code: 'RP', name: 'Rheinland-Pfalz' },
  { code: 'SL', name: 'Saarland' },
  { code: 'SN', name: 'Sachsen' },
  { code: 'ST', name: 'Sachsen-Anhalt' },
  { code: 'SH', name: 'Schleswig-Holstein' },
  { code: 'TH', name: 'Thüringen' },
] as const

export type FederalStateCode = (typeof federalStates)[number]['code']

export interface FederalState {
  readonly code: string
  readonly name: string
}

type WithStates = { states?: readonly FederalState[] } | null

/** The states that a firm can choose from: those that its company record brings, else the built-in ones. */
export function federalStatesOf(record: WithStates): readonly FederalState[] {
  return record?.states?.length ? record.states : federalStates
}

/** An unknown code is its own name. */
export function federalStateName(code: string | null | undefined, record: WithStates = null): string | null {
  if (!code) return null
  return federalStatesOf(record).find((state) => state.code === code)?.name ?? code
}
