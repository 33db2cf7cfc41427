/*
 * Checks that an approval goes out only if the document still reads as it did when the user saw
 * it, for one task and for a batch, and that a refusal or dismissal waits for a yes. What was seen
 * is what the documents store holds: each test puts a detail there with `applyDetail`, and the
 * mocked `get` gives what the server has by now. A difference between the two stops the approval.
 */
import type { Task } from '@vandrel/shared/wire/tasks'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, expect, it, vi } from 'vitest'
import { api } from '@/api/tables/api'
import { acceptConfirm, confirmState } from '@/stores/confirm'
import { useDocumentsStore } from '@/stores/documents'
import { documentDetail } from '@/testing/documents'
import { sampleFact } from '@/testing/sampleFact'
import { taskOf } from '@/testing/tasks'
import { runSeenTask, settleSeenTasks } from './runSeenTask'

afterEach(() => vi.restoreAllMocks())

it('approves no sum that a colleague has changed since one looked at the paper', async () => {
  setActivePinia(createPinia())
  const document = { id: 'bill', title: 'Sägen-Lang', docType: 'rechnung' }
  const task = taskOf('approval', { kind: 'approve', document }, ['approve'])
  const withSum = (value: string) => documentDetail('bill', { facts: [sampleFact('amount_gross', value)] })
  const asked = vi.spyOn(api.documents, 'get').mockResolvedValue(withSum('1148.75'))
  const sent = vi.spyOn(api.tasks, 'action').mockResolvedValue({ ...task, status: 'approved' })

  // The user has seen 148.75, while the server answers 1148.75.
  useDocumentsStore().applyDetail(withSum('148.75'))
  expect(await runSeenTask(task, 'approve')).toBeNull()
  expect(sent).not.toHaveBeenCalled()
  // The first look has left the new sum in the store, so this press compares 1148.75 with itself
  // and goes through.
  expect(await runSeenTask(task, 'approve')).toMatchObject({ status: 'approved' })

  asked.mockClear()
  // Nothing is held in the store for this id, so there is nothing to compare and no document is
  // fetched.
  const unseen = { ...task, document: { ...document, id: 'never opened' } }
  expect(await runSeenTask(unseen, 'approve')).toMatchObject({ status: 'approved' })
  expect(asked).not.toHaveBeenCalled()
})

it('leaves such a bill out of a batch, and approves the others', async () => {
  setActivePinia(createPinia())
  const [read, unread] = ['read', 'unread'].map((id) =>
    taskOf(id, { kind: 'approve', document: { id, title: id, docType: 'rechnung' } }, ['approve']),
  ) as [Task, Task]
  const withSum = (value: string) => documentDetail('read', { facts: [sampleFact('amount_gross', value)] })
  // Only 'read' has been seen; 'unread' passes without a look.
  useDocumentsStore().applyDetail(withSum('148.75'))
  vi.spyOn(api.documents, 'get').mockResolvedValue(withSum('1148.75'))
  const fetched = vi.fn(async () => Response.json({ done: ['unread'], failed: [] }))
  vi.stubGlobal('fetch', fetched)

  const { done, failed } = await settleSeenTasks([read, unread], 'approve')
  expect(done).toEqual(['unread'])
  expect(failed).toEqual([{ id: 'read', message: expect.stringContaining('inzwischen geändert') }])
  // The changed bill must be gone from the ids before the batch is sent, not just be reported as
  // failed.
  expect(fetched).toHaveBeenCalledExactlyOnceWith(
    '/api/tasks/batch',
    expect.objectContaining({ body: JSON.stringify({ ids: ['unread'], actionId: 'approve' }) }),
  )
})

// Dismissing an approval counts as a refusal and asks the same as 'reject'; dismissing another
// kind asks its own question.
it.each([
  ['reject', 'approve', 'Wirklich ablehnen?'],
  ['dismiss', 'approve', 'Wirklich ablehnen?'],
  ['dismiss', 'custom', 'Aufgabe weglassen?'],
])(
  'asks before what reaches colleagues and has no way back: %s of one to %s',
  async (actionId, kind, question) => {
    setActivePinia(createPinia())
    const task = taskOf('task', { kind }, [actionId])
    const sent = vi.spyOn(api.tasks, 'action').mockResolvedValue({ ...task, status: 'rejected' })
    // Not awaited here: the promise stays open until the question is answered, and the answer
    // comes only from `acceptConfirm` below.
    const refusal = runSeenTask(task, actionId)
    expect(confirmState.current?.request.title).toBe(question)
    expect(sent).not.toHaveBeenCalled()
    await acceptConfirm()
    expect(await refusal).toMatchObject({ status: 'rejected' })
  },
)
