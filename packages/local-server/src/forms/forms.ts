import type { FormTemplate, PackFolder } from '@vandrel/shared'
import type { FormRecord } from '@vandrel/shared/wire/forms'
import type { Kept } from '../core/collection'
import { everybody, firmTable, wholeFirm, type Firm } from '../core/session'
import { documents } from '../documents/documents'
import { accessOf, folderOfCase, folders, type StoredFolder } from '../folders/folders'
import { loadPacks, type FromPack } from '../packs/packs'

export type StoredForm = Kept & FromPack & Pick<FormRecord, 'name' | 'description' | 'schema' | 'status'>

export const forms = firmTable<StoredForm>('forms', {
  missing: 'Dieses Formular gibt es nicht mehr.',
  visibleTo: everybody,
})

/** One that was filled in. The client id tells a second sending from a second filling. */
export interface StoredSubmission {
  id: string
  formId: string
  clientId: string | null
  /** Null when it came over the form's public link. */
  userId: string | null
  documentId: string
  taskTitle: string | null
  createdAt: string
}

export const submissions = firmTable<StoredSubmission>('formSubmissions', { visibleTo: everybody })

/** It counts the papers that the reader sees: how often colleagues were ill is no guest's business. */
export const describeForm = (firm: Firm, { packKey: _packKey, ...form }: StoredForm): FormRecord => ({
  ...form,
  submissions: submissions(firm)
    .where('formId', form.id)
    .filter(({ documentId }) => documents(firm).get(documentId)).length,
})

export const isUsableSchema = (schema: Partial<FormTemplate>): schema is FormTemplate =>
  Array.isArray(schema.fields) &&
  schema.fields.length > 0 &&
  schema.fields.every((field) => typeof field?.key === 'string' && typeof field.label === 'string')

/** The keys of the folder for a form, and of those above it, innermost first. */
function keysOfFolderFor(title: string, all: readonly PackFolder[] = []): string[] {
  for (const { key, forms: titles, children } of all) {
    const below = keysOfFolderFor(title, children)
    if (below.length > 0 || titles?.includes(title)) return [...below, key]
  }
  return []
}

/**
 * The folder that a form's own pack means for it: a leave request is nobody's business but the office's. What belongs to a
 * project that not all may see goes into none that is open to all.
 */
export async function folderOf(
  firm: Firm,
  { packKey, schema }: StoredForm,
  caseId: string | null,
): Promise<StoredFolder | undefined> {
  // One made from a sentence may be a copy of the pack's.
  const original =
    packKey ?? forms(firm).find((one) => !!one.packKey && one.name === schema.title)?.packKey ?? ''
  const pack = Object.values(await loadPacks()).find(({ id }) => original.startsWith(`${id}/`))
  const ofFirm = keysOfFolderFor(schema.title, pack?.folders).map((key) => [key, `${pack!.id}/${key}`])
  const ofProject = keysOfFolderFor(schema.title, pack?.projects?.subfolders).map((key) => [
    `${caseId}/${key}`,
  ])
  const isOpen = (folder?: StoredFolder) => !folder || accessOf(firm, folder).rule.mode === 'company'
  const isPublic = isOpen(folderOfCase(firm, caseId ?? ''))
  return [...ofFirm, ...ofProject]
    .map((keys) => folders(wholeFirm(firm)).find(({ packKey: key }) => keys.includes(key ?? '')))
    .find((folder) => folder && (isPublic || !isOpen(folder)))
}
