/*
 * Fills a card spec, a title with a list of blocks, with the data one session may see, and checks
 * specs that arrive in a request. Blocks refer to their data by query name alone, so blocks that
 * share a name also share one data set. `readSpec` looks only at the rough shape: an unknown query
 * name passes it and comes back later as an error inside its data set.
 */
import { isRecord, makeCard } from '@vandrel/shared'
import type { CustomCardData, CustomCardSpec } from '@vandrel/shared/wire/customCards'
import type { Session } from '../core/session'
import type { Input } from '../http/input'
import { invalid } from '../http/refusal'
import { reckonDataSet } from './dataSets'

const SPEC_CHARACTERS_MAX = 20_000

export const OPEN_INVOICES_CARD: CustomCardSpec = {
  title: 'Offene Rechnungen',
  blocks: [
    { type: 'kpi', label: 'Offen', from: 'openInvoices', column: 'amount', agg: 'sum' },
    { type: 'kpi', label: 'Rechnungen', from: 'openInvoices', agg: 'count' },
    { type: 'kpi', label: 'Die höchste', from: 'openInvoices', column: 'amount', agg: 'max' },
    { type: 'list', from: 'openInvoices', label: 'title', detail: 'amount' },
    { type: 'buttons', items: [{ kind: 'open', label: 'Zur Ablage', route: '/ablage' }] },
  ],
}

/** The card with the data that the person may see now. A block's `from` is the name of a query. */
export function reckonCustomCard(session: Session, spec: CustomCardSpec): CustomCardData {
  // Buttons have no `from`; they and blocks with an empty one yield `[]`, which `flatMap` drops.
  // The four data blocks of `OPEN_INVOICES_CARD` leave a single name here, so its query runs once.
  const names = new Set(spec.blocks.flatMap((block) => ('from' in block && block.from) || []))
  const data = Object.fromEntries([...names].map((name) => [name, reckonDataSet(session, name)]))
  return { ...makeCard('custom', { spec, data, refreshedAt: new Date().toISOString() }), kind: 'custom' }
}

/**
 * A `from` that is missing or null passes as an empty text; a number or an object is refused.
 */
const isBlock = (block: unknown) =>
  isRecord(block) && typeof block.type === 'string' && typeof (block.from ?? '') === 'string'

export function readSpec({ values: { spec } }: Input): CustomCardSpec {
  const isSpec =
    isRecord(spec) &&
    typeof spec.title === 'string' &&
    Array.isArray(spec.blocks) &&
    spec.blocks.every(isBlock) &&
    JSON.stringify(spec).length <= SPEC_CHARACTERS_MAX
  if (!isSpec) throw invalid('spec', 'Diese Karte ist ungültig.')
  return spec as unknown as CustomCardSpec
}
