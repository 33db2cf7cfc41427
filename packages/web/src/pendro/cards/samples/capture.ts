/*
 * Samples of the capture card with files still being read and with a finished batch that ends in
 * three different ways.
 */
import type { CaptureCardData, CaptureItem } from '@vandrel/shared/wire/cards'
import type { CardSamples } from '../sampleKit'

const filed: CaptureItem = {
  documentId: 'invoice-3',
  fileName: 'IMG_4471.jpg',
  title: 'Brandner 2026-1187',
  status: 'filed',
  docType: 'rechnung',
}
/**
 * Without a `status` the file has no result yet. The local file below has only a `clientId` in
 * place of a `documentId`.
 */
const beingRead: CaptureItem = { documentId: 'scan', fileName: 'Lieferschein.pdf' }
/**
 * `done` belongs to the whole batch and must be passed as `true`; it is not derived from the
 * items.
 */
const capture = (id: string, items: CaptureItem[], done = false): CaptureCardData => ({
  id,
  kind: 'capture',
  items,
  done,
})

export const samples = {
  reading: { card: capture('reading', [filed, beingRead, { clientId: 'local', fileName: 'Tankbeleg.jpg' }]) },
  oneFile: { card: capture('one-file', [beingRead]) },
  done: {
    card: capture(
      'done',
      [
        {
          documentId: 'letter',
          fileName: 'Brief.pdf',
          title: 'Finanzamt Waiblingen',
          status: 'needs_review',
          docType: 'bescheid',
        },
        { documentId: 'broken', fileName: 'Anhang.pdf', status: 'error' },
        { documentId: 'twice', fileName: 'Kopie.pdf', status: 'voided' },
      ],
      true,
    ),
  },
} satisfies CardSamples
