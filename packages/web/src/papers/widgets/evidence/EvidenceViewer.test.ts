/*
 * Checks what the evidence viewer shows for different kinds of document, and how the invoice
 * summary names and weighs the values. Loading and opening files are mocked: a test first queues a
 * PDF with `nextPdf` or a failure, then mounts with `shown` and reads the text or the emitted
 * events. The queue has to be filled before the mount, click or change of props that opens the
 * file, as each entry serves one opening.
 */
import type { DocumentDetail } from '@vandrel/shared/wire/documents'
import type { DocumentStamp } from '@vandrel/shared/wire/documentTools'
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { loadDocumentFile } from '@/offline/documentFiles'
import { openPdf } from '@/platform/pdfLibrary'
import { sampleFact } from '@/testing/sampleFact'
import InvoiceSummary from './InvoiceSummary.vue'
import { invoiceView } from './invoiceView'
import EvidenceViewer from './EvidenceViewer.vue'

vi.mock('@/offline/documentFiles', () => ({ loadDocumentFile: vi.fn() }))
vi.mock('@/platform/pdfLibrary', () => ({ loadPdfLibrary: vi.fn(), openPdf: vi.fn() }))
vi.mock('@/api/tables/einvoiceApi', () => ({ einvoiceApi: { documentCheck: async () => ({ check: null }) } }))
enableAutoUnmount(afterEach)

/**
 * The mime type says nothing about the content and the extension is in capitals, so tests that
 * open this document as a PDF also rely on the name being read regardless of case.
 */
const doc = (given?: Partial<DocumentDetail>) =>
  ({
    id: '1',
    sha256: 'v1',
    mime: 'application/octet-stream',
    fileName: 'a.PDF',
    pages: [],
    textPreview: '',
    ...given,
  }) as DocumentDetail

/** The next file that is opened has this many pages. */
function nextPdf(numPages: number, isOpened: Promise<unknown> = Promise.resolve()) {
  const getPage = async () => ({ getViewport: () => ({ width: 600, height: 800 }) })
  const task = { promise: isOpened.then(() => ({ numPages, getPage })), destroy: vi.fn() }
  vi.mocked(openPdf).mockResolvedValueOnce(task as never)
  return task
}

async function shown(props: InstanceType<typeof EvidenceViewer>['$props']) {
  const viewer = mount(EvidenceViewer, { props })
  await flushPromises()
  return viewer
}

beforeEach(() => {
  // The reset also clears the recorded calls, without which "fetches nothing" would see those of
  // earlier tests.
  vi.mocked(loadDocumentFile)
    .mockReset()
    .mockResolvedValue(new Blob(['x']))
})

// The first two rows are told by their mime type, even with a charset behind it, the last two by
// their extension. The `.docx` has an empty `textPreview`, hence the notice in place of text.
it.each<[Partial<DocumentDetail>, string]>([
  [{ mime: 'image/HEIC', fileName: 'a' }, 'Dieses Foto-Format (HEIC)'],
  [{ mime: 'text/plain; charset=utf-8', fileName: 'a', textPreview: 'Guten Tag' }, 'Guten Tag'],
  [{ fileName: 'a.docx' }, 'Kein Text vorhanden.'],
  [{ fileName: 'a.zip' }, 'Original herunterladen'],
])('fetches nothing for %o', async (given, text) => {
  expect((await shown({ doc: doc(given) })).text()).toContain(text)
  expect(loadDocumentFile).not.toHaveBeenCalled()
})

it('tells a refusal from a damaged or locked file, and tries again', async () => {
  // The message of an `ApiError` is shown word for word, while the failures below get a text of
  // the viewer's own.
  vi.mocked(loadDocumentFile).mockRejectedValueOnce(new ApiError(403, 'forbidden', 'Kein Zugriff.'))
  const viewer = await shown({ doc: doc() })
  expect(viewer.get('[role=alert]').text()).toBe('Kein Zugriff.')

  // The name is what marks a locked PDF; `PasswordException` is the one pdf.js uses.
  const locked = Object.assign(new Error('No password given'), { name: 'PasswordException' })
  for (const [failure, text] of [
    [new Error('Invalid PDF structure'), 'Vielleicht ist die Datei beschädigt.'],
    [locked, 'mit einem Passwort geschützt'],
  ] as const) {
    vi.mocked(openPdf).mockRejectedValueOnce(failure)
    // The button belongs to the failure shown before, so each round also proves that one can try
    // again after it. Loading succeeds from here on, and only the opening fails.
    await viewer.get('button').trigger('click')
    await flushPromises()
    expect(viewer.get('[role=alert]').text()).toContain(text)
  }
})

