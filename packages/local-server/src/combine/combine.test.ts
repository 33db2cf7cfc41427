/*
 * Tests the joining of photos into one PDF, first by the function itself and then through the
 * upload route. The pictures are drawn in memory at sizes whose pages are easy to reckon.
 */
import { PDFDocument } from '@cantoo/pdf-lib'
import { createCanvas } from '@napi-rs/canvas'
import { expect, it, onTestFinished } from 'vitest'
import { startTestServer } from '../testing/startTestServer'
import { photosToPdf } from './photosToPdf'

const jpeg = createCanvas(40, 20).toBuffer('image/jpeg')
const png = createCanvas(10, 20).toBuffer('image/png')
const photo = (...parts: Buffer[]) => new File([Buffer.concat(parts)], 'Seite.jpg')

it('gives each photo a page of its shape, turned as the camera noted', async () => {
  // Spliced in behind the JPEG's two-byte start marker, where a camera's note belongs.
  const heldUpright = Buffer.from('ffe1001e4578696600004d4d002a000000080001011200030000000100060000', 'hex')
  const bytes = await photosToPdf([photo(png), photo(jpeg.subarray(0, 2), heldUpright, jpeg.subarray(2))])
  const pages = (await PDFDocument.load(bytes)).getPages()
  // The long side becomes 842: 10 × 20 grows by 42.1 to 421 × 842, and 40 × 20 by 21.05 to 842 ×
  // 421. The turn is kept as the page's rotation and leaves width and height alone.
  expect(pages.map((page) => [page.getWidth(), page.getHeight(), page.getRotation().angle])).toEqual([
    [421, 842, 0],
    [842, 421, 90],
  ])
})

it('makes one document of photos that are sent twice, and names a photo that it can’t read', async () => {
  const server = await startTestServer()
  onTestFinished(() => server.stop())
  const token = await server.tokenOf('member')
  function combine(...photos: File[]) {
    const form = new FormData()
    photos.forEach((one, index) => form.set(`file${index}`, one))
    return server.call('POST', '/documents/combine', form, token)
  }

  const { document } = (await combine(photo(jpeg), photo(png))).body
  expect(document).toMatchObject({ title: 'Seite', mime: 'application/pdf' })
  // Recognised as a duplicate only because the same photos give the same bytes.
  expect((await combine(photo(jpeg), photo(png))).body).toMatchObject({
    duplicate: true,
    document: { id: document.id },
  })
  expect((await combine(photo(jpeg), new File(['Text'], 'kein.jpg'))).body.error.message).toContain(
    'kein.jpg',
  )
})
