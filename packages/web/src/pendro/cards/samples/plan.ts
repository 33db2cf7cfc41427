/*
 * Shows a plan halfway through its work.
 */
import type { PlanCardData } from '@vandrel/shared/wire/cards'
import type { CardSamples } from '../sampleKit'

/**
 * Each of the five steps has a different status, so one card covers done, skipped, failed, running
 * and open. Only two of them have a note.
 */
const card: PlanCardData = {
  id: 'plan',
  kind: 'plan',
  title: 'Monatsabschluss Februar',
  steps: [
    { id: '1', text: 'Belege einsammeln', status: 'done', note: '48 gefunden' },
    { id: '2', text: 'Kassenbuch prüfen', status: 'skipped' },
    { id: '3', text: 'Kontoauszug abholen', status: 'failed', note: 'Die Bank hat nicht geantwortet.' },
    { id: '4', text: 'Zahlungen zuordnen', status: 'running' },
    { id: '5', text: 'An das Steuerbüro senden', status: 'open' },
  ],
  note: 'Bevor etwas hinausgeht, frage ich Dich.',
}

export const samples = { underWay: { card } } satisfies CardSamples
