/*
 * Sets up a tenant's first folders and its inbox zone. addStarterFolders stores the inbox, then
 * the templates in the order of their list, and addFolder turns each template into a record and
 * calls itself for the children. Each call makes new ids and looks for nothing that exists, so it
 * belongs at the start of a tenant, once.
 */
import { randomUUID } from 'node:crypto'
import {
  authoritiesFolder,
  bankFolder,
  contractsFolder,
  correspondenceFolder,
  FOLDER_FIELDS,
  incomingInvoicesFolder,
  needsReviewSmartFolder,
  openInvoicesSmartFolder,
  outgoingInvoicesFolder,
  personnelFolder,
  type PackFolder,
} from '@vandrel/shared'
import type { Folder } from '../documents/document'
import type { Server } from '../server'

const { sender, date, amount, project } = FOLDER_FIELDS

/** The folders with which every space begins, below the inbox. */
const STARTER_FOLDERS: readonly PackFolder[] = [
  incomingInvoicesFolder([], { projectLabel: 'Projekt' }),
  outgoingInvoicesFolder({ projectLabel: 'Projekt' }),
  {
    key: 'auftraege',
    name: 'Angebote & Lieferscheine',
    icon: 'truck',
    color: 'teal',
    description: 'Was angeboten, bestellt, bestätigt und geliefert wurde.',
    docTypes: ['angebot', 'bestellung', 'auftragsbestaetigung', 'lieferschein'],
    fields: [sender('Lieferant'), date(), amount(), project('Projekt')],
  },
  contractsFolder(),
  authoritiesFolder(),
  bankFolder(),
  correspondenceFolder(),
  personnelFolder(),
  openInvoicesSmartFolder(),
  needsReviewSmartFolder(),
]

export function addStarterFolders(records: Server['records'], tenantId: string) {
  const inbox: PackFolder = {
    key: 'eingang',
    name: 'Eingang',
    icon: 'inbox',
    color: 'gray',
    description: 'Was noch keinen Platz hat.',
  }
  addFolder(records, tenantId, inbox, { order: 0, isInbox: true })
  // The inbox has place 0, so the template at index 0 gets 1 and the list's order is the order of
  // the folders.
  STARTER_FOLDERS.forEach((folder, at) => addFolder(records, tenantId, folder, { order: at + 1 }))
  // The zone names no folder, though the inbox folder exists by now; what the two have in common
  // is isInbox. The same mark keeps the zone routes from deleting it.
  records.put('zones', {
    id: randomUUID(),
    tenantId,
    name: 'Eingang',
    icon: 'inbox',
    color: 'yellow',
    folderId: null,
    caseId: null,
    presets: {},
    rules: [],
    isInbox: true,
    autoStampReceived: false,
  })
}

/**
 * The place is spread last, so its order, parent and inbox mark win over the defaults in the
 * record. Lists are copied, which keeps a stored folder from sharing them with its template. A
 * field without a source of its own reads from its key.
 */
function addFolder(
  records: Server['records'],
  tenantId: string,
  template: PackFolder,
  place: Pick<Folder, 'order'> & Partial<Folder>,
) {
  const { name, icon, color, description = '', kind = 'folder', smartQuery = null } = template
  const { id } = records.put('folders', {
    id: randomUUID(),
    tenantId,
    parentId: null,
    caseId: null,
    isInbox: false,
    name,
    icon,
    color,
    description,
    kind,
    smartQuery,
    // What a firm sends is not filed by itself: uploads are what it received.
    docTypes: template.direction === 'out' ? [] : [...(template.docTypes ?? [])],
    fields: (template.fields ?? []).map((field, order) => ({
      id: randomUUID(),
      key: field.key,
      label: field.label,
      type: field.type,
      sourceKey: field.sourceKey ?? field.key,
      required: field.required ?? false,
      options: [...(field.options ?? [])],
      order,
      readOnly: false,
    })),
    ...place,
  })
  // The parent has to be stored first because its id goes into the children, whose order starts at
  // 0 again within each parent.
  template.children?.forEach((child, order) => addFolder(records, tenantId, child, { order, parentId: id }))
}
