/*
 * Samples of the case card, whose record holds only an id while the case itself comes as a server
 * answer.
 */
import { addDays, todayIso } from '@vandrel/shared'
import type { CaseCardData } from '@vandrel/shared/wire/cards'
import type { CaseDetail } from '@vandrel/shared/wire/cases'
import { NO_ANSWER, SERVER_TROUBLE, type CardSamples } from '../sampleKit'
import { invoices } from './papers'

/**
 * `as const` keeps `custom` a literal type, so the spread fits `CaseDetail`.
 */
const deadline = { kind: 'custom', amount: null, document: null } as const

/**
 * The deadlines move with today, so the open one stays three days ahead. Tests pick it by its
 * index, so keep it second.
 */
export const kitchen: CaseDetail = {
  id: 'kueche',
  kind: 'project',
  name: 'Küche Hofer',
  number: '2026-014',
  status: 'active',
  documentCount: 23,
  openDeadlines: 2,
  totals: { documents: 23, invoicedGross: 4218.65 },
  deadlines: [
    { ...deadline, id: 'met', title: 'Aufmaß', status: 'done', dueDate: addDays(todayIso(), -20) },
    { ...deadline, id: 'next', title: 'Skonto Brandner', status: 'open', dueDate: addDays(todayIso(), 3) },
  ],
  documents: invoices.slice(0, 4),
}
const stairs: CaseDetail = {
  ...kitchen,
  name: 'Treppe Aydin',
  status: 'done',
  openDeadlines: 0,
  deadlines: [],
  documents: [],
}

/**
 * The id goes into both the card and the path of the answer, so the two can't drift apart.
 */
function sample(caseId: string, answer: unknown) {
  const card: CaseCardData = { id: caseId, kind: 'case', caseId }
  return { card, answers: { [`GET /api/cases/${caseId}`]: answer } }
}

export const samples = {
  active: sample('kueche', kitchen),
  finished: sample('treppe', stairs),
  loading: sample('slow', NO_ANSWER),
  failed: sample('trouble', SERVER_TROUBLE),
} satisfies CardSamples
