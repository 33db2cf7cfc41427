/*
 * Converts a filing zone into the plain strings its form edits, and the form back into the input
 * for saving. Each rule becomes a row and each row a rule again, while parts the editor cannot
 * show travel along in the row. On the way back texts are trimmed and cut, and incomplete rows and
 * presets are dropped. Fields that do not apply are left out of the input rather than sent empty.
 */
import { parseAmount } from '@vandrel/shared'
import type { FilingZone, FilingZoneInput, FolderColor, ZoneRule } from '@vandrel/shared/wire/folders'
import { normalizeFolderColor } from '@/stores/folders/folderTree'
import { parseTags } from '@/stores/documents/parseTags'
import { amountText } from '../folders/folderChoices'

/**
 * The conversion cuts names, preset values, senders, texts and tags to these. It does not limit
 * how many presets or rules there are.
 */
export const ZONE_LIMITS = {
  name: 80,
  presets: 30,
  presetValue: 200,
  rules: 20,
  sender: 80,
  text: 120,
  tags: 10,
}

export const ZONE_ICONS = [
  'cloud-arrow-up',
  'inbox',
  'receipt',
  'file-invoice',
  'file-invoice-dollar',
  'truck',
  'camera',
  'image',
  'helmet-safety',
  'envelope',
  'boxes-stacked',
  'clipboard-list',
  'briefcase',
  'house',
] as const

export const ZONE_APPROVAL_ROLES = [
  { value: '', label: 'Keine Freigabe' },
  { value: 'owner', label: 'Geschäftsführung' },
  { value: 'manager', label: 'Vorgesetzte' },
  { value: 'admin', label: 'Verwaltung' },
  { value: 'member', label: 'Team' },
] as const

/** One rule as the editor holds it. */
export interface ZoneRuleRow {
  docType: string
  sender: string
  /**
   * Amounts stay as typed, so that unreadable input can still be noticed as an unfinished rule.
   */
  min: string
  text: string
  folderId: string
  tags: string
  approvalRole: string
  approvalMin: string
  workflowId: string
  /** Has no input and is saved as it came. */
  fields?: ZoneRule['then']['fields']
  /** The types of the stored rule. The editor has a place for one; all stay until another is chosen there. */
  storedDocTypes?: string[]
}

export interface PresetRow {
  key: string
  value: string
}

export interface ZoneForm {
  name: string
  icon: string
  color: FolderColor
  folderId: string
  presets: PresetRow[]
  rules: ZoneRuleRow[]
  outlookFolderId: string
}

/**
 * Called without a rule it gives an empty row. Absent parts become empty strings, which the way
 * back reads as not set.
 */
export function rowFromRule({ if: when, then }: ZoneRule = { if: {}, then: {} }): ZoneRuleRow {
  return {
    docType: when.docTypes?.[0] ?? '',
    sender: when.sender ?? '',
    min: amountText(when.minAmount),
    text: when.text ?? '',
    folderId: then.folderId ?? '',
    tags: then.tags?.join(', ') ?? '',
    approvalRole: then.approval?.role ?? '',
    approvalMin: amountText(then.approval?.minAmount),
    workflowId: then.workflowId ?? '',
    fields: then.fields,
    storedDocTypes: when.docTypes,
  }
}

/**
 * For stored types "rechnung" and "mahnung" the row shows "rechnung", and leaving it so returns
 * both. Choosing "angebot" returns that alone, and clearing the choice returns none.
 */
export function docTypesOf({ docType, storedDocTypes = [] }: ZoneRuleRow): string[] {
  if (!docType) return []
  return docType === storedDocTypes[0] ? storedDocTypes : [docType]
}

