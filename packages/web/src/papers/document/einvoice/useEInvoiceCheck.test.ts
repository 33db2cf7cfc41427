/*
 * Runs files through the check with `publicCheck` mocked, and looks at the payload sent, the
 * verdict kept and the message shown.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { einvoiceApi } from '@/api/tables/einvoiceApi'
import { useEInvoiceCheck } from './useEInvoiceCheck'

const VERDICT = { errors: 0, warnings: 0, summary: 'Gut.', findings: [] }
const LIMIT = 6_291_456
const LATIN = '<?xml version="1.0" encoding="ISO-8859-1"?><a>Müller</a>'

const send = vi.spyOn(einvoiceApi, 'publicCheck')
beforeEach(() => {
  send.mockReset().mockResolvedValue({ check: VERDICT })
})

// The name ending `.pdf` wins over an XML type. 'abc' is three bytes and encodes to exactly
// 'YWJj', so the long file's expected text is a plain repetition. The Latin-1 file holds "ü" as a
// single byte, which decoding as UTF-8 would spoil.
it.each([
  [new File(['%PDF'], 'RECHNUNG.PDF'), { pdfBase64: 'JVBERg==' }],
  [new File(['%PDF'], 'x.pdf', { type: 'text/xml' }), { pdfBase64: 'JVBERg==' }],
  [new File(['abc'.repeat(30_000)], 'lang.pdf'), { pdfBase64: 'YWJj'.repeat(30_000) }],
  [new File(['<a/>'], 'daten.txt', { type: 'application/xml' }), { xml: '<a/>' }],
  [new File([Uint8Array.from(LATIN, (sign) => sign.charCodeAt(0))], 'alt.xml'), { xml: LATIN }],
])('sends file %# as what it is', async (file, payload) => {
  await useEInvoiceCheck().checkFile(file)
  expect(send).toHaveBeenCalledExactlyOnceWith(payload)
})

// All three files go through one instance, as the verdict on the first must vanish with the
// second.
it('sends a file at the limit, and drops its verdict for one that is too large or of another kind', async () => {
  const { check, error, checkFile } = useEInvoiceCheck()
  await checkFile(new File([new Uint8Array(LIMIT)], 'voll.xml'))
  expect(check.value).toEqual(VERDICT)

  await checkFile(new File([new Uint8Array(LIMIT + 1)], 'mehr.pdf'))
  expect([check.value, error.value]).toEqual([null, 'Die Datei ist zu groß (höchstens 6 MB).'])
  await checkFile(new File(['Hallo'], 'notiz.txt', { type: 'text/plain' }))
  expect(error.value).toMatch(/^Bitte nimm eine XML-Datei/)
  // The two rejected files never reached the server.
  expect(send).toHaveBeenCalledOnce()
})
