/*
 * Builds folder nodes, folder fields and filing zones for tests. One string supplies the identity
 * and the visible name, the rest gets plain defaults, and `more` is spread later so that a test
 * states just what matters to it.
 */
import type { FilingZone, FolderField, FolderNode } from '@vandrel/shared/wire/folders'

/** A folder named after its id; its children learn who their parent is. */
export function folderNode(id: string, more: Partial<FolderNode> = {}): FolderNode {
  // `children` follows `...more` so that the copies with a parent win over the ones passed in. In
  // `folderNode('Bau', { children: [folderNode('Hofer')] })` Hofer gets the `parentId` "Bau". The
  // parent is the `id` argument, even if `more` overrides the node's own id.
  return {
    id,
    name: id,
    icon: null,
    color: 'yellow',
    kind: 'folder',
    parentId: null,
    caseId: null,
    isInbox: false,
    total: 0,
    count: 0,
    needsYou: 0,
    ...more,
    children: (more.children ?? []).map((child) => ({ ...child, parentId: id })),
  }
}

/** Eingang, Bau › Hofer › Fotos, Verträge and the saved search Offen. */
export const sampleTree = () => [
  folderNode('Eingang', { isInbox: true }),
  folderNode('Bau', { children: [folderNode('Hofer', { children: [folderNode('Fotos')] })] }),
  folderNode('Verträge'),
  folderNode('Offen', { kind: 'smart' }),
]

/**
 * Overriding `id` or `label` in `more` leaves `key` as it was given.
 */
export const folderField = (key: string, more: Partial<FolderField> = {}): FolderField => ({
  id: key,
  key,
  label: key,
  type: 'text',
  sourceKey: null,
  required: false,
  options: [],
  order: 0,
  readOnly: false,
  ...more,
})

export const filingZone = (id: string, more: Partial<FilingZone> = {}): FilingZone => ({
  id,
  name: id,
  icon: null,
  color: null,
  folderId: null,
  folder: null,
  presets: {},
  rules: [],
  outlookFolderId: null,
  caseId: null,
  isInbox: false,
  autoStampReceived: false,
  today: 0,
  needsYou: 0,
  documentCount: 0,
  recent: [],
  health: null,
  ...more,
})
