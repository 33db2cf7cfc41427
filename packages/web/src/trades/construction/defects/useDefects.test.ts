/*
 * Runs the list of defects outside a component, with a mocked server, and checks that it catches
 * up after lost answers and survives a failing line. Each test opens an effect scope, which stops
 * the watchers at its end.
 */
import type { BauDefect } from '@vandrel/shared/wire/construction'
import { expect, it, onTestFinished, vi } from 'vitest'
import { effectScope } from 'vue'
import { noteOvertaken } from '@/api/changes'
import { ApiError } from '@/api/errors'
import { bauApi } from '@/api/tables/bauApi'
import { useDefects } from './useDefects'

it('shows a defect as fixed once the server speaks again, though the answer to the step got lost', async () => {
  let status: BauDefect['status'] = 'open'
  vi.spyOn(bauApi, 'defects').mockImplementation(() =>
    Promise.resolve({ items: [{ id: 'socket', status } as BauDefect] }),
  )
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const { defects } = scope.run(() => useDefects(() => 'site'))!
  await vi.waitUntil(() => defects.value)

  status = 'fixed'
  // Reports the path as overtaken, which makes the list load again without anybody asking.
  noteOvertaken('/api/bau/defects/socket')
  await vi.waitFor(() => expect(defects.value).toMatchObject([{ status: 'fixed' }]))
})

it('shows what a colleague has entered before one’s own new defect, which stays when the line fails then', async () => {
  const defect = (number: number) => ({ id: `defect ${number}`, number }) as BauDefect
  const numbers = () => defects.value?.map(({ number }) => number)
  const answer = vi.spyOn(bauApi, 'defects').mockResolvedValue({ items: [defect(1)] })
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  // A case of its own, so that the copy saved for 'site' in the test above isn't shown here.
  const { defects, isLastState, put } = scope.run(() => useDefects(() => 'shared site'))!
  await vi.waitUntil(() => defects.value)

  answer.mockResolvedValue({ items: [defect(3), defect(2), defect(1)] })
  // Gives [3, 1] at first; since the defect is new, a reload follows and brings the colleague's
  // number 2.
  put(defect(3))
  await vi.waitFor(() => expect(numbers()).toEqual([3, 2, 1]))

  answer.mockRejectedValue(new ApiError(0, 'network', 'Keine Verbindung zum Server.'))
  put(defect(4))
  await vi.waitUntil(() => isLastState.value)
  // Number 4 was saved with the local copy before the reload failed, so falling back to that copy
  // doesn't lose it.
  expect(numbers()).toEqual([4, 3, 2, 1])
})
