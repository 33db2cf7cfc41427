/*
 * Covers the upload status from two sides: the pure functions that turn queue items and recent
 * uploads into texts, and the composable that decides when such a status shows. The first get
 * plain objects; the second runs on fake timers and on store fields set by hand.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, onTestFinished, vi } from 'vitest'
import { effectScope } from 'vue'
import type { CaptureSummary } from '@/offline/captureSummary'
import { useOfflineStore } from '@/stores/offline'
import { recentUploadSummary, uploadStatusModel } from './uploadStatusModel'
import { useUploadStatus } from './useUploadStatus'

const fresh = { status: 'pending', attempts: 0, lastError: null } as CaptureSummary
const tried = { ...fresh, attempts: 1 }
const failed = { ...tried, status: 'failed' } as const
const idle = { online: true, flushing: false, items: [], done: 0, total: 0, justUploaded: null }

it.each([
  [
    { online: false, items: [fresh, fresh, failed] },
    { mode: 'offline', count: 2, title: '2 Dokumente warten' },
  ],
  [
    { flushing: true, items: [fresh, fresh], done: 1, total: 3 },
    { progress: 1 / 3, title: 'Lade 3 Dokumente hoch …', detail: '2 von 3' },
  ],
  [{ items: [tried, failed] }, { mode: 'failed', count: 1, action: { kind: 'retry' } }],
  [{ items: [tried, fresh] }, { mode: 'waiting', title: '1 Dokument wartet', action: { kind: 'send' } }],
  [{ items: [fresh], justUploaded: 2 }, null],
])('tells where the queue stands: %j', (input, expected) => {
  // Wrapped in an object so that the case expecting null can go through the same matcher.
  expect({ model: uploadStatusModel({ ...idle, ...input }) }).toMatchObject({ model: expected })
})

it('sums up the last uploads without the failed ones', () => {
  const scan = { origin: 'camera', state: 'uploaded', documentId: 'd1' } as const
  const late = { ...scan, origin: 'queue' } as const
  expect(recentUploadSummary([scan, late, { ...late, state: 'duplicate' }], 1)).toMatchObject({
    title: '3 Dokumente abgelegt',
    detail: 'aus Kamera · 2 nachgereicht · 1 schon vorhanden',
    to: '/ablage',
    review: { label: '1 Rückfrage' },
  })
  // Thirty entries fill the log, so the counts turn into lower bounds. Only index 0 is falsy and
  // becomes the duplicate, hence "mindestens 1".
  const pile = Array.from({ length: 30 }, (_, at) => ({
    ...scan,
    state: at ? scan.state : ('duplicate' as const),
  }))
  expect(recentUploadSummary(pile, 0)).toMatchObject({
    title: 'Mindestens 30 Dokumente abgelegt',
    detail: 'aus Kamera · mindestens 1 schon vorhanden',
  })
  expect(recentUploadSummary([late, { ...scan, state: 'failed' }], 0)).toMatchObject({
    detail: 'nachgereicht',
    to: '/dokument/d1',
    review: null,
  })
})

// The two times lie on either side of the 300 ms delay before a running flush shows.
it.each([
  [200, undefined],
  [400, 'syncing'],
])('after %i ms of a flush shows %s, then for a while that all has arrived', async (ms, mode) => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  // The composable clears its timers when its scope is disposed, so it needs one to be stopped
  // here.
  const scope = effectScope()
  onTestFinished(() => {
    scope.stop()
    vi.useRealTimers()
  })
  const offline = useOfflineStore()
  const shown = scope.run(useUploadStatus)!

  Object.assign(offline, { items: [fresh, fresh], flushing: true })
  await vi.advanceTimersByTimeAsync(ms)
  expect(shown.value?.mode).toBe(mode)

  // The watcher on `flushing` is synchronous and reads the tick as soon as the flag drops, so the
  // tick has to be assigned before it.
  Object.assign(offline, { uploadedTick: 2, items: [], flushing: false })
  await vi.advanceTimersByTimeAsync(3400)
  expect(shown.value?.detail).toBe('2 Dokumente sind angekommen.')
  // 3400 + 100 ms reach the 3500 ms after which the message goes away.
  await vi.advanceTimersByTimeAsync(100)
  expect(shown.value).toBeNull()
})
