/*
 * Pins the German sentence for each kind of trigger text, the rough edges included.
 */
import { expect, it } from 'vitest'
import { automationTriggerLine } from './automationTexts'

// "2 Belege" starts with a digit and so gets no article, while the verb stays singular; a date
// trigger matches no pattern and only gets its capital letter.
it.each([
  ['schedule', 'Zeitplan: täglich um 08:00 Uhr', 'Jeden Tag, 8 Uhr'],
  ['schedule', 'monatlich am 3. um 7:30 Uhr', 'Jeden Monat am 3., 7:30 Uhr'],
  ['event', 'Rechnung kommt an', 'Wenn eine Rechnung ankommt'],
  ['event', 'Rechnung wird abgelegt', 'Wenn eine Rechnung abgelegt wird'],
  ['event', '„Status“ ändert sich auf bezahlt', 'Wenn sich „Status“ ändert auf bezahlt'],
  [
    'watchdog',
    'Lieferschein ohne Rechnung nach 7 Tagen',
    'Wenn ein Lieferschein nach 7 Tagen noch ohne Rechnung ist',
  ],
  [
    'watchdog',
    'Kundenrechnung unbezahlt 7 Tage nach Fälligkeit',
    'Wenn eine Kundenrechnung 7 Tage nach Fälligkeit unbezahlt ist',
  ],
  ['event', '2 Belege kommt an', 'Wenn 2 Belege ankommt'],
  ['date', 'vor jeder Kündigungsfrist', 'Vor jeder Kündigungsfrist'],
] as const)('says for %s "%s": %s', (triggerKind, triggerText, line) => {
  expect(automationTriggerLine({ triggerKind, triggerText })).toBe(line)
})
