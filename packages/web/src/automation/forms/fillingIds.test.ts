/*
 * Plays two copies of a tab that begin with the same id, and checks when they share it and when
 * they part.
 */
import { expect, it } from 'vitest'
import { createFillingIds } from './fillingIds'

it('lets two copies of a tab send two fillings, and one filling only once', () => {
  const [door, window] = [{ defect: 'Tür klemmt' }, { defect: 'Fenster zieht' }]
  const tab = createFillingIds()
  const copy = createFillingIds({ clientId: tab.idOf(door), values: door })
  const doorId = copy.send(door)
  const windowId = tab.send(window)
  expect(windowId).not.toBe(doorId)
  // The tab knows only the window by now, so the door gets a fresh id here. That replaces `newest`
  // alone: `sent` still holds the window for the next line.
  expect(tab.idOf(door)).not.toBe(windowId)
  expect([tab.send({ ...window }), copy.send({ ...door })]).toEqual([windowId, doorId])
})
