/*
 * Uploads three PDFs to a test server and asks for cuts in each: one that swells when unpacked,
 * one that is broken and one whose second page is blank. Between them they cover a page that is
 * passed over, a refusal and a plain result.
 */
import { constants, deflateRawSync } from 'node:zlib'
import { PDFDocument, PDFName } from '@cantoo/pdf-lib'
import { expect, it, onTestFinished } from 'vitest'
import { archiveOf } from '../testing/archiveOf'
import { samplePdf } from '../testing/sampleFiles'
import { startTestServer } from '../testing/startTestServer'

/** Its one page unpacks to a gigabyte of spaces. */
async function swellingPdf() {
  // A full flush ends the piece on a byte boundary without closing the stream, so the same 16 MB
  // piece can be repeated: 64 × 2^24 bytes make 2^30. The empty piece at the end closes it.
  const piece = deflateRawSync(Buffer.alloc(2 ** 24, ' '), { finishFlush: constants.Z_FULL_FLUSH })
  const packed = Buffer.concat([Buffer.from([0x78, 0x9c]), ...Array(64).fill(piece), deflateRawSync('')])
  const pdf = await PDFDocument.create()
  const stream = pdf.context.stream(packed, { Filter: 'FlateDecode' })
  pdf.addPage().node.set(PDFName.of('Contents'), pdf.context.register(stream))
  return pdf.save()
}

it('does not unpack a costly page to look for cuts, and brings results and refusals back from its process', async () => {
  const server = await startTestServer()
  onTestFinished(() => server.stop())
  const owner = await archiveOf(server, 'owner')
  async function suggestCuts(bytes: Uint8Array) {
    const form = new FormData()
    form.append('file', new File([new Uint8Array(bytes)], 'stapel.pdf'))
    const { document } = (await owner.call('POST', '/documents', form)).body
    return (await owner.call('GET', `/documents/${document.id}/split-suggestion`)).body
  }

  // The page draws nothing and still is not listed as blank, because its content was not looked
  // at.
  expect(await suggestCuts(await swellingPdf())).toMatchObject({ pageCount: 1, blankPages: [] })
  // The code survives only if the refusal is rebuilt after crossing between the processes.
  expect((await suggestCuts(Buffer.from('%PDF-1.4 kaputt'))).error.code).toBe('pdf_damaged')
  expect(await suggestCuts(samplePdf('eins', ''))).toMatchObject({ pageCount: 2, blankPages: [2] })
}, 90_000)