it('closes a slow file when a new version comes, and the new one in the end', async () => {
  // A placeholder for the type checker: the promise below runs its callback at once, so the real
  // `resolve` is in place before the viewer mounts.
  let finishOld = (_value: unknown) => {}
  const old = nextPdf(9, new Promise((resolve) => (finishOld = resolve)))
  const viewer = await shown({ doc: doc() })
  const fresh = nextPdf(2)
  await viewer.setProps({ doc: doc({ sha256: 'v2' }) })
  await flushPromises()
  // The old file finishes only after the new one is on the screen. Its nine pages must not replace
  // the two.
  finishOld(null)
  // Only the title differs and `sha256` stays `v2`, so the open file has to be kept: `fresh` is
  // still not destroyed below.
  await viewer.setProps({ doc: doc({ sha256: 'v2', title: 'Umbenannt' }) })
  await flushPromises()

  expect(viewer.text()).toContain('Seite 1 / 2')
  expect([old.destroy.mock.calls.length, fresh.destroy.mock.calls.length]).toEqual([1, 0])
  // Unmounted by hand, because the automatic unmount would come too late for the check that
  // follows.
  viewer.unmount()
  expect(fresh.destroy).toHaveBeenCalledOnce()
})

it('shows only the first page and no tools in the small form', async () => {
  nextPdf(30)
  const viewer = await shown({ doc: doc(), compact: true })
  expect([viewer.findAll('[data-page]').length, viewer.findAll('button').length]).toEqual([1, 0])
})

it('zooms up to four times, and by the wheel only with Ctrl', async () => {
  nextPdf(1)
  const viewer = await shown({ doc: doc() })
  const zoom = () => viewer.get('[aria-label="Auf Seitenbreite anpassen"]').text()
  const wheel = (ctrlKey: boolean) =>
    viewer
      .get('[data-page]')
      .element.dispatchEvent(
        Object.assign(new Event('wheel', { bubbles: true, cancelable: true }), { deltaY: -500, ctrlKey }),
      )
  // `dispatchEvent` gives false when a listener has prevented the default. The plain wheel is thus
  // left to the browser for scrolling, and only the one with Ctrl is taken over.
  expect([wheel(false), wheel(true)]).toEqual([true, false])
  await flushPromises()
  expect(zoom()).toBe('349 %')
  // One more step from 349 % would pass the limit, so the zoom stops at 400 % and the button is
  // disabled.
  await viewer.get('[aria-label=Vergrößern]').trigger('click')
  expect(zoom()).toBe('400 %')
  expect(viewer.get('[aria-label=Vergrößern]').attributes()).toHaveProperty('disabled')
})

it('keeps a dragged stamp on its page', async () => {
  nextPdf(2)
  const stamps = [
    { id: 's', page: 2, x: 0.25, y: 0.25, label: 'Bezahlt', date: '2026-03-10', byName: 'Miriam' },
  ] as DocumentStamp[]
  const viewer = await shown({ doc: doc(), stamps, stampsMovable: true })
  // The test DOM has no layout, so the page gets its size by hand: 400 × 800 makes a fraction of
  // 0.25 equal to 100 pixels across and 200 down.
  viewer.get('[data-page="2"]').element.getBoundingClientRect = () => new DOMRect(0, 0, 400, 800)
  const stamp = viewer.get('[title="Zum Verschieben ziehen"]')
  stamp.element.setPointerCapture = () => {}
  await stamp.trigger('pointerdown', { clientX: 150, clientY: 300, button: 0 })
  await stamp.trigger('pointermove', { clientX: 900, clientY: 500 })
  await stamp.trigger('pointerup')
  // The stamp moves by the pointer's way and doesn't jump to the pointer. Down, 200 of 800 pixels
  // add 0.25 to 0.25, which gives 0.5. Across, 750 of 400 would give 2.125, which is held at 0.98
  // so that the stamp stays on page 2.
  expect(viewer.emitted('moveStamp')).toEqual([['s', 0.98, 0.5, 2]])
})

it.each([true, false])('calls the values of an XML file sure only for an e-invoice: %s', (isEinvoice) => {
  const summary = mount(InvoiceSummary, { props: { doc: doc({ facts: [], isEinvoice }) } })
  expect(summary.text().includes('E-Rechnung')).toBe(isEinvoice)
})

it('calls a credit note by its name, which nobody has to pay', () => {
  const summary = mount(InvoiceSummary, { props: { doc: doc({ facts: [], docType: 'gutschrift' }) } })
  expect(summary.get('h2').text()).toBe('Gutschrift')
})

it('names what was typed by hand on an e-invoice instead of calling all values sure', () => {
  const facts = [
    { ...sampleFact('total_gross', '3.570,00'), source: 'user' },
    sampleFact('invoice_number', '2'),
  ]
  const text = mount(InvoiceSummary, { props: { doc: doc({ facts, isEinvoice: true }) } }).text()
  // Only the gross total has the source `user`. The full stop after "Brutto" shows that the
  // invoice number isn't named with it.
  expect(text).toContain('Von Hand eingetragen: Brutto.')
  expect(text).not.toContain('alle Werte sind sicher')
})

it('stresses what is left to pay on an XML invoice', () => {
  // Every fact has the value 9, so the rows differ only by their order, the minus sign and the `!`
  // that marks the main one.
  const totals = (...keys: string[]) =>
    invoiceView(doc({ facts: keys.map((key) => sampleFact(key, '9')) })).totals.map(({ value, isMain }) =>
      isMain ? `${value}!` : value,
    )
  expect(totals('total_net', 'total_gross')).toEqual(['9', '9!'])
  // With an `amount_due` the stress moves there from the gross total, and what was prepaid appears
  // as a deduction.
  expect(totals('total_gross', 'prepaid', 'amount_due')).toEqual(['9', '− 9', '9!'])
})
