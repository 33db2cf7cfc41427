/*
 * Runs useCollab in an effect scope of its own against a mocked heartbeat. The tests check what is
 * sent on each change of place or target, which answers are dropped, and how the other editors are
 * named.
 */
import type { EditPresence } from '@vandrel/shared/wire/presence'
import { flushPromises } from '@vue/test-utils'
import { afterEach, expect, it, onTestFinished, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { setSessionOwner } from '@/api/session'
import { collabApi } from '@/api/tables/collabApi'
import { lateAnswer } from '@/testing/lateAnswer'
import { broadcastEditPresence, useCollab } from './useCollab'

afterEach(() => vi.restoreAllMocks())

function presenceOf(target: string, ...names: string[]): EditPresence {
  // Whoever is listed later came earlier: the first gets since "9", the second "8". All of them
  // hold a lock on p0.
  const editors = names.map((name, index) => ({ userId: name, name, since: `${9 - index}`, block: 'p0' }))
  return { target, editors, locks: editors.map(({ userId, name }) => ({ userId, name, block: 'p0' })) }
}

function start() {
  setSessionOwner({ userId: 'Ich', tenantId: null })
  const heartbeat = vi.spyOn(collabApi, 'heartbeat').mockImplementation(async (key) => presenceOf(key, 'Ich'))
  const target = ref('editor:a')
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  return { heartbeat, target, scope, collab: scope.run(() => useCollab(target))! }
}

// leaveBlock at the start and the second enter('p1') change nothing and send nothing. A change of
// target says leave without a block, while the end of the scope sends the last block along.
it('tells each change of place once, and leaves a former target without its block', async () => {
  const { heartbeat, target, scope, collab } = start()
  collab.leaveBlock()
  collab.enter('p1')
  collab.enter('p1')
  target.value = 'editor:b'
  await flushPromises()
  collab.enter('p2', false)
  scope.stop()
  expect(heartbeat.mock.calls).toEqual([
    ['editor:a', { block: null, lock: false }],
    ['editor:a', { block: 'p1', lock: true }],
    ['editor:a', { leave: true }],
    ['editor:b', { block: null, lock: false }],
    ['editor:b', { block: 'p2', lock: false }],
    ['editor:b', { block: 'p2', lock: false, leave: true }],
  ])
})

it('takes neither a late answer nor a broadcast for another target', async () => {
  const { heartbeat, target, collab } = start()
  const late = lateAnswer<EditPresence>()
  // Holds back the answer for editor:a until the target is editor:b.
  heartbeat.mockReturnValueOnce(late.promise)
  collab.enter('p0')
  target.value = 'editor:b'
  await flushPromises()
  late.give(presenceOf('editor:a', 'Jonas'))
  broadcastEditPresence(presenceOf('editor:a', 'Jonas'))
  await flushPromises()
  expect([collab.line.value, collab.lockedBy('p0')]).toEqual(['', null])
})

it.each([
  [['Jonas'], 'Jonas bearbeitet gerade mit'],
  [['Jonas Weber', 'Leyla Demir'], 'Leyla und Jonas bearbeiten gerade mit'],
  [['A a', 'B b', 'C c', 'D d'], 'D und 3 weitere bearbeiten gerade mit'],
])('names %j, whoever came first in front', (names, line) => {
  // Nothing is awaited in this test, so the answer to the first heartbeat can't replace the
  // broadcast before it is checked.
  const { collab } = start()
  broadcastEditPresence(presenceOf('editor:a', 'Ich', ...names))
  expect(collab.line.value).toBe(line)
  // Locks are searched in the order of the list, not by arrival: with Jonas and Leyla the line
  // begins with Leyla, but the lock found is that of Jonas.
  expect(collab.lockedBy('p0')?.name).toBe(names[0])
})
