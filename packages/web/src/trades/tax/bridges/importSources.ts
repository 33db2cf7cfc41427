/*
 * Describes the kinds of file import and brings the server's different answers into one shape of
 * row. Each source reads its file as the format needs, sends the content through bridgesApi
 * together with `apply`, and hands the answer to resultOf with a row builder of its own. A caller
 * can therefore pick an entry of IMPORT_SOURCES and show its result without knowing the format.
 * Errors and the review text pass through unchanged, and a failed read or request rejects the
 * promise of `run`.
 */
import { formatNumber } from '@vandrel/shared'
import type { BridgeImportAnswer, EFileRow, PracticeRow, PropertyRow } from '@vandrel/shared/wire/bridges'
import { bridgesApi } from '@/api/tables/bridgesApi'
import { fileToBase64 } from '@/platform/fileToBase64'
import { readExportedText, readFileText } from '@/platform/readFileText'

export type ImportSource = 'hv' | 'praxis' | 'xdomea'

export interface ImportRow {
  main: string
  sub: string
  state: string
}

export interface ImportResult {
  rows: ImportRow[]
  errors: string[]
  review: string | null
}

/**
 * Shared by practice rows and the documents of an e-file, so that both mark the gap with the same
 * words.
 */
export const MISSING_FILE = 'Datei fehlt'

/**
 * Null, undefined and empty parts drop out, so no separator is left dangling: a unit without a
 * tenant or area gets an empty line.
 */
const joined = (...parts: (string | null | undefined)[]) => parts.filter(Boolean).join(' · ')

const propertyRow = ({ objekt, einheit, mieter, flaeche, action }: PropertyRow): ImportRow => ({
  main: joined(objekt, einheit),
  sub: joined(mieter, flaeche === null ? null : `${formatNumber(flaeche)} m²`),
  state: action,
})

/**
 * A documentId outranks hasContent: a paper already matched to a document counts as assigned even
 * if the file brings no content for it.
 */
const practiceRow = ({ title, fileName, date, documentId, hasContent }: PracticeRow): ImportRow => ({
  main: title,
  sub: joined(fileName, date),
  state: documentId ? 'zugeordnet' : hasContent ? 'neu' : MISSING_FILE,
})

/** An e-file stands above its documents; only the first one of an archive counts. */
const eFileRows = ([file]: EFileRow[]): ImportRow[] =>
  file
    ? [
        { main: `Akte: ${file.betreff}`, sub: file.aktenzeichen ?? '', state: 'neu' },
        ...file.documents.map(({ title, fileName, date, found }) => ({
          main: title,
          sub: joined(fileName, date),
          state: found ? 'neu' : MISSING_FILE,
        })),
      ]
    : []

/**
 * `describe` takes the whole list rather than a single row, because one e-file becomes several
 * rows.
 */
const resultOf = <Row>(
  { rows, errors, review }: BridgeImportAnswer<Row>,
  describe: (rows: Row[]) => ImportRow[],
): ImportResult => ({ rows: describe(rows), errors, review })

interface Source {
  value: ImportSource
  label: string
  text: string
  accept: string
  run: (file: File, apply: boolean) => Promise<ImportResult>
}

export const IMPORT_SOURCES: readonly Source[] = [
  {
    value: 'hv',
    label: 'Hausverwaltung',
    text: 'CSV-Export aus Domus, Karthago, PowerHaus, casavi & Co. (Spalten Objekt, Einheit, Mieter …) oder eine OpenImmo-XML-Datei.',
    accept: '.csv,.txt,.xml,text/csv,application/xml',
    async run(file, apply) {
      const text = await readExportedText(file)
      // White space or ">" must follow the name, so a longer tag such as <immobilien> doesn't
      // count as a match. Whatever lacks the tag is sent as csv.
      const format = /<immobilie[\s>]/i.test(text) ? 'openimmo' : 'csv'
      return resultOf(await bridgesApi.hv(format, text, apply), (rows) => rows.map(propertyRow))
    },
  },
  {
    value: 'praxis',
    label: 'Praxis',
    text: 'GDT-Datei (Satzart 6310/6311 mit Dateiverweis) oder FHIR-DocumentReference als JSON. Patientendaten liest Vandrel dabei nicht.',
    accept: '.gdt,.txt,.json,application/json',
    async run(file, apply) {
      // Either sign is enough, since a browser may leave the type of a file empty.
      const isJson = /\.json$/i.test(file.name) || file.type === 'application/json'
      const answer = isJson
        ? await bridgesApi.fhir(await readFileText(file), apply)
        : await bridgesApi.gdt(await readFileText(file, true), apply)
      return resultOf(answer, (rows) => rows.map(practiceRow))
    },
  },
  {
    value: 'xdomea',
    label: 'E-Akte',
    text: 'ZIP-Archiv mit xdomea-Nachricht (Abgabe 0401) aus der E-Akte, z. B. d.velop oder enaio.',
    accept: '.zip,application/zip',
    // An archive is binary, so it travels as base64 and not as text.
    run: async (file, apply) => resultOf(await bridgesApi.xdomea(await fileToBase64(file), apply), eFileRows),
  },
]
