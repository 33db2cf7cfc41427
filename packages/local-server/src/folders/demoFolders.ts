/*
 * Replaces the folders of a demo firm with a carpenter's, complete with project folders, access
 * rules and smart folders. Groups and cases are read, not made, so they must be there before this
 * runs. Folders are added one after the other through add, and only the construction sites need
 * the result of an earlier call, as the parent of their subfolders.
 */
import {
  authoritiesFolder,
  bankFolder,
  contractsFolder,
  correspondenceFolder,
  FOLDER_FIELDS,
  incomingInvoicesFolder,
  makeFolderField,
  needsReviewSmartFolder,
  openInvoicesSmartFolder,
  outgoingInvoicesFolder,
  personnelFolder,
} from '@vandrel/shared'
import { cases } from '../cases/cases'
import type { Firm } from '../core/session'
import type { Demo } from '../core/subject'
import { groups } from '../groups/groups'
import { folders, type AccessRule } from './folders'
import { addPackFolder } from './starterFolders'

const { sender, date, amount, grossOrDue, paid, due, project, invoiceNumber } = FOLDER_FIELDS

/** For demo records, which name their folder. */
export const folderNamed = (firm: Firm, name: string) => folders(firm).where('name', name)[0]!

/** The folders of a carpenter's office, in place of those that a firm begins with. */
export function arrangeDemoFolders({ owner, admin, member, guest }: Demo) {
  // The inbox is the one folder that stays; no other is created in its place below.
  for (const { id } of folders(owner).where('isInbox', false)) folders(owner).remove(id)
  // With the owner bound as the first argument, each call gives just the template and, if needed,
  // its place.
  const add = addPackFolder.bind(null, owner)
  const groupIds = groups(owner)
    .list()
    .map(({ id }) => id)
  // The same rule is used for both kinds of invoices, the tax office and the bank. It names the
  // guest and every group that exists at this moment.
  const access: AccessRule = { mode: 'people', userIds: [guest.account.id], groupIds } // the tax adviser reads along

  const invoiceFields = [
    date('Belegdatum'),
    grossOrDue('Betrag', true),
    paid(),
    due(),
    invoiceNumber(),
    sender('Lieferant', true),
    project(),
  ]
  // The fields come after the spread and so replace the template's own columns.
  add({ ...incomingInvoicesFolder([], { name: 'Rechnungen' }), fields: invoiceFields }, { access })
  add(outgoingInvoicesFolder({ projectLabel: 'Projekt' }), { access })
  add({
    name: 'Angebote',
    icon: 'file-signature',
    color: 'violet',
    description: 'Angebote, Bestellungen und Auftragsbestätigungen.',
    docTypes: ['angebot', 'bestellung', 'auftragsbestaetigung'],
    fields: [date(), amount(), makeFolderField('valid_until', 'Gültig bis', 'date'), project()],
  })
  add({
    name: 'Lieferscheine',
    icon: 'truck',
    color: 'teal',
    description: 'Was in der Werkstatt angekommen ist.',
    docTypes: ['lieferschein'],
    fields: [
      date('Geliefert'),
      sender('Lieferant'),
      makeFolderField('checked', 'Ware geprüft', 'checkbox'),
      project(),
    ],
  })
  // The result is kept because the project folders below need its id.
  const sites = add(
    { name: 'Baustellen', icon: 'helmet-safety', color: 'teal', description: 'Ein Ordner je Auftrag.' },
    { packKey: 'bau/projekte' }, // where the folders of new projects go
  )
  // One folder for each case that exists now, tied to it by caseId. With no cases, the parent
  // simply stays empty.
  for (const { id, name } of cases(owner).list()) {
    // Only the owner and the member are listed here; the admin and the guist aren't.
    const memberIds = [owner.account.id, member.account.id]
    add(
      { name, icon: 'helmet-safety', color: 'teal' },
      { kind: 'project', parentId: sites.id, caseId: id, memberIds },
    )
  }
  add(contractsFolder())
  add(authoritiesFolder({ name: 'Finanzamt' }), { access })
  add(bankFolder(), { access })
  add(correspondenceFolder())
  // The empty list drops whatever subfolders the template brings along.
  add({ ...personnelFolder(), children: [] })
  // add works in the owner's name, so the admin has to be named as the creator as well as in the
  // access rule.
  add(
    { name: 'Leyla privat', icon: 'lock', color: 'gray' },
    {
      access: { mode: 'private', userIds: [admin.account.id], groupIds: [] },
      createdBy: admin.account.id,
    },
  )

  // Name and icon are overridden after the spread; what the folder searches for stays that of the
  // template.
  add({ ...openInvoicesSmartFolder(), name: 'Unbezahlt', icon: 'magnifying-glass' })
  // It gathers documents by their tag wherever they lie, so it has a query and columns but no
  // document types.
  add({
    name: 'Mit Garantie',
    icon: 'magnifying-glass',
    color: 'violet',
    kind: 'smart',
    smartQuery: { anyTags: ['Garantie'] },
    fields: [sender('Händler'), date('Gekauft'), amount()],
  })
  add(needsReviewSmartFolder())
}
