/*
 * Converts a mail rule between its stored shape and the editor's, where missing values are empty
 * strings, and checks and describes it. A rule enters through ruleToForm, is edited as text,
 * checked by validateRuleForm and leaves through ruleFormToPayload. The conversion doesn't check
 * anything itself, so the check has to come before sending.
 */
import type { MailRule, MailRuleBody, MailRuleScope } from '@vandrel/shared/wire/mail'
import { withoutNames } from '@/platform/mailAddresses'
import { parseRuleTags } from '../filingChoices'

/**
 * The error text in validateRuleForm repeats this number and must change with it.
 */
const TAG_LENGTH_MAX = 40

/** A rule as it stands in the editor: every text may be empty. */
export interface MailRuleForm {
  name: string
  enabled: boolean
  outlookFolderId: string
  outlookFolderName: string
  senderPattern: string
  subjectContains: string
  scope: MailRuleScope
  targetFolderId: string
  targetCaseId: string
  tags: string
}

/** In the order in which they are offered. */
export const ruleScopeLabels: Readonly<Record<MailRuleScope, string>> = {
  attachments: 'Nur Anhänge',
  all: 'Mail und Anhänge',
  mail: 'Nur die Mail',
}

/**
 * A function, so that each editor gets an object of its own to change.
 */
export const emptyRuleForm = (): MailRuleForm => ({
  name: '',
  enabled: true,
  outlookFolderId: '',
  outlookFolderName: '',
  senderPattern: '',
  subjectContains: '',
  scope: 'attachments',
  targetFolderId: '',
  targetCaseId: '',
  tags: '',
})

/**
 * Tags are joined with commas, which parseRuleTags splits again on the way back.
 */
export const ruleToForm = (rule: MailRule): MailRuleForm => ({
  name: rule.name,
  enabled: rule.enabled,
  outlookFolderId: rule.outlookFolderId ?? '',
  outlookFolderName: rule.outlookFolderName ?? '',
  senderPattern: rule.senderPattern ?? '',
  subjectContains: rule.subjectContains ?? '',
  scope: rule.scope,
  targetFolderId: rule.targetFolderId ?? '',
  targetCaseId: rule.targetCaseId ?? '',
  tags: rule.tags.join(', '),
})

/**
 * Blank text becomes null: ' ' as subject is trimmed to '' and sent as null. The folder's name is
 * sent only along with its id, since a name may be left in the form after the folder was taken
 * back.
 */
export const ruleFormToPayload = (form: MailRuleForm): MailRuleBody => ({
  name: form.name.trim(),
  enabled: form.enabled,
  outlookFolderId: form.outlookFolderId || null,
  outlookFolderName: (form.outlookFolderId && form.outlookFolderName) || null,
  senderPattern: withoutNames(form.senderPattern).trim() || null,
  subjectContains: form.subjectContains.trim() || null,
  scope: form.scope,
  targetFolderId: form.targetFolderId || null,
  targetCaseId: form.targetCaseId || null,
  tags: parseRuleTags(form.tags),
})

/**
 * Keyed by form field, so a message can be shown beside its input; an empty object means that the
 * form may be sent.
 */
export type MailRuleErrors = Partial<Record<keyof MailRuleForm, string>>

export function validateRuleForm({
  name,
  outlookFolderId,
  senderPattern,
  tags,
}: MailRuleForm): MailRuleErrors {
  const errors: MailRuleErrors = {}
  if (!name.trim()) errors.name = 'Die Regel braucht einen Namen.'
  // One source is enough. With neither a folder nor a sender the error stands at the sender; a
  // subject alone doesn't count.
  if (!outlookFolderId && !senderPattern.trim())
    errors.senderPattern = 'Gib einen Absender an – oder wähle einen Outlook-Ordner.'
  // Measured on the parsed tags, not on the whole text, so several short tags may together be
  // longer than 40.
  if (parseRuleTags(tags).some((tag) => tag.length > TAG_LENGTH_MAX))
    errors.tags = 'Schlagworte höchstens 40 Zeichen.'
  return errors
}

/** "Posteingang · von @vogt.example → Nur Anhänge in „Rechnungen“" */
export function ruleSummary(
  rule: MailRuleBody,
  folderLabel: (folderId: string) => string | null | undefined,
): string {
  // Empty parts are null or '' and are filtered out below, so no stray separator is left.
  const source = [
    rule.outlookFolderName ? `Ordner „${rule.outlookFolderName}“` : 'Posteingang',
    rule.senderPattern && `von ${rule.senderPattern}`,
    rule.subjectContains && `Betreff enthält „${rule.subjectContains}“`,
  ]
  // A target whose folder has no label, for instance because it is gone, is described like a rule
  // without a target.
  const target = rule.targetFolderId && folderLabel(rule.targetFolderId)
  const place = target ? ` in „${target}“` : ' (Vandrel sortiert)'
  return `${source.filter(Boolean).join(' · ')} → ${ruleScopeLabels[rule.scope]}${place}`
}
