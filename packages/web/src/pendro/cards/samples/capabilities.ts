/*
 * A single sample of the capabilities card, which needs neither server answers nor a special state
 * of the host.
 */
import type { CapabilitiesCardData } from '@vandrel/shared/wire/cards'
import type { CardSamples } from '../sampleKit'

/**
 * In each item `text` describes what can be done, while `example` is worded as a user would ask
 * for it.
 */
const card: CapabilitiesCardData = {
  id: 'capabilities',
  kind: 'capabilities',
  items: [
    {
      title: 'Finden',
      icon: 'magnifying-glass',
      text: 'Belege nach Absender, Betrag oder Inhalt',
      example: 'Finde die Rechnung von Brandner',
    },
    {
      title: 'Fristen',
      icon: 'calendar',
      text: 'Was fällig ist und was bald wird',
      example: 'Was ist diese Woche fällig?',
    },
    {
      title: 'Auswerten',
      icon: 'chart-column',
      text: 'Tabellen und Diagramme aus Deinen Belegen',
      example: 'Ausgaben je Monat',
    },
  ],
}

export const samples = { offered: { card } } satisfies CardSamples
