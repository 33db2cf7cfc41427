/*
 * Fills the real stores and outboxes with unsent work and reads the line that `waitingHere` makes
 * of it. The session owner is then changed, to see the same work from another firm or as another
 * user.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, it } from 'vitest'
import { beginNextSession, setSessionOwner } from '@/api/session'
import { getFormOutbox } from '@/automation/forms/outbox/formOutbox'
import { useOfflineStore } from '@/stores/offline'
import { holdPhotos } from '@/stores/uploads/photosAtHand'
import { saveLocalDraft } from '@/work/editor/model/localDraft'
import { waitingHere } from './waitingElsewhere'

it('names a defect’s photo and a letter that the server doesn’t have yet', async () => {
  setActivePinia(createPinia())
  useOfflineStore() // nobody is signed in until this has begun
  setSessionOwner({ userId: 'miriam', tenantId: 'firm' })
  expect(await waitingHere()).toBeNull()

  // The photo is only held in hand and the letter is a local draft, so both come from places
  // outside the offline queue.
  holdPhotos([new File(['x'], 'crack.jpg')], { defectId: 'window' })
  await saveLocalDraft({
    docId: 'offer',
    baseVersion: 1,
    title: 'Angebot',
    kind: 'offer',
    content: { type: 'doc' },
    savedAt: 1,
    userId: 'miriam',
    tenantId: 'firm',
  })
  const both = 'Noch nicht übertragen: 1 Foto zu einem Eintrag, 1 Schreiben mit Änderungen'
  expect(await waitingHere()).toBe(both)
  beginNextSession() // as after the app was closed: the photo is with no page any more
  expect(await waitingHere()).toBe(both)
  // The same user in another firm still hears of both, now worded as belonging elsewhere.
  setSessionOwner({ userId: 'miriam', tenantId: 'private' })
  expect(await waitingHere()).toBe(
    'Noch nicht übertragen: 1 Foto für eine andere Firma, 1 Schreiben für eine andere Firma',
  )
})

it('counts a form that waits for another firm, but not when leaving for a third one', async () => {
  setActivePinia(createPinia())
  useOfflineStore()
  const form = { id: 'report', formId: 'report', formName: 'Regiebericht', caseId: null, data: {} }
  // The form belongs to Jonas in 'firm', while the session that follows is in 'private'.
  getFormOutbox().add({ ...form, userId: 'jonas', tenantId: 'firm' })
  setSessionOwner({ userId: 'jonas', tenantId: 'private' })
  expect(await waitingHere()).toBe('Noch nicht übertragen: 1 Formular für eine andere Firma')
  // Leaving for another space changes nothing for work that already waits elsewhere, so it isn't
  // named.
  expect(await waitingHere(true)).toBeNull()
  // Another user on the same device is told nothing of Jonas's form.
  setSessionOwner({ userId: 'leyla', tenantId: 'private' })
  expect(await waitingHere()).toBeNull()
})
