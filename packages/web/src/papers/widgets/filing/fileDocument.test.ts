/*
 * Files a document whose history has grown since it was shown and checks the toasts that follow.
 * The store holds the old history and the mocked `confirm` returns the longer one; the warning
 * comes from the difference.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { api } from '@/api/tables/api'
import { useAuthStore } from '@/stores/auth'
import { useDocumentsStore } from '@/stores/documents'
import { useToast } from '@/stores/toasts'
import { documentDetail } from '@/testing/documents'
import { sessionOf } from '@/testing/sessions'
import { fileDocument } from './fileDocument'

it('tells what a colleague has changed since the document was shown, and nothing of one’s own', async () => {
  setActivePinia(createPinia())
  useAuthStore().user = sessionOf('Mia').user
  // The label doubles as the id, by which known and new entries are told apart.
  const step = (label: string, actor: string, actorKind = 'user', action = '') => ({
    id: label,
    action,
    label,
    actor,
    actorKind,
    at: '',
  })
  const known = [step('Hochgeladen', 'Jörg')]
  // Just the first is told: the others are Mia's own, the system's, and a filing, which agrees
  // with hers.
  const since = [
    step('Betrag geändert', 'Jörg'),
    step('Projekt geändert', 'Mia'),
    step('Gelesen', 'Vandrel', 'system'),
    step('Bestätigt und abgelegt', 'Jörg', 'user', 'document.filed'),
  ]
  // Must come before `fileDocument`, which reads the shown history from the store.
  useDocumentsStore().applyDetail(documentDetail('a', { status: 'needs_review', history: known }))
  vi.spyOn(api.documents, 'confirm').mockResolvedValue(documentDetail('a', { history: [...known, ...since] }))

  await fileDocument('a')
  expect(useToast().toasts.map(({ text }) => text)).toEqual([
    'Abgelegt.',
    'Inzwischen: Betrag geändert (Jörg). Sieh bitte noch einmal hin.',
  ])
})
