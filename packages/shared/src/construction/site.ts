import type { BauWeather } from '../wire/construction'

/* Calendar days on a building site are those of the device's own calendar. */
export { addDays as shiftIsoDate, todayIso as localIsoDate } from '../calendar/dates'

/** The letters that keep a claim alive under VOB/B. The hint stands in the empty text field. */
export const vobNoticeKinds = {
  behinderung: {
    title: 'Behinderung',
    paragraph: '§ 6 Abs. 1 VOB/B',
    icon: 'road-barrier',
    hint: 'Was hält Euch auf? Zum Beispiel: Stahl kommt nicht.',
  },
  bedenken: {
    title: 'Bedenken',
    paragraph: '§ 4 Abs. 3 VOB/B',
    icon: 'triangle-exclamation',
    hint: 'Wogegen hast Du Bedenken? Zum Beispiel: Estrich zu feucht für den Belag.',
  },
  nachtrag: {
    title: 'Mehrkosten',
    paragraph: '§ 2 Abs. 5/6 VOB/B',
    icon: 'file-pen',
    hint: 'Welche Leistung kommt dazu oder ändert sich?',
  },
  stundenlohn: {
    title: 'Stundenlohnzettel',
    paragraph: '§ 15 Abs. 3 VOB/B',
    icon: 'clock',
    hint: 'Die Stunden der Woche nehme ich aus dem Bautagebuch.',
  },
  abnahme: {
    title: 'Abnahme',
    paragraph: '§ 12 VOB/B',
    icon: 'clipboard-check',
    hint: 'Welche Leistung wurde abgenommen?',
  },
  maengel: {
    title: 'Mängelrüge',
    paragraph: '§ 13 Abs. 5 VOB/B',
    icon: 'screwdriver-wrench',
    hint: 'Welcher Mangel?',
  },
} as const

export type VobNoticeKind = keyof typeof vobNoticeKinds

export const SECURITY_KIND_LABELS = {
  vertragserfuellung: 'Vertragserfüllung',
  gewaehrleistung: 'Gewährleistung',
  anzahlung: 'Anzahlung',
  einbehalt: 'Sicherheitseinbehalt',
} as const

export type SecurityKind = keyof typeof SECURITY_KIND_LABELS

/** Weaker wind stops no crane and no roofer. */
const NOTABLE_WIND_KMH = 30

/** "Regen, 3–9 °C, 2,5 mm, Wind bis 45 km/h" */
export function weatherText(weather: BauWeather | null | undefined): string {
  if (!weather) return ''
  const { text, tempMin, tempMax, precipitation, wind } = weather
  const parts = [
    text,
    tempMin != null && tempMax != null && `${Math.round(tempMin)}–${Math.round(tempMax)} °C`,
    precipitation != null && precipitation > 0 && `${String(precipitation).replace('.', ',')} mm`,
    wind != null && wind >= NOTABLE_WIND_KMH && `Wind bis ${Math.round(wind)} km/h`,
  ]
  return parts.filter(Boolean).join(', ')
}
