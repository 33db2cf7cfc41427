import { rmSync } from 'node:fs'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { inBackground } from '../core/background'
import type { Firm, Session } from '../core/session'
import { newTags } from '../documents/newTags'
import { folders, isClosed, projectIdOf } from '../folders/folders'
import { isToBook } from '../folders/outOfSight'
import { takeIn } from '../uploads/intake'
import { filesOf, folderPathsOf, imports, stagedFiles, type StagedFile, type StoredImport } from './imports'

export function startImport(session: Session, run: StoredImport) {
  void inBackground(session.server, `Import ${run.id}`, () => runImport(session, run))
}

/** Files what is left of a run, one file at a turn, so that the server goes on answering. */
async function runImport(session: Session, run: StoredImport) {
  const goesOn = () => !session.server.stopped.aborted && imports(session).get(run.id)?.status === 'running'
  for (const file of filesOf(session, run.id).filter(({ outcome }) => !outcome)) {
    await nextTurn()
    if (!goesOn()) return
    stagedFiles(session).patch(file.id, { outcome: fileOne(session, run, file) })
  }
  if (goesOn()) imports(session).patch(run.id, { status: 'done' })
}

/**
 * What lay under “Personal” is often a scan or a note that nothing else tells from a letter: it stays closed. A folder of
 * one project is no place for the papers of another one.
 */
const closedNamesake = (session: Session, { folders: names }: StagedFile) =>
  folders(session).find(
    (folder) =>
      folder.kind === 'folder' &&
      names.some((name) => name.toLowerCase() === folder.name.toLowerCase()) &&
      isClosed(session, folder) &&
      !projectIdOf(session, folder),
  )?.id

function fileOne(
  session: Session,
  { mapping, skipDuplicates }: StoredImport,
  file: StagedFile,
): StagedFile['outcome'] {
  const { id, fileName, mime, sizeBytes, sha256 } = file
  const mappedDepth = folderPathsOf(file).findLastIndex((path) => Object.hasOwn(mapping, path)) + 1
  const innermostMapped = file.folders.slice(0, mappedDepth).join('/')
  const folderId = innermostMapped
    ? mapping[innermostMapped]
    : !isToBook(file) && closedNamesake(session, file)
  try {
    const { document } = takeIn(session, {
      path: session.server.files.upload(id),
      fileName,
      mime,
      sizeBytes,
      sha256,
      clientId: id, // a file that was filed just before a stop is not filed again
      isCopyWanted: !skipDuplicates,
      fields: { source: 'import', ...(folderId && { folderId }) },
      // Often only an old folder's name tells which customer a paper belongs to.
      tags: newTags([], file.folders.slice(mappedDepth)),
    })
    return document.clientId === id ? 'filed' : 'duplicate'
  } catch (error) {
    console.error(`Import von ${id}:`, error)
    return 'failed'
  }
}

/** What is filed already stays. */
export function cancelImport(firm: Firm, runId: string) {
  for (const { id } of filesOf(firm, runId)) rmSync(firm.server.files.upload(id), { force: true })
  return imports(firm).patch(runId, { status: 'cancelled' })
}
