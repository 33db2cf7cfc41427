import { TAX_RETURN_LABELS, type IndustryPack, type TaxReturn } from '@vandrel/shared'
import type { FilingRhythm, TaxClient, TaxClientDetails } from '@vandrel/shared/wire/taxClients'
import { cases, visibleWithCase } from '../cases/cases'
import { addCase } from '../cases/newCase'
import { firmTable, together, wholeFirm, type Firm, type Session } from '../core/session'
import { directionOf, textOf, type StoredDocument } from '../documents/documents'
import { folders, projectIdOf } from '../folders/folders'
import { addPackFolder } from '../folders/starterFolders'
import type { Input } from '../http/input'
import { invalid } from '../http/refusal'
import { isLawFile } from '../law/lawCases'
import { appliedPacks } from '../packs/packs'

export const taxClients = firmTable<TaxClient>('taxClients', {
  missing: 'Diesen Mandanten gibt es nicht.',
  visibleTo: visibleWithCase,
})

const RHYTHMS: FilingRhythm[] = ['monat', 'quartal', 'jahr', 'keine']

export function readClient(input: Input): TaxClientDetails {
  const digits = (name: string, most: number) => {
    const text = input.optionalText(name, { label: 'Die Nummer', max: most })
    if (text && !/^\d+$/.test(text)) throw invalid(name, 'Die Nummer hat nur Ziffern.')
    return text
  }
  const returns = input.texts('erklaerungen', 20)
  if (returns.some((one) => !Object.hasOwn(TAX_RETURN_LABELS, one)))
    throw invalid('erklaerungen', 'Diese Erklärung gibt es nicht.')
  return {
    name: input.text('name', { label: 'Der Name', max: 160 }),
    kind: input.oneOf('kind', ['firma', 'person']),
    email: input.optionalText('email', { label: 'Die E-Mail', max: 200 }),
    steuernummer: input.optionalText('steuernummer', { label: 'Die Steuernummer', max: 40 }),
    beraterNr: digits('beraterNr', 7),
    mandantNr: digits('mandantNr', 5),
    ustRhythmus: input.oneOf('ustRhythmus', RHYTHMS),
    dauerfrist: input.flag('dauerfrist'),
    lohnRhythmus: input.oneOf('lohnRhythmus', RHYTHMS),
    erklaerungen: returns as TaxReturn[],
  }
}

/** A new client gets a case file, with a folder in it for what comes over the upload link. */
export function addClient(session: Session, packs: readonly IndustryPack[], details: TaxClientDetails) {
  return together(session, () => {
    const file = addCase(session, packs, { kind: 'case', name: details.name, number: details.mandantNr })
    const client = taxClients(session).add({ ...details, caseId: file.id })
    receiptFolder(session, client)
    return client
  })
}

export function changeClient(session: Session, id: string, details: TaxClientDetails) {
  return together(session, () => {
    const client = taxClients(session).patch(taxClients(session).require(id).id, details)
    cases(session).patch(client.caseId, { name: details.name })
    return client
  })
}

/** The office keeps it for somebody else. Other trades have case files, too, and put their own papers there. */
export function isClientsFile(firm: Firm, caseId: string | null): boolean {
  const file = cases(firm).get(caseId)
  return !!file && (isLawFile(firm, file) || taxClients(firm).where('caseId', file.id).length > 0)
}

/** A law office or a tax adviser. */
export const worksForClients = (firm: Firm) =>
  Boolean(appliedPacks(firm).get('kanzlei')) || taxClients(wholeFirm(firm)).list().length > 0

/** A bill that a client of the office has to pay and to book: it lies in the client's file, and isn't the office's own. */
export function isClientsBill(scope: Firm, document: StoredDocument): boolean {
  const firm = wholeFirm(scope)
  const { caseId, docType, history } = document
  const file = cases(firm).get(caseId)
  // In a law office the client sends such bills as evidence; court fees in the same file are the office's to pay.
  const isEvidence = () =>
    file && isLawFile(firm, file) && history.some(({ action }) => action === 'document.link_upload')
  const isOfClient = file && (taxClients(firm).where('caseId', file.id).length > 0 || isEvidence())
  // The office watches the days of its clients' notices.
  if (!isOfClient || docType === 'bescheid' || directionOf(firm, document) === 'out') return false
  const folder = folders(firm).get(document.folderId)
  if (!folder || projectIdOf(firm, folder) !== caseId) return false
  // A bill names who has to pay it: what the office has bought for a client lies in the file, too.
  return !textOf(firm, document).toLowerCase().includes(firm.tenant.name.toLowerCase())
}

/** Made anew when somebody has deleted it. */
export function receiptFolder(session: Session, { caseId, name }: TaxClient) {
  const firm = wholeFirm(session)
  const packKey = `${caseId}/belege`
  const parentId = folders(firm).where('caseId', caseId)[0]?.id ?? null
  return (
    folders(firm).where('packKey', packKey)[0] ??
    addPackFolder(
      firm,
      { name: parentId ? 'Belege' : `Belege ${name}`, icon: 'inbox', color: 'yellow', fields: [] },
      { parentId, packKey },
    )
  )
}
