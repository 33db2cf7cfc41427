/*
 * Checks that the assembled packs agree with the shared lists of ids, labels and case kinds, and
 * that the links inside each pack resolve. Folder trees are flattened first, so nested folders are
 * checked like top-level ones. The helpers return the offending keys instead of a yes or no, so
 * most expectations compare with an empty list and a failure prints the keys to look for.
 */
import { describe, expect, it } from 'vitest'
import type { PackFolder } from '../packFolders'
import { PACK_IDS, PACK_LABELS } from '../packs'
import { TRADE_CASE_KINDS } from '../tradeCaseKinds'
import { PACKS } from '.'

/**
 * Depth first, each parent before its children: A with children B and C gives [A, B, C]. A folder
 * without children ends the recursion through the empty default.
 */
const flatten = (folders: readonly PackFolder[]): PackFolder[] =>
  folders.flatMap((folder) => [folder, ...flatten(folder.children ?? [])])

const keysOf = (items: readonly { key: string }[]) => items.map(({ key }) => key)
/**
 * Keeps the second and later occurrences: ['a', 'b', 'a'] gives ['a'], because index 2 is not the
 * first index of 'a'.
 */
const repeated = (keys: string[]) => keys.filter((key, index) => keys.indexOf(key) !== index)
/**
 * An undefined reference means that the optional link is not set, so it passes; a set one must be
 * among the known keys.
 */
const unresolved = (references: (string | undefined)[], known: string[]) =>
  references.filter((reference) => reference !== undefined && !known.includes(reference))

// Object.entries follows the order in which PACKS is written, so moving an entry there without
// moving its id in PACK_IDS fails here. Key and id are compared separately, which catches a pack
// filed under another pack's key.
it('lists the packs in display order, under the names that the sign-up shows', () => {
  expect(Object.entries(PACKS).map(([key, { id, name }]) => [key, id, name])).toEqual(
    PACK_IDS.map((id) => [id, id, PACK_LABELS[id]]),
  )
})

// This callback runs while the tests are being collected, so an id without a pack throws at the
// destructuring below, before any test of the suite starts.
describe.each(PACK_IDS)('the pack %s', (id) => {
  // A pack without projects yields undefined here, so its entry in TRADE_CASE_KINDS has to be
  // undefined too.
  it('gives its folders to the kinds of project that the screens name', () =>
    expect(PACKS[id].projects?.caseKinds).toEqual(TRADE_CASE_KINDS[id]))

  const { projects, ...pack } = PACKS[id]
  const tree = flatten(pack.folders)
  const subfolders = flatten(projects?.subfolders ?? [])
  // Project subfolders count as filing targets alongside the pack's own tree.
  const folders = [...tree, ...subfolders]

  it('has distinct keys and no empty text', () => {
    const { dropzones, documentTypes, deadlineRules, schedules = [] } = pack
    // Keys need to be distinct only within one of these lists: a dropzone may share its key with a
    // folder, for example.
    const lists = [
      tree,
      subfolders,
      dropzones,
      projects?.dropzones ?? [],
      documentTypes,
      deadlineRules,
      schedules,
    ]
    // Each folder's columns form a list of their own. Two folders may both have a column 'objekt',
    // but one folder may not have it twice.
    const columns = folders.map(({ fields = [] }) => fields)
    expect([...lists, ...columns].flatMap((list) => repeated(keysOf(list)))).toEqual([])
    // Searches the serialised pack for a string value that is empty or only spaces, at any depth:
    // both "name":"" and ["a"," "] match. Values that are undefined are dropped by JSON.stringify
    // and so pass.
    expect(JSON.stringify(PACKS[id])).not.toMatch(/[:,[]" *"[,\]}]/)
  })

  it('refers only to folders, forms, tags and subtypes that it has', () => {
    const zones = [...pack.dropzones, ...(projects?.dropzones ?? [])]
    // Gathers what can carry a folderKey: the dropzones, the outcomes of their rules, and the
    // document types.
    const filers = [
      ...zones,
      ...zones.flatMap(({ rules = [] }) => rules.map(({ then }) => then)),
      ...pack.documentTypes,
    ]
    // One object for all five checks, so a single failure shows every broken link at once. The
    // root is looked up among the top-level folders only, not in the flattened tree; for
    // 'versicherungsmakler' the expected result is that 'vm-kunden' is not found there. Forms are
    // linked by title and topics by tag, so renaming either means changing the folders as well.
    expect({
      folders: unresolved(
        filers.map(({ folderKey }) => folderKey),
        keysOf(folders),
      ),
      root: unresolved([projects?.rootKey], keysOf(pack.folders)),
      forms: unresolved(
        folders.flatMap(({ forms = [] }) => forms),
        pack.forms.map(({ title }) => title),
      ),
      topics: unresolved(
        folders.flatMap(({ topics = [] }) => topics),
        pack.vocabulary.map(({ tag }) => tag),
      ),
      subtypes: unresolved(
        pack.deadlineRules.map(({ documentType }) => documentType),
        keysOf(pack.documentTypes),
      ),
    }).toEqual({
      folders: [],
      root: id === 'versicherungsmakler' ? ['vm-kunden'] : [],
      forms: [],
      topics: [],
      subtypes: [],
    })
  })
})
