/*
 * Packs the documents of a session into a ZIP, followed by three lists about them. `listEntry`
 * builds the full record for Verzeichnis.json, and `listRow` flattens the same record for
 * Verzeichnis.csv, so both name the paths that the files really have in the archive. The lists are
 * worked out before the first file is read, so changes made during the packing do not show up in
 * them. The paths come from one `uniquePaths` for the whole archive, which makes the order of the
 * documents decide who gets a plain name.
 */
import { readFile } from 'node:fs/promises'
import { parse } from 'node:path'
import { docTypeLabel, DOCUMENT_STATUS_LABELS } from '@vandrel/shared'
import { cases } from '../cases/cases'
import type { Session } from '../core/session'
import { documentsOf, senderOf, summedAmount, type StoredDocument } from '../documents/documents'
import { currencyOf, isActive } from '../documents/facts'
import { describePlace } from '../folders/folders'
import { linksOf } from '../links/links'
import { berlinTimestamp } from '../schedules/cadence'
import { earlierVersionsOf, versionsOf } from '../uploads/replaceFile'
import { csv } from './csv'
import { openZip, refuseOversizedZip, safeName } from './zipFile'

/** Writes every document that the person may see into a ZIP, with its earlier versions, a list of them and their history. */
export async function packArchive(session: Session, target: string) {
  const { files, stopped } = session.server
  const documents = documentsOf(session)
  refuseOversizedZip(documents.flatMap((document) => versionsOf(session, document)))
  const pathFor = uniquePaths(session)
  const entries = documents.map((document) => listEntry(session, document, pathFor))
  // `entries` keeps the order of `documents`, so the same index finds the document of an entry.
  const rows = entries.map((entry, at) => listRow(entry, summedAmount(session, documents[at]!)))
  // Merges the histories of all documents into one sequence. The sort comes before the last step,
  // which replaces `at` by text for display.
  const events = documents
    .flatMap(({ history, title }) => history.map((entry) => ({ ...entry, title })))
    .sort((a, b) => a.at.localeCompare(b.at))
    .map(({ at, actor, label, title }) => [berlinTimestamp(Date.parse(at)), actor, label, title])

  const zip = await openZip(target)
  for (const { id, file } of entries.flatMap((entry) => [entry, ...entry.versions])) {
    // Lets a stopping server end a long export between two files. What was written so far stays at
    // `target`; removing it is up to the caller.
    stopped.throwIfAborted()
    await zip.add(file, await readFile(files.original(id)))
  }
  // The lists lie at the top and the documents below `Dokumente`, so no document can take the name
  // of a list.
  await zip.add('Verzeichnis.json', Buffer.from(JSON.stringify(entries, null, 2)))
  await zip.add('Verzeichnis.csv', csv([LIST_HEAD, ...rows]))
  await zip.add('Protokoll.csv', csv([['Zeit', 'Wer', 'Was', 'Dokument'], ...events]))
  return zip.close()
}

/**
 * The returned function remembers each path it hands out. A second one for the same archive would
 * give out names that are already taken.
 */
function uniquePaths(session: Session) {
  const taken = new Set<string>()
  return ({ folderId, fileName }: Pick<StoredDocument, 'folderId' | 'fileName'>) => {
    const { name, ext } = parse(fileName)
    const stem = ['Dokumente', ...(describePlace(session, folderId)?.path ?? []), name]
      .map(safeName)
      .join('/')
    // The ending is cleaned apart from the name, so cutting a long name does not cost it its
    // ending. An empty ending must skip `safeName`, which would make it `_`.
    const ending = ext && safeName(ext)
    let path = stem + ending
    // Compares in lower case, as some systems do not tell `A.pdf` from `a.pdf`. After
    // `Rechnung.pdf` and `Rechnung (2).pdf`, a `rechnung.PDF` in the same folder becomes `rechnung
    // (3).PDF`.
    for (let copy = 2; taken.has(path.toLowerCase()); copy++) path = `${stem} (${copy})${ending}`
    taken.add(path.toLowerCase())
    return path
  }
}

/**
 * Call it once per document: it takes paths from `pathFor`, so a second call would yield numbered
 * copies. The current file asks first and its earlier versions after it.
 */
function listEntry(session: Session, document: StoredDocument, pathFor: ReturnType<typeof uniquePaths>) {
  const { id, title, docType, status, documentDate, amountGross, tags, fieldValues, createdAt, sha256 } =
    document
  return {
    id,
    file: pathFor(document),
    title,
    docType,
    status,
    documentDate,
    sender: senderOf(session, document),
    amountGross,
    currency: amountGross === null ? null : currencyOf(document.facts),
    project: cases(session).get(document.caseId)?.name ?? null,
    tags,
    facts: document.facts
      .filter(isActive)
      .map(({ key, label, valueText }) => ({ key, label, value: valueText })),
    fieldValues,
    links: linksOf(session, document).map(({ status, other }) => ({ ...other, status })),
    createdAt,
    sha256,
    versions: earlierVersionsOf(session, document).map(({ id, fileName, versionNo, createdAt, sha256 }) => {
      const { name, ext } = parse(fileName)
      // `Rechnung.pdf` as version 1 becomes `Rechnung (Version 1).pdf`, beside the current file
      // even if that has moved since.
      const asVersion = `${name} (Version ${versionNo})${ext}`
      const file = pathFor({ folderId: document.folderId, fileName: asVersion })
      return { id, file, versionNo, createdAt, sha256 }
    }),
  }
}

/**
 * Must keep the order of the fields in `listRow`: only the position ties a heading to its value.
 */
const LIST_HEAD = [
  'Datei',
  'Titel',
  'Art',
  'Datum',
  'Absender',
  'Betrag',
  'Währung',
  'Projekt',
  'Schlagworte',
  'Felder',
  'Verknüpfungen',
  'Status',
  'Frühere Versionen',
]

/** Whoever adds up the list must not add what was credited. */
const listRow = (entry: ReturnType<typeof listEntry>, amount: number | null) => [
  entry.file,
  entry.title,
  docTypeLabel(entry.docType),
  entry.documentDate,
  entry.sender,
  amount,
  entry.currency,
  entry.project,
  entry.tags.join(', '),
  entry.facts.map(({ label, value }) => `${label}: ${value}`).join(' | '),
  entry.links.map(({ title }) => title).join(' | '),
  DOCUMENT_STATUS_LABELS[entry.status],
  entry.versions.map(({ file }) => file).join(' | '),
]
