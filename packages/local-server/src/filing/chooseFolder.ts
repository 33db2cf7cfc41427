/*
 * Picks the folder for one document and keeps the matched rule beside it. `chooseFolder` tries its
 * sources in a fixed order and returns at the first whose folder exists in `folders`, so a stale
 * id falls through to the next source. Nothing is written here: the result carries the rule even
 * when another source decided the place.
 */
import { docTypeLabel } from '@vandrel/shared'
import type { FilingSummary, Folder, Zone, ZoneRule } from '../documents/document'

interface Candidate {
  docType: string
  sender: string | null
  amountGross: number | null
  text: string
  caseId: string | null
}

export interface Place {
  folder: NonNullable<FilingSummary['folder']> | null
  rule: ZoneRule | null
}

/** The zone's rules first, then the zone, the project, the folder of the type, and else the inbox. */
export function chooseFolder(document: Candidate, folders: readonly Folder[], zone?: Zone): Place {
  const rule = zone?.rules.find((one) => ruleMatches(one, document)) ?? null
  // A matching rule that names no folder still decides: it borrows the zone's folder, and the
  // place is reported as `rule` instead of `zone`.
  const byRule = rule?.then.folderId ?? (rule ? zone?.folderId : null)
  const known = (id: string | null | undefined) => folders.some((folder) => folder.id === id)
  if (byRule && known(byRule)) return { rule, folder: { id: byRule, by: 'rule', reason: '' } }
  if (zone?.folderId && known(zone.folderId)) {
    return { rule, folder: { id: zone.folderId, by: 'zone', reason: `über die Ablagezone „${zone.name}“` } }
  }

  const project = document.caseId && folders.find(({ caseId }) => caseId === document.caseId)
  if (project) return { rule, folder: { id: project.id, by: 'project', reason: '' } }
  const typed = folders.find(({ docTypes }) => docTypes.includes(document.docType))
  if (typed) {
    const reason = `weil hier alle ${docTypeLabel(document.docType, true)} liegen`
    return { rule, folder: { id: typed.id, by: 'rule', reason } }
  }
  const inbox = folders.find(({ isInbox }) => isInbox)
  return { rule, folder: inbox ? { id: inbox.id, by: 'inbox', reason: '' } : null }
}

function ruleMatches({ if: wanted }: ZoneRule, document: Candidate): boolean {
  const includes = (text: string | null, part: string) =>
    (text ?? '').toLowerCase().includes(part.toLowerCase())
  // Conditions are joined by "and", and one left out holds. An unknown amount counts as -Infinity,
  // so it fails a minimum of 100, while an amount of exactly 100 passes.
  return (
    (!wanted.docTypes || wanted.docTypes.includes(document.docType)) &&
    (!wanted.sender || includes(document.sender, wanted.sender)) &&
    (wanted.minAmount === undefined || (document.amountGross ?? -Infinity) >= wanted.minAmount) &&
    (!wanted.text || includes(document.text, wanted.text))
  )
}
