/*
 * Checks how the questions of the one dialog are settled: by yes, by no, by a newer question or by
 * the end of the session. The dialog's state belongs to the module and is shared by all tests
 * here, so each leaves no question open for the next.
 */
import { expect, it, vi } from 'vitest'
import { beginNextSession } from '@/api/session'
import { acceptConfirm, cancelConfirm, confirm, confirmState } from './confirm'

it('answers yes, no, and no for a question that a newer one replaces', async () => {
  const first = confirm({ title: 'Dokument löschen?' })
  // Asking settles the first question before the second is shown, so no two are ever open.
  const second = confirm({ title: 'Ordner löschen?' })
  await expect(first).resolves.toBe(false)
  expect(confirmState.current?.request.title).toBe('Ordner löschen?')
  void acceptConfirm()
  await expect(second).resolves.toBe(true)

  const third = confirm({})
  cancelConfirm()
  await expect(third).resolves.toBe(false)
  expect(confirmState.current).toBeNull()
})

it('runs the action once, shows its failure and lets the user try again', async () => {
  const action = vi
    .fn<() => Promise<void>>()
    .mockRejectedValueOnce(new Error('Die Datei ist gesperrt.'))
    .mockResolvedValue()
  const answer = confirm({ action })

  // Not awaited: the state turns busy at once, and the second yes and the no below must both
  // bounce off it.
  const running = acceptConfirm()
  void acceptConfirm()
  cancelConfirm()
  expect(confirmState).toMatchObject({ busy: true, error: null })
  await running
  expect(action).toHaveBeenCalledTimes(1)
  expect(confirmState).toMatchObject({ busy: false, error: 'Die Datei ist gesperrt.' })

  const again = acceptConfirm()
  expect(confirmState.error).toBeNull()
  await again
  await expect(answer).resolves.toBe(true)
  expect(confirmState.current).toBeNull()
})

it('ignores the outcome of an action whose question was replaced', async () => {
  // Set as soon as the action starts, so the test decides when it ends.
  let finish = () => {}
  const replaced = confirm({ action: () => new Promise<void>((resolve) => (finish = resolve)) })
  const running = acceptConfirm()
  const next = confirm({ title: 'Und das?' })
  // The new question starts idle although the old action still runs.
  expect(confirmState.busy).toBe(false)
  finish()
  await running
  await expect(replaced).resolves.toBe(false)
  expect(confirmState.current?.request.title).toBe('Und das?')
  cancelConfirm()
  await expect(next).resolves.toBe(false)
})

it('declines an open question when the session ends, so that its action never runs as the next user', async () => {
  const action = vi.fn()
  const answer = confirm({ action })
  beginNextSession()
  // Finds no open question, since the end of the session has already declined it.
  await acceptConfirm()
  expect(await answer).toBe(false)
  expect(action).not.toHaveBeenCalled()
})
