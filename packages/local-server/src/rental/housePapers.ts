import { effectiveDate, placeKey, toCents } from '@vandrel/shared'
import type { FolderField } from '@vandrel/shared/wire/folders'
import { cases } from '../cases/cases'
import { wholeFirm, type Firm } from '../core/session'
import { countedAmount, counts, directionOf, documentsOf, type StoredDocument } from '../documents/documents'
import { activeFact } from '../documents/facts'
import { foldersOf } from '../folders/folders'
import { allContracts, isNamed } from './contracts'

const NO_HOUSE = 'ohne Haus'
const MONEY_TYPES = ['rechnung', 'quittung', 'gutschrift', 'bescheid']

/** The columns in which a paper says what it counts as. */
const COST_KEYS = ['betrkv', 'anlage_v', 'abrechnungsjahr']

/** A value that somebody typed or that was read, by the key of its column. */
export const valueOf = ({ fieldValues, facts }: StoredDocument, key: string) =>
  Object.hasOwn(fieldValues, key) ? fieldValues[key] : activeFact(facts, [key])?.valueText

const yearOf = (document: StoredDocument) =>
  String(valueOf(document, 'abrechnungsjahr') ?? effectiveDate(document).slice(0, 4))

export function houseOf(firm: Firm, document: StoredDocument): string {
  const project = cases(firm).get(document.caseId)
  if (project) return project.name
  const named = activeFact(document.facts, ['project'])?.valueText ?? NO_HOUSE
  // Bills often go on with the flat or the town.
  const houses = new Map(
    allContracts(firm)
      .list()
      .map(({ objekt }) => [placeKey(objekt), objekt]),
  )
  return houses.get(placeKey(named)) ?? houses.get(placeKey(named.split(',')[0]!)) ?? named
}

const isCost = (firm: Firm, document: StoredDocument) =>
  MONEY_TYPES.includes(document.docType) && directionOf(firm, document) === 'in'

/** Whether a paper tells of money for a house, in whichever folder it lies. */
export function isHouseCost(firm: Firm, document: StoredDocument): boolean {
  if (!isCost(firm, document)) return false
  if (cases(firm).get(document.caseId)?.kind === 'object') return true
  const house = houseOf(firm, document)
  return !!allContracts(firm).find(({ objekt }) => isNamed(objekt)(house))
}

/**
 * The firm's columns for the costs of houses. The folder for invoices has them, but a house's papers also lie in its own
 * folders, and would count nowhere if nobody could say there what they are.
 */
export function costColumns(firm: Firm, document: StoredDocument): FolderField[] {
  if (!isHouseCost(firm, document)) return []
  const all = foldersOf(wholeFirm(firm)).flatMap(({ fields }) => fields)
  return COST_KEYS.flatMap((key) => all.find((field) => field.key === key) ?? [])
}

/** What the firm has paid for its houses, and been given back, by the papers that count for a year. */
export const papersOfYear = (firm: Firm, year: string) =>
  documentsOf(firm).filter(
    (document) => counts(document) && isCost(firm, document) && yearOf(document) === year,
  )

export const centsOfPaper = (firm: Firm, document: StoredDocument) => toCents(countedAmount(firm, document))
