/*
 * Samples of the automations card, one with four automations in different states and one paused as
 * a whole.
 */
import type { AutomationItem } from '@vandrel/shared/wire/automations'
import type { AutomationsCardData } from '@vandrel/shared/wire/workflowCards'
import type { CardSamples } from '../sampleKit'

/**
 * `more` is spread last, so it overrides the defaults. The name is also the id and must be unique
 * within a card.
 */
const item = (name: string, triggerText: string, more: Partial<AutomationItem> = {}): AutomationItem => ({
  id: name,
  source: 'workflow',
  name,
  enabled: true,
  triggerKind: 'event',
  triggerText,
  needsYou: 0,
  light: 'ok',
  lastRunAt: '2026-03-12T07:02:00.000Z',
  nextRunAt: null,
  runs30: 14,
  ...more,
})

/**
 * In order: waiting for the user, run by a schedule, failed, and switched off without a run. The
 * next run at 05:30 UTC is 06:30 in German winter time, as its trigger text says.
 */
const card: AutomationsCardData = {
  id: 'automations',
  kind: 'automations',
  paused: false,
  items: [
    item('Rechnungsfreigabe', 'Rechnung kommt an', { needsYou: 3 }),
    item('Morgenbericht', 'Werktags um 06:30 Uhr', {
      source: 'schedule',
      triggerKind: 'schedule',
      nextRunAt: '2026-03-13T05:30:00.000Z',
    }),
    item('Belege ans Steuerbüro', 'Monatlich am 3. um 08:00 Uhr', { light: 'error', runs30: 1 }),
    item('Offene Kundenrechnungen', 'Rechnung 7 Tage nach Fälligkeit unbezahlt', {
      enabled: false,
      light: 'off',
      lastRunAt: null,
      runs30: 0,
    }),
  ],
}

export const samples = {
  running: { card },
  paused: { card: { ...card, id: 'paused', paused: true, items: card.items.slice(0, 1) } },
} satisfies CardSamples<AutomationsCardData>