/** Nothing for a row that lacks its "wenn" or its "dann". */
export function ruleFromRow(row: ZoneRuleRow): ZoneRule | null {
  const docTypes = docTypesOf(row)
  const sender = row.sender.trim().slice(0, ZONE_LIMITS.sender)
  const minAmount = parseAmount(row.min)
  const text = row.text.trim().slice(0, ZONE_LIMITS.text)
  // Spreading false or an empty string adds no key, so the number of keys later tells whether
  // there is any condition. The amount is compared with null because 0 is a valid one.
  const when: ZoneRule['if'] = {
    ...(docTypes.length > 0 && { docTypes }),
    ...(sender && { sender }),
    ...(minAmount !== null && { minAmount }),
    ...(text && { text }),
  }

  const { folderId, fields = {}, workflowId } = row
  const tags = parseTags(row.tags).slice(0, ZONE_LIMITS.tags)
  // The empty option and an unknown role both give no approval, and the amount typed for it is
  // then dropped as well.
  const role = ZONE_APPROVAL_ROLES.find(({ value }) => value === row.approvalRole)?.value
  const approvalMin = parseAmount(row.approvalMin)
  const then: ZoneRule['then'] = {
    ...(folderId && { folderId }),
    ...(tags.length > 0 && { tags }),
    ...(Object.keys(fields).length > 0 && { fields }),
    ...(role && { approval: { role, ...(approvalMin !== null && { minAmount: approvalMin }) } }),
    ...(workflowId && { workflowId }),
  }

  return Object.keys(when).length > 0 && Object.keys(then).length > 0 ? { if: when, then } : null
}

/**
 * The approval amount is missing here, since it means nothing without a role; alone it does not
 * make a row count as begun.
 */
const RULE_INPUTS = [
  'docType',
  'sender',
  'min',
  'text',
  'folderId',
  'tags',
  'approvalRole',
  'workflowId',
] as const

/**
 * Tells a row that was begun but would be lost on saving from one left blank, which may vanish
 * silently.
 */
export const isUnfinishedRule = (row: ZoneRuleRow) =>
  RULE_INPUTS.some((input) => row[input].trim() !== '') && !ruleFromRow(row)

/**
 * An empty icon also falls back on the first one, hence the different operator.
 */
export const zoneForm = (zone: FilingZone | null): ZoneForm => ({
  name: zone?.name ?? '',
  icon: zone?.icon || ZONE_ICONS[0],
  color: normalizeFolderColor(zone?.color),
  folderId: zone?.folderId ?? '',
  presets: Object.entries(zone?.presets ?? {}).map(([key, value]) => ({ key, value: String(value) })),
  rules: (zone?.rules ?? []).map((rule) => rowFromRule(rule)),
  outlookFolderId: zone?.outlookFolderId ?? '',
})

interface ZoneCircumstances {
  /** None for a new one. */
  zone: FilingZone | null
  /** Whether the mailbox's folders were there to choose from. */
  hasMailbox: boolean
  caseId: string | null
}

export function zoneInputFrom(
  form: ZoneForm,
  { zone, hasMailbox, caseId }: ZoneCircumstances,
): FilingZoneInput {
  // The value is trimmed before the filter, so one of blanks only is dropped. Of two rows with the
  // same key, the later wins when the object is built.
  const presets = form.presets
    .map(({ key, value }) => [key, value.trim().slice(0, ZONE_LIMITS.presetValue)] as const)
    .filter(([key, value]) => key && value)
  // A missing key and null differ: null says that no folder is chosen, while a key left out says
  // nothing about that field. So the folder of an inbox, or a connection whose mailbox could not
  // be read, is not sent as emptied. The caseId goes along only for a new zone.
  return {
    name: form.name.trim().slice(0, ZONE_LIMITS.name),
    icon: form.icon,
    color: form.color,
    presets: Object.fromEntries(presets),
    rules: form.rules.flatMap((row) => ruleFromRow(row) ?? []),
    ...(!zone?.isInbox && { folderId: form.folderId || null }),
    ...(hasMailbox && { outlookFolderId: form.outlookFolderId || null }),
    ...(!zone && caseId && { caseId }),
  }
}
