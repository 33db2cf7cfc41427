/*
 * Suggests folders for the staged files of a run, and makes those the user chose. The proposal
 * only counts, over a sample, and stores nothing. The chosen list comes back from the client, so
 * its shape is checked again before each entry is found or added. Both halves look for existing
 * folders by the same comparison.
 */
import { docTypeLabel, isDocTypeId, isRecord } from '@vandrel/shared'
import type { FolderProposal } from '@vandrel/shared/wire/dataTransfer'
import { together, type Session } from '../core/session'
import { addFolder, folders, type StoredFolder } from '../folders/folders'
import { Input } from '../http/input'
import { invalid } from '../http/refusal'
import type { StagedFile } from './imports'
import { tally } from './plan'

const SAMPLE = 500
const NAME_MAX = 80
const FOLDERS_MAX = 100

/**
 * Only siblings are compared, without regard to case: “post” finds “Post” under the same parent,
 * but not one elsewhere. Smart folders are passed over.
 */
const folderCalled = (session: Session, name: string, parentId: string | null) =>
  folders(session).find(
    (one) =>
      one.parentId === parentId && one.kind !== 'smart' && one.name.toLowerCase() === name.toLowerCase(),
  )

/** A folder for each type of document, and in it one for each sender who wrote more than once. */
export function proposeFolders(session: Session, files: readonly StagedFile[]): FolderProposal {
  const sample = files.slice(0, SAMPLE)
  const types = tally(sample.map(({ docType }) => docType)).filter(([docType]) => docType !== 'sonstiges')
  return {
    sampled: sample.length,
    folders: types.map(([docType, count]) => {
      const name = docTypeLabel(docType, true)
      // Cut here to the length that createChosenFolders accepts for a name. Senders who differ
      // only after that are counted as one.
      const senders = sample.flatMap((file) =>
        file.docType === docType && file.sender ? file.sender.slice(0, NAME_MAX) : [],
      )
      // Senders A, A and B give one child, A with a count of 2.
      const children = tally(senders).flatMap(([name, count]) => (count > 1 ? { name, count } : []))
      return { name, docType, count, exists: !!folderCalled(session, name, null), children }
    }),
  }
}

export function createChosenFolders(session: Session, chosen: unknown) {
  if (!Array.isArray(chosen) || chosen.length > FOLDERS_MAX || !chosen.every(isRecord))
    throw invalid('folders', 'Die Liste ist ungültig.')
  const counts = { created: 0, reused: 0 }

  function provide(given: unknown, parentId: string | null, more?: Partial<StoredFolder>) {
    const name = new Input({ name: given }).text('name', { label: 'Der Name', max: NAME_MAX })
    const known = folderCalled(session, name, parentId)
    counts[known ? 'reused' : 'created'] += 1
    return known ?? addFolder(session, { name, parentId, createdBy: session.account.id, ...more })
  }

  together(session, () => {
    for (const folder of chosen) {
      // The parent comes first, as its id is the parentId of the children.
      const { id } = provide(folder.name, null, {
        docTypes: isDocTypeId(folder.docType) ? [folder.docType] : [],
      })
      for (const name of new Input(folder).texts('children', SAMPLE)) provide(name, id)
    }
  })
  return counts
}
