/*
 * Checks the upload center by playing the device's queue: `waits` and `arrives` set the offline
 * store's `items` and `lastUploaded`, and no file is sent. The center watches both synchronously,
 * so a test can look at its entries right after a change.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it } from 'vitest'
import { beginNextSession } from '@/api/session'
import type { CaptureSummary } from '@/offline/captureSummary'
import { useOfflineStore } from '../offline'
import { useUploadCenterStore } from './uploadCenter'

let offline: ReturnType<typeof useOfflineStore>
let center: ReturnType<typeof useUploadCenterStore>

beforeEach(() => {
  setActivePinia(createPinia())
  offline = useOfflineStore()
  center = useUploadCenterStore()
})

function waits(clientId: string, given?: Partial<CaptureSummary>) {
  const capture = { clientId, fileName: `${clientId}.pdf`, status: 'pending', nextTryAt: 1, ...given }
  offline.items = [capture as CaptureSummary]
}

function arrives(clientId: string, duplicate = false) {
  const document = { id: `doc-${clientId}`, title: 'Titel', docType: 'rechnung', mime: '' }
  // A new array each time, newest first, so that the center's watcher fires. It then sees the
  // older answers again and has to skip them.
  offline.lastUploaded = [{ clientId, duplicate, document }, ...offline.lastUploaded]
}

it('tells where each file came from', () => {
  arrives('picked', true)
  offline.flushing = true
  center.tag('asked', 'chat')
  waits('shot', { source: 'camera' })
  // `asked` has a tag and `shot` a camera capture. Nothing is known of `waited`, so `flushing`
  // makes it `queue`, while `picked` came before the flush.
  for (const clientId of ['asked', 'shot', 'waited']) arrives(clientId)
  offline.flushing = false

  expect(center.entries.map(({ fileName, origin, state }) => [fileName, origin, state])).toEqual([
    ['Titel', 'queue', 'uploaded'],
    ['shot.pdf', 'camera', 'uploaded'],
    ['Titel', 'chat', 'uploaded'],
    ['Titel', 'upload', 'duplicate'],
  ])
})

it('logs each failure once, and replaces it when the file arrives after all', () => {
  waits('a', { status: 'failed', lastError: 'Zu groß.' })
  center.clear()
  // The same `nextTryAt` means the same failure, so it stays cleared; 2 makes it a new one.
  waits('a', { status: 'failed', lastError: 'Zu groß.' })
  expect(center.entries).toEqual([])

  waits('a', { status: 'failed', lastError: 'Noch immer.', nextTryAt: 2 })
  expect(center.entries).toMatchObject([{ state: 'failed', error: 'Noch immer.', documentId: null }])
  arrives('a')
  expect(center.entries).toMatchObject([{ state: 'uploaded', error: null, documentId: 'doc-a' }])
})

it('keeps thirty entries, which are recent for ten minutes', () => {
  // These are 31 files, 0 to 30, so file 0 drops out and 1 is the oldest left.
  for (let file = 0; file <= 30; file++) arrives(`${file}`)
  expect(center.recent).toHaveLength(30)
  center.tick(Date.now() + 600_000)
  expect(center.recent).toEqual([])
  expect(center.entries.at(-1)?.clientId).toBe('1')
})

it('shows the next user nothing', () => {
  arrives('a')
  beginNextSession()
  expect(center.entries).toEqual([])
})
