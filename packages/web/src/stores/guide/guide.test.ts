/*
 * Drives the guide through its public functions with a fake router that records routes instead of
 * changing screens. Before each test a new session begins and the user stands in a conversation at
 * `/c/1`. The assertions compare the recorded routes with what the guide and the canvas hold
 * afterwards.
 */
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { beginNextSession } from '@/api/session'
import { collectFaults } from '@/testing/failures'
import { useCanvas } from '../shell/useCanvas'
import { onTourEnded, runUi, setGuideRouter, startTour, titleTourSteps, tourGoTo, useGuide } from '.'

const ID = '3f2a9c1e-0000-4000-8000-000000000001'
const guide = useGuide()
const canvas = useCanvas()
let visited: string[]

function standAt(path: string) {
  visited = []
  // The last recorded route counts as the current path, so a later step on the same screen adds no
  // second visit.
  setGuideRouter({ path: () => visited.at(-1) ?? path, navigate: async (route) => visited.push(route) })
}

beforeEach(() => {
  beginNextSession()
  standAt('/c/1')
})

it('leads through a tour from screen to screen, and tells every listener of its end', async () => {
  const faults = collectFaults()
  const heard = vi.fn()
  onTestFinished(onTourEnded(() => JSON.parse('')))
  onTestFinished(onTourEnded(heard))
  startTour()
  // 99 is clamped to 6, the last of the seven steps. Starting the tour added no visit, since
  // `/c/1` already counts as `/`.
  await tourGoTo(99)
  expect([visited, guide.step?.title]).toEqual([['/kalender'], 'Kalender'])
  await guide.tourNext()
  // The call before ended the tour, so this one finds none and must not announce a second end.
  await guide.tourNext()
  expect(heard).toHaveBeenCalledExactlyOnceWith('rundgang', true)
  expect([guide.tour, faults.length]).toEqual([null, 1])
})

it('does not bring back a tour that was skipped on the way to a step', async () => {
  startTour()
  // Not awaited, so the skip comes while the move to `/heute` is still pending.
  const going = tourGoTo(4)
  guide.tourSkip()
  await going
  expect([guide.tour, guide.lastEnded?.completed]).toEqual([null, false])
})

it('numbers steps without a title', () => {
  const steps = [
    { anchor: 'a', text: '', title: 'Eigen' },
    { anchor: 'b', text: '' },
  ]
  expect(titleTourSteps(steps, 'Scannen').map(({ title }) => title)).toEqual(['Eigen', 'Scannen · 2/2'])
  expect(titleTourSteps(steps)[1]?.title).toBe('Schritt 2')
})

it('opens a thing on the canvas in the chat, elsewhere as a page, and nothing unregistered', async () => {
  const intent = { action: 'open_canvas', target: `document:${ID}` }
  expect(await runUi({ action: 'navigate', target: 'https://example.org' })).toBe(false)
  await runUi(intent)
  expect([canvas.current, visited]).toEqual([{ kind: 'document', documentId: ID }, []])

  canvas.close()
  standAt('/heute')
  await runUi(intent)
  expect([canvas.isOpen, visited]).toEqual([false, [`/dokument/${ID}`]])
})

it('points at a place in the view of the screen that shows it', async () => {
  await runUi({ action: 'spotlight', target: 'team-urlaub' })
  expect([visited, guide.spot?.anchor]).toEqual([['/kalender?ansicht=team'], 'team-urlaub'])
})

it('goes back on the canvas through the last ten things, each once', () => {
  // Twelve different letters go in: l is shown, k to b are the ten behind it, and a has dropped
  // out.
  for (const folderId of 'aabcdefghijkll') canvas.open({ kind: 'folder', folderId })
  let shown = ''
  for (; canvas.current?.kind === 'folder'; canvas.back()) shown += canvas.current.folderId
  expect(shown).toBe('lkjihgfedcb')
})
