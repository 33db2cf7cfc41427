/*
 * Covers a conflict check from the open decision to the cleared one, along with a check without
 * hits, a slow reply and a server failure. The card holds only an id; the check itself arrives
 * through the GET answer.
 */
import type { ConflictCheckCardData } from '@vandrel/shared/wire/cards'
import type { ConflictCheck, ConflictHit } from '@vandrel/shared/wire/law'
import { NO_ANSWER, SERVER_TROUBLE, type CardSamples } from '../sampleKit'

const hit: ConflictHit = {
  severity: 'widerstreit',
  hidden: false,
  name: 'Remstal Bau GmbH',
  matchedName: 'Remstal Bau GmbH & Co. KG',
  foundRole: 'mandant',
  case: { aktenzeichen: '112/24', name: 'Remstal ./. Weber', year: 2024, status: 'done' },
}

/**
 * The hits differ in severity. The second has no case and the third is hidden, so one check covers
 * these variants together.
 */
const conflict: ConflictCheck = {
  id: 'conflict',
  names: [
    { name: 'Jan Aydin', role: 'mandant' },
    { name: 'Remstal Bau GmbH', role: 'gegner' },
  ],
  verdict: 'conflict',
  decision: 'open',
  decidedBy: null,
  reason: null,
  canDecide: true,
  usable: false,
  hits: [
    hit,
    { ...hit, severity: 'aehnlich', matchedName: 'Remstalbau', foundRole: 'absender', case: null },
    { ...hit, severity: 'bestand', hidden: true, name: 'Jan Aydin', matchedName: 'Jan Aydin sen.' },
  ],
  createdAt: '2026-03-12T08:00:00Z',
}
/**
 * Only the decision changes here: `verdict` stays 'conflict' and the hits stay listed even though
 * the check is now usable.
 */
const cleared: ConflictCheck = {
  ...conflict,
  decision: 'cleared',
  decidedBy: { name: 'Dr. Ines Roth' },
  reason: 'Das alte Mandat betraf eine andere Sache.',
  canDecide: false,
  usable: true,
}

/**
 * Derives the card and both paths from one id, so they can't drift apart. `answer` may be a check,
 * NO_ANSWER or SERVER_TROUBLE; deciding is answered with `cleared` in each case.
 */
function sample(checkId: string, answer: unknown) {
  const card: ConflictCheckCardData = { id: checkId, kind: 'conflict_check', checkId }
  const path = `/api/kanzlei/kollision/${checkId}`
  return { card, answers: { [`GET ${path}`]: answer, [`POST ${path}/entscheiden`]: cleared } }
}

/**
 * The slice from 1 to 2 leaves only the 'aehnlich' hit, which fits the 'review' verdict.
 */
export const samples = {
  toDecide: sample('conflict', conflict),
  forOthersToDecide: sample('review', {
    ...conflict,
    verdict: 'review',
    canDecide: false,
    hits: conflict.hits.slice(1, 2),
  }),
  cleared: sample('cleared', { ...cleared, hits: [hit] }),
  clear: sample('clear', { ...conflict, verdict: 'clear', canDecide: false, hits: [] }),
  loading: sample('slow', NO_ANSWER),
  failed: sample('trouble', SERVER_TROUBLE),
} satisfies CardSamples
