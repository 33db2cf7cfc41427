/*
 * Offers admins two downloads: the procedure document as a PDF made in memory, and a year's export
 * as a ZIP that is first written to a temporary file and then streamed. That file is removed when
 * packing fails or when the stream closes.
 */
import { randomUUID } from 'node:crypto'
import { createReadStream, rmSync } from 'node:fs'
import { Readable } from 'node:stream'
import { requireAdmin, type Subject } from '../core/subject'
import { invalid } from '../http/refusal'
import { packYear } from './packYear'
import { describeProcedure } from './procedure'

/** What a tax audit asks of the archive. */
export default {
  routes(api, { files }) {
    api.get('/gobd/verfahrensdoku.pdf', requireAdmin, async (c) => {
      const { writeReport } = await import('../pdf/writeReport')
      const bytes = await writeReport(describeProcedure(c.var.session))
      return c.body(new Uint8Array(bytes), 200, {
        'Content-Type': 'application/pdf',
        'Cache-Control': 'no-store',
      })
    })

    api.get('/gobd/export', requireAdmin, async (c) => {
      const year = c.req.query('year') ?? ''
      // packYear compares by prefix, so "20" would match every year from 2000 to 2099 and an empty
      // text every paper.
      if (!/^\d{4}$/.test(year)) throw invalid('year', 'Bitte wähle ein Jahr.')

      const path = files.upload(randomUUID())
      const discard = () => rmSync(path, { force: true })
      try {
        await packYear(c.var.session, year, path)
      } catch (error) {
        discard()
        throw error
      }
      const zip = Readable.toWeb(createReadStream(path).on('close', discard)) as ReadableStream
      return c.body(zip, 200, { 'Content-Type': 'application/zip', 'Cache-Control': 'no-store' })
    })
  },
} satisfies Subject
