/*
 * Keeps the rows that the cold chain check and the recall search read, taken from two submitted
 * log forms. notePharmacyForm chooses the table by the form's title and stores the document's id
 * with the row. Readers pass rows through holds, so a row drops out once its document no longer
 * counts, without being deleted itself.
 */
import { parseLooseAmount, type FormValues } from '@vandrel/shared'
import { firmTable, staff, wholeFirm, type Firm } from '../core/session'
import { counts, documents } from '../documents/documents'

export const TEMPERATURE_LOG = 'Temperaturprotokoll'

/** A temperature that somebody read and wrote into the form for it. */
export interface Reading {
  id: string
  area: string
  date: string
  tMin: number | null
  tMax: number | null
  marked: boolean
  handled: boolean
  documentId: string | null
}

interface RecallCase {
  id: string
  documentId?: string | null
  date: string | null
  article: string
  batches: string
  done: boolean
}

export const readings = firmTable<Reading>('temperatureReadings', { visibleTo: staff })
export const recallCases = firmTable<RecallCase>('recallCases', { visibleTo: staff })

/** Not what was written down by mistake, and thrown away. */
export function holds(firm: Firm, { documentId }: Pick<RecallCase, 'documentId'>) {
  // A row without a document, or whose document can't be found, still holds.
  const paper = documents(wholeFirm(firm)).get(documentId ?? null)
  return !paper || counts(paper)
}

const textOf = (value: unknown) => (typeof value === 'string' ? value.trim() : '')

/**
 * Only a real true marks a deviation, while any measure that isn't blank counts as handled.
 */
export const readingIn = (values: FormValues): Omit<Reading, 'id' | 'documentId'> => ({
  area: textOf(values.bereich),
  date: textOf(values.datum),
  tMin: parseLooseAmount(values.t_min),
  tMax: parseLooseAmount(values.t_max),
  marked: values.abweichung === true,
  handled: textOf(values.massnahme) !== '',
})

/** Keeps what the checks need of the pharmacy's two log forms. */
export function notePharmacyForm(firm: Firm, title: string, values: FormValues, documentId: string | null) {
  // Titles must match exactly; other forms leave no row.
  if (title === TEMPERATURE_LOG) readings(firm).add({ ...readingIn(values), documentId })
  if (title === 'Chargenrückruf bearbeiten') {
    recallCases(firm).add({
      documentId,
      date: textOf(values.datum) || null,
      article: textOf(values.artikel),
      batches: textOf(values.charge),
      done: values.erledigt === true,
    })
  }
}
