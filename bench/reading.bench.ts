/*
 * Measures how well invoices are read, against the right answers kept in expected.json. Each file
 * goes through readContent on a server opened over a temporary data folder, and factsIn turns the
 * content into facts as for a new document. A file whose e-invoice data name a time for payment
 * has to yield a due date. A PDF is then judged a second time with those data taken away, so that
 * the sum and date must come from its pages. The counters end up in four measurements with limits.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { factNeedsCheck } from '@vandrel/shared'
import { openServer } from '../packages/local-server/src/core/server'
import { newDocument } from '../packages/local-server/src/documents/documents'
import { activeFact } from '../packages/local-server/src/documents/facts'
import { typeOf } from '../packages/local-server/src/reading/applyReading'
import { readContent, type FileContent } from '../packages/local-server/src/reading/readContent'
import { factsOf } from '../packages/local-server/src/reading/readFacts'
import { realPapers, type Measurement } from './measurement'

interface Invoice {
  date: string | null
  gross: number | null
}

/**
 * Finds "30 Tage" by its "0 Tag", and a date with dots and a year of four digits. "Sofort fällig"
 * matches neither, so such an invoice is not expected to yield a due date.
 */
const NAMES_A_TIME = /\d\s*tag|\d\.\d{1,2}\.\d{4}/i

/** How much is read of real invoices: out of their data, and out of the pages of PDFs when that is taken away. */
export default async function measureReading(): Promise<Measurement[]> {
  const folder = realPapers('e-invoices')
  // Without the folder there is nothing to compare, and an empty list says so where zeros would
  // look like a perfect result.
  if (!folder) return []
  const invoices = JSON.parse(readFileSync(join(folder, 'expected.json'), 'utf8')) as Record<string, Invoice>
  const data = mkdtempSync(join(tmpdir(), 'vandrel-reading-'))
  const stop = new AbortController()
  const options = { data, client: '', tokenLifetimeS: 0, readingDelayMs: 0, wordDelayMs: 0 }
  const server = openServer(options, stop.signal)

  const count = { due: 0, undated: 0, papers: 0, gross: 0, date: 0, falselySure: 0 }
  for (const [name, invoice] of Object.entries(invoices)) {
    const isPdf = name.endsWith('.pdf')
    const content = await readContent(
      server,
      join(folder, name),
      isPdf ? 'application/pdf' : 'application/xml',
    )
    const { dueDate, paymentTerms } = content.einvoice ?? { dueDate: null, paymentTerms: '' }
    if (dueDate || NAMES_A_TIME.test(paymentTerms)) {
      count.due += 1
      if (!activeFact(factsIn(content), ['due_date'])) count.undated += 1
    }
    if (!isPdf) continue

    const facts = factsIn({ ...content, einvoice: null })
    const [gross, date] = [activeFact(facts, ['total_gross']), activeFact(facts, ['invoice_date'])]
    // Keeps a fact only if it was found and is wrong. With 119 expected, a sum of 19 that asks for
    // no check raises both gross and falselySure; a sum that was not found raises gross alone.
    const wrong = [gross?.valueNum !== invoice.gross && gross, date?.valueDate !== invoice.date && date]
    count.papers += 1
    if (gross?.valueNum !== invoice.gross) count.gross += 1
    if (date?.valueDate !== invoice.date) count.date += 1
    count.falselySure += wrong.filter((fact) => fact && !factNeedsCheck(fact)).length
  }
  // The server works in this folder, so it is told to stop before the folder goes.
  stop.abort()
  rmSync(data, { recursive: true })

  const { due, undated, papers, gross, date, falselySure } = count
  return [
    { what: `E-invoices without a due date, of ${due} that name a time`, value: undated, unit: '', limit: 0 },
    { what: `Plain PDFs without the right gross sum, of ${papers}`, value: gross, unit: '', limit: 3 },
    { what: `Plain PDFs without the right date, of ${papers}`, value: date, unit: '', limit: 4 },
    { what: 'Wrong sums and dates that nobody is asked to check', value: falselySure, unit: '', limit: 0 },
  ]
}

/** As of a new file whose name says nothing. */
function factsIn(content: FileContent) {
  const file = { title: '', fileName: '', mime: '', sizeBytes: 0, sha256: '', createdBy: '' }
  const document = newDocument(file)
  return factsOf(document, typeOf(document, content).docType, content, {
    name: '',
    vatId: '',
    taxNumber: '',
  })
}
