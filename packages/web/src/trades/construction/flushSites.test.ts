/*
 * Runs the unasked flush against a stubbed diary call that fails, and looks at the toasts the user
 * gets. A day is put into the outbox, `openApp` plays a start of the app, and the toasts are
 * compared between starts. A 422 leads to a complaint, a 404 to an offer to copy the text.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { beginNextSession, setSessionOwner } from '@/api/session'
import { bauApi } from '@/api/tables/bauApi'
import { useToast } from '@/stores/toasts'
import { flushSitesUnasked } from './flushSites'
import { bauOutbox } from './offline/bauOutbox'

/**
 * A new session stands for a restart: what was already told is forgotten with the old one, while
 * the outbox keeps its entries.
 */
function openApp() {
  beginNextSession()
  setSessionOwner({ userId: 'jonas', tenantId: 'firm' })
  return flushSitesUnasked()
}

const day = {
  ...{ workDone: 'Geländer gesichert', deliveries: '', hindrances: '', notes: '' },
  ...{
    staff: [{ name: 'Kessler', kind: 'own' as const, count: 2, hours: 7.5 }],
    dictation: null,
    photoIds: [],
  },
}

beforeEach(() => {
  setActivePinia(createPinia())
  setSessionOwner({ userId: 'jonas', tenantId: 'firm' })
})

it('tells once that a day was refused, and again after a restart, until it is put right', async () => {
  vi.spyOn(bauApi, 'diary').mockRejectedValue(new ApiError(422, 'invalid', 'Der Tag ist abgeschlossen.'))
  bauOutbox().putDiary('stairs', '2026-12-30', day)
  const { toasts, dismiss } = useToast()
  const untilSeen = { text: expect.stringContaining('ließ sich nicht senden'), duration: 0 }

  await openApp()
  expect(toasts).toMatchObject([untilSeen])
  dismiss(toasts[0]!.id)
  // Within the same session one refused entry has been told of already, so one is not more than
  // one and no toast follows.
  await flushSitesUnasked()
  expect(toasts).toEqual([])
  await openApp()
  expect(toasts).toMatchObject([untilSeen])

  // Taking the entry out stands for putting it right: with none refused, even a restart has
  // nothing to tell.
  bauOutbox().remove(bauOutbox().list()[0]!.id)
  await openApp()
  expect(toasts).toEqual([])
})

it('gives back what was written for a project that is closed to its writer by now, until it is dropped', async () => {
  const copied = vi.fn(async () => {})
  vi.stubGlobal('navigator', { ...navigator, clipboard: { writeText: copied } })
  vi.spyOn(bauApi, 'diary').mockRejectedValue(new ApiError(404, 'not_found', 'Dieses Projekt gibt es nicht.'))
  bauOutbox().putDiary('stairs', '2026-12-30', day)
  const { toasts } = useToast()

  await openApp()
  await flushSitesUnasked()
  expect(toasts).toMatchObject([{ action: { label: 'Kopieren' } }])
  toasts[0]!.action!.onClick()
  expect(copied).toHaveBeenCalledWith(
    'Bautagebuch vom 30.12.2026\n2 × Kessler, je 7,5 Std.\nGeländer gesichert',
  )

  // A further start must not pile up a second offer for the same entry.
  await openApp()
  expect(toasts).toHaveLength(1)
  toasts[0]!.onDiscard!()
  expect(bauOutbox().list()).toEqual([])
})
