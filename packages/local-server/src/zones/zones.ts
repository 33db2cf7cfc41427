/*
 * Stores the filing zones and checks the rules they are given. The table decides who sees a zone,
 * addZone fills in what a new one lacks, and readZoneRules turns unchecked input into rules or
 * refuses the whole list.
 */
import { isRecord } from '@vandrel/shared'
import type { FolderColor, ZoneRule } from '@vandrel/shared/wire/folders'
import { visibleWithCase } from '../cases/cases'
import { firmTable, type Firm } from '../core/session'
import { folders } from '../folders/folders'
import { isNumber, isText, isTexts, readConditions, type Shape } from '../folders/readConditions'
import { invalid } from '../http/refusal'
import type { FromPack } from '../packs/packs'

export const MAX_RULES = 20

export interface StoredZone extends FromPack {
  id: string
  name: string
  icon: string | null
  color: FolderColor | null
  folderId: string | null
  caseId: string | null
  presets: Record<string, string>
  rules: ZoneRule[]
  isInbox: boolean
  autoStampReceived: boolean
}

/** A zone is hidden with its folder and its project. */
export const zones = firmTable<StoredZone>('zones', {
  missing: 'Diese Ablagezone gibt es nicht mehr.',
  visibleTo(session) {
    const isOfVisibleCase = visibleWithCase(session)
    // A zone with a folder needs that folder to be visible to the session; one without a folder is
    // hidden from guests. The project is checked in both cases.
    return (zone) =>
      isOfVisibleCase(zone) &&
      (zone.folderId ? !!folders(session).get(zone.folderId) : session.role !== 'guest')
  },
})

export function addZone(firm: Firm, details: Pick<StoredZone, 'name'> & Partial<StoredZone>) {
  const plain = {
    icon: null,
    color: null,
    folderId: null,
    caseId: null,
    isInbox: false,
    autoStampReceived: false,
  }
  // The details come last and override the defaults.
  return zones(firm).add({ ...plain, presets: {}, rules: [], ...details })
}

const RULE_IF: Shape<ZoneRule['if']> = {
  docTypes: isTexts,
  sender: isText,
  minAmount: isNumber,
  text: isText,
}
const RULE_THEN: Shape<ZoneRule['then']> = {
  folderId: isText,
  tags: isTexts,
  fields: isRecord,
  approval: isRecord,
  workflowId: isText,
}

export function readZoneRules(value: unknown): ZoneRule[] {
  // Anything but a list, or a list of 21 rules, becomes [null] and meets the same refusal as a
  // faulty rule. An empty list passes and clears the rules.
  const rules = Array.isArray(value) && value.length <= MAX_RULES ? value.map(readZoneRule) : [null]
  if (rules.includes(null)) throw invalid('rules', 'Jede Regel braucht eine Bedingung und eine Folge.')
  return rules as ZoneRule[]
}

function readZoneRule(rule: unknown): ZoneRule | null {
  const given = isRecord(rule) ? rule : {}
  const conditions = readConditions(given.if, RULE_IF)
  const consequences = readConditions(given.then, RULE_THEN)
  // If either half could not be read, the result is null, which makes readZoneRules refuse the
  // whole list.
  return conditions && consequences && { if: conditions, then: consequences }
}
