/*
 * Creates the folders that a new firm starts with, and turns folder templates into stored folders.
 * addStarterFolders makes the inbox first and then hands each template to addPackFolder, which
 * works out colour, columns and sensitivity and calls itself for the children. Nothing here looks
 * for existing folders, so a second run would add them again.
 */
import {
  authoritiesFolder,
  bankFolder,
  contractsFolder,
  correspondenceFolder,
  FOLDER_FIELDS,
  incomingInvoicesFolder,
  isSensitiveDocType,
  needsReviewSmartFolder,
  openInvoicesSmartFolder,
  outgoingInvoicesFolder,
  personnelFolder,
  type PackFolder,
  type Tone,
} from '@vandrel/shared'
import type { Firm } from '../core/session'
import { newField } from './fieldRoutes'
import { addFolder, FOLDER_COLORS, type StoredFolder } from './folders'

const { sender, date, amount, project } = FOLDER_FIELDS

/** The folders with which every space begins, below the inbox. */
const STARTER_FOLDERS: readonly PackFolder[] = [
  incomingInvoicesFolder([], { projectLabel: 'Projekt' }),
  outgoingInvoicesFolder({ projectLabel: 'Projekt' }),
  {
    key: 'angebote-lieferscheine',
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

export function addStarterFolders(firm: Firm) {
  addFolder(firm, {
    name: 'Eingang',
    icon: 'inbox',
    color: 'gray',
    description: 'Was noch keinen Platz hat.',
    isInbox: true,
  })
  for (const template of STARTER_FOLDERS) addPackFolder(firm, template)
}

/**
 * A missing tone, or one that isn't among the folder colours, becomes yellow.
 */
export const folderColorOf = (tone?: Tone) => FOLDER_COLORS.find((color) => color === tone) ?? 'yellow'

/** A bill without its date is left out of the tax adviser's month, so it can be typed where it wasn't read. */
export function columnsOf({ fields = [], direction }: Pick<PackFolder, 'fields' | 'direction'>) {
  // Only folders for incoming papers can lack the date; all others count as dated. With direction
  // in and just a sender column the result is the sender, then Belegdatum at the end. Each column
  // gets its own options array, so that a stored folder doesn't share it with the template.
  const isDated = direction !== 'in' || fields.some(({ sourceKey }) => sourceKey?.includes('@date'))
  return [...fields, ...(isDated ? [] : [date('Belegdatum')])].map(({ options = [], ...field }) => ({
    ...field,
    options: [...options],
  }))
}

export function addPackFolder(
  firm: Firm,
  template: Omit<PackFolder, 'key'> & { key?: string },
  more: Partial<StoredFolder> = {},
) {
  const {
    name,
    icon,
    description = '',
    kind = 'folder',
    smartQuery = null,
    direction = null,
    docTypes = [],
  } = template
  // What is passed in more comes last and so wins over the template; this is how a child gets its
  // parentId. The sensitivity follows from the template's docTypes even where topics leave the
  // stored list empty.
  const folder = addFolder(firm, {
    name,
    icon,
    description,
    kind,
    smartQuery,
    direction,
    packKey: template.key,
    color: folderColorOf(template.color),
    // This server can't tell a topic: „Fahrzeuge“ would get every letter, whatever it is about.
    docTypes: template.topics ? [] : [...docTypes],
    sensitive: docTypes.some(isSensitiveDocType),
    fields: columnsOf(template).map((field, order) => newField({ ...field, order })),
    ...more,
  })
  // The parent has to exist first, because its id goes into the children. They get nothing else
  // from more, so an override for the parent doesn't reach them.
  for (const child of template.children ?? []) addPackFolder(firm, child, { parentId: folder.id })
  return folder
}
