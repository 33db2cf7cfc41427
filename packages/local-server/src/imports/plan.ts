/*
 * Works out what a mass import would cover, from the staged files alone, without changing them.
 * Most figures come from what was noted at staging. Only the free space and a possible index table
 * are read from the disk, so the uploads must still be there.
 */
import type { ImportIndexField, MassImportPlan } from '@vandrel/shared/wire/dataTransfer'
import { readFile, statfs } from 'node:fs/promises'
import type { Server } from '../core/server'
import type { StagedFile } from './imports'
import { readCsv } from './readCsv'

const NO_AI =
  'Auf diesem Rechner ist keine KI eingerichtet: Ich habe nur gezählt. Der Massen-Import lässt sich hier nicht starten, der normale Import schon.'

const INDEX_BYTES_MAX = 5 * 2 ** 20

/**
 * The first pattern that fits a heading wins, so the order counts: “Dateityp” is taken as file,
 * not as docType.
 */
const COLUMN_WORDS: [ImportIndexField, RegExp][] = [
  ['file', /datei|file/i],
  ['title', /titel|title|betreff/i],
  ['docType', /art$|typ/i],
  ['date', /datum|date/i],
  ['sender', /absender|lieferant|sender/i],
  ['amount', /betrag|summe|amount/i],
  ['tags', /schlagw|stichw|tags/i],
  ['folder', /ordner|folder/i],
]

/** Each value with how often it occurs, the most frequent first. */
export function tally<Value>(values: readonly Value[]): [Value, number][] {
  const counts = new Map<Value, number>()
  for (const value of values) counts.set(value, (counts.get(value) ?? 0) + 1)
  // The sort is stable, so values with equal counts stay in the order they first came: b, a, a, c
  // gives a 2, b 1, c 1.
  return [...counts].sort(([, a], [, b]) => b - a)
}

/** Counts what a mass import would cover. No AI reads here, so none is priced. */
export async function planOf(server: Server, files: readonly StagedFile[]): Promise<MassImportPlan> {
  const sum = (key: 'pages' | 'sizeBytes') => files.reduce((total, file) => total + file[key], 0)
  const pdfs = files.filter(({ mime }) => mime === 'application/pdf')
  // Counted among the PDFs only, as imageOnly is the rest of them: 10 PDFs, 7 with text, leave 3.
  const withText = pdfs.filter(({ hasText }) => hasText).length
  const years = tally(
    files.flatMap(({ documentDate }) => (documentDate ? Number(documentDate.slice(0, 4)) : [])),
  )
  // bavail counts the blocks an ordinary user may still fill, and bsize is the size of one, so
  // their product is in bytes.
  const { bavail, bsize } = await statfs(server.options.data)
  const neededBytes = sum('sizeBytes')
  return {
    files: files.length,
    pages: sum('pages'),
    pdfs: pdfs.length,
    withText,
    imageOnly: pdfs.length - withText,
    years: years.map(([year, count]) => ({ year, count })).sort((a, b) => b.year - a.year),
    estimate: { aiDocs: 0, eur: 0, eurImmediate: 0, hoursStage1: 0, nights: 0, months: 0, note: NO_AI },
    storage: { ok: neededBytes <= bavail * bsize, neededBytes, freeBytes: bavail * bsize },
    index: await findIndex(server, files),
  }
}

/** The first table with a column of file names. */
async function findIndex(server: Server, files: readonly StagedFile[]): Promise<MassImportPlan['index']> {
  // Bare names without folders, so files of the same name in two folders are one entry here.
  const fileNames = new Set(files.map(({ fileName }) => fileName))
  const tables = files.filter(
    ({ fileName, sizeBytes }) => /\.csv$/i.test(fileName) && sizeBytes <= INDEX_BYTES_MAX,
  )
  for (const { id, fileName } of tables) {
    const table = readCsv(await readFile(server.files.upload(id), 'utf8'))
    if (!table) continue
    const { columns, rows } = table
    const fields = columns.map(
      (column) => COLUMN_WORDS.find(([, words]) => words.test(column))?.[0] ?? 'ignore',
    )
    // If several headings speak of files, the first such column is used for matching. A table
    // without one is passed over, and the next is tried.
    const fileColumn = fields.indexOf('file')
    if (fileColumn < 0) continue
    // “2019/r1.txt” and “2019\r1.txt” both match a staged r1.txt. Case counts, and an empty or
    // absent cell matches only an empty name.
    const matched = rows.filter(({ cells }) =>
      fileNames.has(cells[fileColumn]?.split(/[\\/]/).at(-1) ?? ''),
    ).length
    const mapping = Object.fromEntries(columns.map((column, at) => [column, fields[at]!]))
    return { name: fileName, rows: rows.length, matched, columns, mapping }
  }
  return undefined
}
