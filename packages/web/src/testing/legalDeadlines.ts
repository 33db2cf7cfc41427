/*
 * Builds legal deadline items for tests from one complete base record. `legalItemOf` lays the
 * `legal` changes over that record and the `details` over the finished item; both merges are
 * shallow, so a nested object such as `deadline` must be passed whole.
 */
import type { LegalDeadline, LegalDeadlineItem } from '@vandrel/shared/wire/law'

/**
 * Entered but not yet checked: `checkedBy` is null, which goes with the default `needs` of
 * "pruefen". Passing null as `legal` skips this record and gives an item whose `legal` is null.
 */
const ENTERED: LegalDeadline = {
  ruleId: 'berufung_begruendung',
  state: 'eingetragen',
  notfrist: false,
  preDueDate: '2026-04-06',
  triggerKind: 'zustellung',
  triggerDate: '2026-02-13',
  triggerFromDocumentDate: false,
  verkuendungDate: null,
  abroad: false,
  extendedFrom: null,
  overrideReason: null,
  calc: [],
  enteredBy: { id: 'petra', name: 'Petra Sommer' },
  enteredAt: '2026-02-13T09:14:00',
  checkedBy: null,
  checkedAt: null,
  doneBy: null,
  doneAt: null,
  proofKind: null,
  proofDocument: null,
  doneNote: null,
  doneUnchecked: false,
  dismissedReason: null,
}

/** "Berufung begründen", due on 13.04.2026 and entered by Petra Sommer. */
export const legalItemOf = (
  legal: Partial<LegalDeadline> | null = {},
  details: Partial<LegalDeadlineItem> = {},
): LegalDeadlineItem => ({
  deadline: { id: 'f1', title: 'Berufung begründen', dueDate: '2026-04-13', status: 'open' },
  legal: legal && { ...ENTERED, ...legal },
  case: { id: 'c1', name: 'Weidner ./. Autohaus Remstal', aktenzeichen: '204/25' },
  needs: ['pruefen'],
  ...details,
})
