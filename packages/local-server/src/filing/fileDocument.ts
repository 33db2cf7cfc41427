import { docTypeLabel } from '@vandrel/shared'
import type { ZoneRule } from '@vandrel/shared/wire/folders'
import { wholeFirm, type Firm } from '../core/session'
import {
  changeDocument,
  directionOf,
  senderOf,
  textOf,
  type Filing,
  type StoredDocument,
} from '../documents/documents'
import { newTags } from '../documents/newTags'
import { findValue, parseFieldValue } from '../folders/fieldValues'
import { accessOf, folders, foldersOf, inboxOf, nameInHistory, type StoredFolder } from '../folders/folders'
import { approverFor } from '../people/standIns'
import { isToDecideAnew, tellApprovers } from '../tasks/approvals'
import { addTask, tasks } from '../tasks/tasks'
import { isClientsFile } from '../tax/clients'
import { startWorkflow } from '../workflows/runs'
import { zones, type StoredZone } from '../zones/zones'
import { learnedFolder } from './learnedPlaces'
import { isStaffPaper, isWagePaper } from './staffPapers'

type Place = Pick<Filing, 'by' | 'reason'> & { folder: StoredFolder }

/** What filing changes of a document. */
export type Placement = Pick<StoredDocument, 'folderId' | 'tags' | 'fieldValues' | 'filing'>

interface FilingOptions {
  /** Instead of the zone through which the document came. */
  zone?: StoredZone
  /** Leaves it in the folder where it lies. */
  keepsPlace?: boolean
}

/** Files a document: its folder, and the tags, values, approval and workflow that its zone's rules ask for. */
export function fileDocument(firm: Firm, document: StoredDocument, options: FilingOptions = {}) {
  const { placement, folder, rule } = planFiling(firm, document, options)
  // A paper that waits for a person has its place, but counts as filed only once somebody has confirmed it.
  const event = document.status === 'filed' ? 'document.filed' : 'document.moved'
  const label = `In „${nameInHistory(firm, folder)}“ abgelegt`
  const filed = changeDocument(firm, document.id, placement, [event, label])
  if (rule?.then.approval) askForApproval(wholeFirm(firm), filed, rule.then.approval)
  return rule?.then.workflowId ? startWorkflow(firm, rule.then.workflowId, filed) : filed
}

/** What `fileDocument` would do; it changes nothing. */
export function planFiling(firm: Firm, document: StoredDocument, options: FilingOptions = {}) {
  const { zone = zones(firm).get(document.zoneId) ?? zones(firm).where('isInbox', true)[0], keepsPlace } =
    options
  const rule = zone?.rules.find((one) => ruleMatches(firm, one, document))
  const current = folders(firm).get(document.folderId)
  const kept: Place | undefined = current && { folder: current, by: 'kept', reason: '' }
  const inbox: Place = { folder: inboxOf(firm), by: 'inbox', reason: '' }
  const staysThere = keepsPlace && kept && !bringsWagesToLight(firm, document, kept.folder)
  const chosen = staysThere ? kept : choosePlace(firm, document, zone, rule)
  const { folder, by, reason } = chosen ?? (current?.isInbox ? inbox : (kept ?? inbox))

  const addedTags = newTags(document.tags, rule?.then.tags ?? [])
  const placement: Placement = {
    folderId: folder.id,
    tags: [...document.tags, ...addedTags],
    fieldValues: {
      ...document.fieldValues,
      ...presetValues(firm, document, folder, { ...zone?.presets, ...rule?.then.fields }),
    },
    filing: { at: new Date().toISOString(), folderId: folder.id, by, reason, addedTags },
  }
  return { placement, folder, rule }
}

/** A private folder gets only its own person's papers: a colleague's would be lost to the whole firm. */
function mayReceive(firm: Firm, folder: StoredFolder, { createdBy }: StoredDocument): boolean {
  const { mode, userIds } = accessOf(firm, folder).rule
  return folder.kind !== 'smart' && (mode !== 'private' || userIds.includes(createdBy))
}

/** The tax adviser sends wage papers by a link to a folder, without knowing who reads it. */
function bringsWagesToLight(firm: Firm, document: StoredDocument, folder: StoredFolder): boolean {
  const { filing, history, caseId } = document
  const isSentIn = !filing && !caseId && history.some(({ action }) => action === 'document.link_upload')
  return isSentIn && accessOf(firm, folder).rule.mode === 'company' && isWagePaper(firm, document)
}

