/*
 * Keeps the records of an import and describes a run to the client. A run owns staged and skipped
 * files, tied to it by runId. It goes from staging to running to done, or is cancelled, and takes
 * files only while staging. The counts and the folder tree are not stored: describeImport works
 * them out from the staged files each time.
 */
import type { ImportRun, ImportTreeNode } from '@vandrel/shared/wire/dataTransfer'
import { everybody, firmTable, type Firm, type Session } from '../core/session'
import { Refusal } from '../http/refusal'
import type { Impression } from '../reading/skim'

export interface StoredImport {
  id: string
  createdBy: string
  status: 'staging' | 'running' | 'done' | 'cancelled'
  /**
   * From an old folder's path, such as “Alt/Post”, to the id of the folder that takes its files.
   */
  mapping: Record<string, string>
  skipDuplicates: boolean
}

/** A file that waits for the user's yes; its bytes lie in the upload folder under its id. */
export interface StagedFile extends Impression {
  id: string
  runId: string
  /** The names of the old folders around it, outermost first. They are labels, never a place on this machine. */
  folders: string[]
  fileName: string
  mime: string
  sizeBytes: number
  sha256: string
  /**
   * Set when the file is staged, against the run and the archive as they were then. What filing
   * finds later stands in outcome.
   */
  isDuplicate: boolean
  /**
   * Null until the file has had its turn; a resumed run takes up just these.
   */
  outcome: 'filed' | 'duplicate' | 'failed' | null
}

export const imports = firmTable<StoredImport>('imports', {
  missing: 'Diesen Import gibt es nicht mehr.',
  visibleTo: (session) => (run) => run.createdBy === session.account.id,
})

/**
 * Open to everybody, so callers who act for a user must find the run through imports first, which
 * checks who made it.
 */
export const stagedFiles = firmTable<StagedFile>('importFiles', { visibleTo: everybody })

export const skippedFiles = firmTable<{ id: string; runId: string; path: string; reason: string }>(
  'importSkips',
  { visibleTo: everybody },
)

export const filesOf = (firm: Firm, runId: string) => stagedFiles(firm).where('runId', runId)

/** A run that still takes files and decisions. */
export function findStagingImport(session: Session, id: string | undefined) {
  const run = imports(session).require(id)
  if (run.status !== 'staging')
    throw new Refusal(409, 'import_closed', 'Dieser Import ist schon gestartet oder abgebrochen.')
  return run
}

export function describeImport(firm: Firm, { id, status }: StoredImport): ImportRun {
  const files = filesOf(firm, id)
  // ended(null) counts the files still waiting, so with 10 files and 4 waiting, 6 are processed.
  const ended = (outcome: StagedFile['outcome']) => files.filter((file) => file.outcome === outcome).length
  const tree = treeOf(files)
  return {
    id,
    status,
    total: files.length,
    duplicates: status === 'done' ? ended('duplicate') : tree.duplicates,
    skipped: skippedFiles(firm)
      .where('runId', id)
      .map(({ path, reason }) => ({ path, reason })),
    tree,
    processed: files.length - ended(null),
    filed: ended('filed'),
    failed: ended('failed'),
  }
}

/** "a", "a/b", "a/b/c" */
export const folderPathsOf = ({ folders }: StagedFile) =>
  folders.map((_, depth) => folders.slice(0, depth + 1).join('/'))

function treeOf(files: readonly StagedFile[]): ImportTreeNode {
  const nodes = new Map<string, ImportTreeNode>()
  function nodeAt(path: string, parent?: ImportTreeNode) {
    if (!nodes.has(path)) {
      nodes.set(path, { name: path.split('/').at(-1)!, path, total: 0, duplicates: 0, children: [] })
      parent?.children.push(nodes.get(path)!)
    }
    return nodes.get(path)!
  }
  for (const file of files) {
    let node: ImportTreeNode | undefined
    // The empty path is the root. A file in a/b adds one to the root, to “a” and to “a/b”, so each
    // total includes the folders below.
    for (const path of ['', ...folderPathsOf(file)]) {
      node = nodeAt(path, node)
      node.total += 1
      node.duplicates += Number(file.isDuplicate)
    }
  }
  for (const { children } of nodes.values()) children.sort((a, b) => a.name.localeCompare(b.name, 'de'))
  // With no files this makes an empty root.
  return nodeAt('')
}
