/*
 * Loads the mail folders and workflows a zone can be connected to, and turns them into options for
 * select fields. Both lists load side by side, and a failed API call on one does not spoil the
 * other. Each option list starts with an empty value that stands for no connection.
 */
import type { MailFolder } from '@vandrel/shared/wire/mail'
import type { Workflow } from '@vandrel/shared/wire/workflows'
import { shallowRef } from 'vue'
import { isApiError } from '@/api/errors'
import { api } from '@/api/tables/api'
import { mailApi } from '@/api/tables/mailApi'
import type { SelectOption } from '@/design/selects/selectOption'
import { ignoring } from '@/platform/failures'
import { latest } from '@/platform/latest'

export const OUTLOOK_FOLDER_LABELS: Readonly<Record<string, string>> = {
  inbox: 'Posteingang',
  sentitems: 'Gesendete Elemente',
  drafts: 'Entwürfe',
  archive: 'Archiv',
  deleteditems: 'Gelöschte Elemente',
  junkemail: 'Junk-E-Mail',
}
/**
 * Folders with these well-known names are not offered, although they have labels above.
 */
const NOTHING_TO_FILE = ['deleteditems', 'junkemail', 'drafts', 'sentitems']

export function outlookFolderOptions(
  folders: readonly MailFolder[],
  currentId: string | null,
): SelectOption<string>[] {
  // An ordinary folder has no entry in the labels and keeps its own name.
  const options = folders
    .filter(({ wellKnown }) => !NOTHING_TO_FILE.includes(wellKnown ?? ''))
    .map(({ id, name, wellKnown }) => ({ value: id, label: OUTLOOK_FOLDER_LABELS[wellKnown ?? ''] ?? name }))
  // Without this the select would have no option for the stored id when its folder is gone or
  // filtered out.
  if (currentId && !options.some(({ value }) => value === currentId)) {
    options.push({ value: currentId, label: 'Bisher verbundener Ordner' })
  }
  return [{ value: '', label: 'Kein Outlook-Ordner' }, ...options]
}

export function workflowOptions(
  workflows: readonly Pick<Workflow, 'id' | 'name' | 'enabled'>[],
): SelectOption<string>[] {
  // Sorted as a copy, because sort would reorder the caller's array. Enabled ones come first, then
  // German alphabetical order decides.
  const options = [...workflows]
    .sort(
      (one, other) => Number(other.enabled) - Number(one.enabled) || one.name.localeCompare(other.name, 'de'),
    )
    .map(({ id, name, enabled }) => ({ value: id, label: enabled ? name : `${name} (aus)` }))
  return [{ value: '', label: 'Kein Ablauf' }, ...options]
}

/** What a zone can be connected to. `mailFolders` is null without a mailbox that answers. */
export function useZoneSources() {
  const mailFolders = shallowRef<MailFolder[] | null>(null)
  const workflows = shallowRef<Workflow[]>([])
  const loads = latest()

  async function load() {
    // Starting anew makes an earlier load out of date, and its results are dropped by the check
    // below.
    const { signal, isCurrent } = loads.start()
    const [folders, flows] = await Promise.all([
      mailApi.folders(signal).catch(ignoring(isApiError)),
      api.workflows.list(signal).catch(ignoring(isApiError)),
    ])
    if (!isCurrent()) return
    // Null says that the folders could not be read; an empty array would say that the mailbox has
    // none.
    mailFolders.value = folders ?? null
    workflows.value = flows ?? []
  }

  return { mailFolders, workflows, load }
}