/** The zone's rule first, then the zone, the project, what somebody has taught, and the folder of the type. */
function choosePlace(
  firm: Firm,
  document: StoredDocument,
  zone?: StoredZone,
  rule?: ZoneRule,
): Place | undefined {
  const places = foldersOf(firm).filter((folder) => mayReceive(firm, folder, document))
  const way = directionOf(firm, document)
  const isClients = isClientsFile(firm, document.caseId)
  let { docType } = document
  // What we give back lies beside what we have billed: no other folder takes it.
  if (way === 'out' && docType === 'gutschrift') docType = 'rechnung'
  if (!isClients && isStaffPaper(firm, document)) docType = 'lohnabrechnung'
  const takesType = ({ docTypes, direction }: StoredFolder) =>
    docTypes.includes(docType) && (!direction || direction === way)
  // A folder below a project is no place for the papers of another one.
  const projectOf = (folder: StoredFolder) => accessOf(firm, folder).project?.caseId ?? null
  const byType = places.find((folder) => takesType(folder) && projectOf(folder) === null)
  const byRule = places.find(({ id }) => id === rule?.then.folderId)
  // Every member may write the inbox's rules, and move a paper: that must not bring payslips to light.
  const revealsIt = (folder: StoredFolder) =>
    byType?.sensitive && accessOf(firm, folder).rule.mode !== 'admins'
  if (byRule && !(zone?.isInbox && revealsIt(byRule))) return { folder: byRule, by: 'rule', reason: '' }
  const byZone = places.find(({ id }) => id === zone?.folderId)
  if (byZone) return { folder: byZone, by: 'zone', reason: `über die Ablagezone „${zone?.name}“` }

  const ofProject = document.caseId ? places.filter((one) => projectOf(one) === document.caseId) : []
  // The firm's bills stand together, with their project beside them: whoever books or advises reads them there.
  const isBill = !!byType?.direction
  const byProject =
    ofProject.find(takesType) ??
    ofProject.find(({ caseId }) => caseId === document.caseId && (!isBill || isClients))
  // What the firm keeps from its staff stays so in a project; in the file of a client it's the client's.
  const isConfidential = byType?.sensitive && !isClients
  if (byProject && !isConfidential) return { folder: byProject, by: 'project', reason: '' }
  const habit = learnedFolder(firm, document)
  const byHabit = places.find(({ id }) => id === habit?.id)
  if (byHabit && !revealsIt(byHabit)) return { folder: byHabit, by: 'learned', reason: '' }
  return (
    byType && {
      folder: byType,
      by: 'pack',
      reason: `dort liegen Deine ${docTypeLabel(docType, true)}`,
    }
  )
}

function ruleMatches(firm: Firm, { if: wanted }: ZoneRule, document: StoredDocument): boolean {
  const includes = (text: string | null, part: string) =>
    (text ?? '').toLowerCase().includes(part.toLowerCase())
  return (
    (!wanted.docTypes || wanted.docTypes.includes(document.docType)) &&
    (!wanted.sender || includes(senderOf(firm, document), wanted.sender)) &&
    (wanted.minAmount === undefined || (document.amountGross ?? -Infinity) >= wanted.minAmount) &&
    (!wanted.text || includes(textOf(firm, document), wanted.text))
  )
}

/** A preset holds where neither the document nor a person has said anything. */
function presetValues(
  firm: Firm,
  document: StoredDocument,
  { fields }: StoredFolder,
  presets: Record<string, unknown>,
) {
  const values: StoredDocument['fieldValues'] = {}
  for (const field of fields) {
    if (!Object.hasOwn(presets, field.key) || Object.hasOwn(document.fieldValues, field.key)) continue
    const value = parseFieldValue(field, presets[field.key])
    if (value != null && findValue(firm, document, field).value === null) values[field.key] = value
  }
  return values
}

function askForApproval(
  firm: Firm,
  document: StoredDocument,
  approval: NonNullable<ZoneRule['then']['approval']>,
) {
  const { minAmount } = approval
  if (minAmount !== undefined && (document.amountGross ?? 0) < minAmount) return
  const asked = tasks(firm).where('documentId', document.id)
  if (asked.some(({ kind }) => kind === 'approve') && !isToDecideAnew(asked, document)) return
  const task = addTask(firm, {
    kind: 'approve',
    title: `${document.title} freigeben`,
    documentId: document.id,
    assigneeId: approverFor(firm, approval, document),
  })
  tellApprovers(firm, task)
}
