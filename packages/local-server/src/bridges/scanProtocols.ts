/*
 * Keeps protocols of paper that was scanned, and writes them out as text. A new protocol copies
 * title, page count and hash of its documents, so later changes to these don't alter it. Whether
 * paper and scan agree is not stored but worked out from the protocol by one rule, which decides
 * what may be saved and what the list shows. The names of the checks feed the stored answers, the
 * text and the template alike.
 */
import { formatIsoDate, todayIso } from '@vandrel/shared'
import type {
  PaperAfterScan,
  ScanCheck,
  ScanProtocol,
  ScanProtocolDraft,
} from '@vandrel/shared/wire/scanProtocols'
import { everybody, firmTable, wholeFirm, type Session } from '../core/session'
import { documents, findValidDocument } from '../documents/documents'
import type { Input } from '../http/input'
import { invalid } from '../http/refusal'

/**
 * The papers run parallel to documentIds: the same place in both lists means the same document.
 */
interface StoredProtocol extends ScanProtocolDraft {
  id: string
  scannedAt: string
  scannedBy: string
  /** As the papers were on that day. */
  papers: { title: string; pages: number; sha256: string }[]
}

export const scanProtocols = firmTable<StoredProtocol>('scanProtocols', {
  missing: 'Dieses Protokoll gibt es nicht.',
  visibleTo: everybody,
})

const CHECKS: Record<ScanCheck, string> = {
  vollstaendig: 'Alle Blätter gescannt',
  lesbar: 'Text und Stempel lesbar',
  rueckseiten: 'Rückseiten mit Inhalt erfasst',
  reihenfolge: 'Reihenfolge wie im Papier',
  farbe: 'Farbe erhalten, wo sie zählt',
}
const PAPER: Record<PaperAfterScan, string> = {
  aufbewahren: 'wird aufbewahrt',
  zurueckgeben: 'geht zurück',
  vernichten: 'wird nach der Frist vernichtet',
}

/**
 * A check added above is thereby also asked for, stored and printed. Protocols saved before it
 * have no answer to it and would no longer count as sound.
 */
const checkKeys = Object.keys(CHECKS) as ScanCheck[]
const pagesOf = ({ papers }: StoredProtocol) => papers.reduce((sum, { pages }) => sum + pages, 0)
/**
 * Both must hold: 7 pages of paper against 1 scanned page fail even with all checks passed, and so
 * does a single open check with equal pages.
 */
const isSound = (protocol: StoredProtocol) =>
  pagesOf(protocol) === protocol.paperPages && checkKeys.every((key) => protocol.checks[key])

export function addScanProtocol(session: Session, input: Input): StoredProtocol {
  // A document that is named twice would otherwise count its pages twice and spoil the comparison
  // with the paper.
  const documentIds = [...new Set(input.texts('documentIds'))]
  const papers = documentIds.map((id) => findValidDocument(session, id))
  if (papers.length === 0) throw invalid('documentIds', 'Wähl die gescannten Dokumente.')
  const { paperPages } = input.values
  // The value comes unchecked from the request, so a text such as "7" is refused as well. 0 is let
  // through here, but it is a deviation, as each document counts for at least one page.
  if (!Number.isInteger(paperPages) || Number(paperPages) < 0)
    throw invalid('paperPages', 'Die Seitenzahl ist ungültig.')
  const paperAfter = input.oneOf('paperAfter', ['aufbewahren', 'zurueckgeben', 'vernichten'])
  const checks = input.part('checks').values
  // Only a real true passes a check; anything else, or nothing, is stored as false. A date for the
  // destruction is read only if the paper is to be destroyed.
  const protocol = {
    documentIds,
    paperAfter,
    name: input.text('name', { label: 'Der Name', max: 200 }),
    paperPages: Number(paperPages),
    checks: Object.fromEntries(checkKeys.map((key) => [key, checks[key] === true])),
    deviations: input.optionalText('deviations', { max: 2000 }) ?? '',
    destroyAfter: paperAfter === 'vernichten' ? input.date('destroyAfter') : null,
    scannedAt: new Date().toISOString(),
    scannedBy: session.account.name,
    // A picture is one page, though nothing was read from it.
    papers: papers.map(({ title, pages, sha256 }) => ({ title, sha256, pages: Math.max(1, pages.length) })),
  }
  // Judged before saving, by the same rule as later in the list. A deviation needs a description,
  // and even with one the paper can't be marked for destruction.
  const isDifferent = !isSound({ ...protocol, id: '' })
  if (isDifferent && !protocol.deviations) throw invalid('deviations', 'Beschreib die Abweichung.')
  if (isDifferent && paperAfter === 'vernichten')
    throw invalid('paperAfter', 'Mit einer Abweichung bleibt das Papier erhalten.')
  return scanProtocols(session).add(protocol)
}

/**
 * The pages are those noted on the day of the scan, not those the documents have now.
 */
export const describeProtocol = (protocol: StoredProtocol): ScanProtocol => ({
  id: protocol.id,
  name: protocol.name,
  documentCount: protocol.papers.length,
  scannedPages: pagesOf(protocol),
  scannedAt: protocol.scannedAt,
  qualityOk: isSound(protocol),
})

/** Papers that the reader may not see are counted, but not named. Those deleted since then keep their names. */
export function protocolText(session: Session, protocol: StoredProtocol): string {
  // Hidden means that the firm has the document but this reader doesn't get it. A deleted one is
  // missing from both views, so it isn't hidden and its noted title is shown.
  const isHidden = (id: string) =>
    documents(wholeFirm(session)).get(id) !== undefined && documents(session).get(id) === undefined
  // The place links a title to its document, so neither list may be sorted or filtered on its own
  // before this.
  const papers = protocol.papers.map(({ title, ...paper }, at) => ({
    ...paper,
    title: isHidden(protocol.documentIds[at]!) ? 'Vertrauliches Dokument' : title,
  }))
  return [
    `Scan-Protokoll: ${protocol.name}`,
    `${formatIsoDate(todayIso(new Date(protocol.scannedAt)))}, ${protocol.scannedBy}`,
    `Seiten im Papier: ${protocol.paperPages}, gescannt: ${pagesOf(protocol)}`,
    '',
    ...checkKeys.map((key) => `[${protocol.checks[key] ? 'x' : ' '}] ${CHECKS[key]}`),
    ...(protocol.deviations ? ['', `Abweichung: ${protocol.deviations}`] : []),
    '',
    `Das Papier ${PAPER[protocol.paperAfter]}${protocol.destroyAfter ? `, frühestens am ${formatIsoDate(protocol.destroyAfter)}` : ''}.`,
    '',
    ...papers.map(({ title, pages, sha256 }) => `${title} (${pages} S.)\n  SHA-256 ${sha256}`),
    '',
  ].join('\n')
}

/**
 * The checks in point 4 come from the same list as those in the protocols, so the two can't drift
 * apart.
 */
export const PROCEDURE_TEMPLATE = `Verfahrensbeschreibung: Ersetzendes Scannen (Vorlage, bitte fachlich prüfen)

1. Wer scannt: [Namen]
2. Was gescannt wird: [Eingangspost, Belege …]
3. Womit: [Gerät, Auflösung, Farbe]
4. So wird geprüft: ${Object.values(CHECKS).join('; ')}.
5. Abweichungen stehen im Scan-Protokoll. Das Papier bleibt dann erhalten.
6. Wie lange das Papier nach dem Scan bleibt: [Frist]
7. Was nie vernichtet wird: [Urkunden, Verträge mit Originalunterschrift …]
`
