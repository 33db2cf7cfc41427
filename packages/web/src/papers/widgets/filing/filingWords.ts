import type { DocumentFolder } from '@vandrel/shared/wire/documents'
import type { FilingReason, FilingSummary } from '@vandrel/shared/wire/filingSummary'

const REASONS: Record<FilingReason, string> = {
  zone: 'über die Ablagezone',
  rule: 'nach Deiner Regel',
  learned: 'wie Du es sonst machst',
  project: 'zum Projekt',
  pack: 'passend zum Branchenpaket',
  inbox: 'im Eingang',
  user: 'von Hand',
  kept: 'wo es lag',
}

/** The names from the top down to the folder. */
export const folderTrail = ({ path, name }: Pick<DocumentFolder, 'path' | 'name'>) =>
  path.length ? path : [name]

/** Why a document went into its folder; empty when the server gives a reason that we don't know. */
export const filingReason = ({ reason, by }: NonNullable<FilingSummary['folder']>) =>
  reason || REASONS[by] || ''

/** `overtaken` are the folders into which colleagues had put some of them meanwhile. */
export function movedText(moved: number, folderName: string, overtaken: readonly string[] = []) {
  const [text, lay] =
    moved === 1
      ? [`In „${folderName}“ verschoben. Ich merke mir das.`, 'lag es']
      : [`${moved} Dokumente in „${folderName}“ verschoben.`, 'lagen einige davon']
  const places = overtaken.map((name) => `„${name}“`).join(', ')
  return places ? `${text} Inzwischen ${lay} in ${places}.` : text
}
