/*
 * Checks the request cache that cards share, the loaders built on it, and the composable that ties
 * a load to a component. Most cases control the clock or hold an answer back, because the rules
 * are about order: which load began first, which one was replaced, and what arrives late. The
 * cache lives at module level, so a new session before each test keeps entries from passing from
 * one to the next.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { ref } from 'vue'
import { noteChange } from '@/api/changes'
import { ApiError } from '@/api/errors'
import { beginNextSession } from '@/api/session'
import { chatApi } from '@/api/tables/chatApi'
import { documentDetail } from '@/testing/documents'
import { noNetwork } from '@/testing/failures'
import { lateAnswer } from '@/testing/lateAnswer'
import { cachedCardLoad, CARD_DATA_TTL_MS, loadCardDocuments, loadCardMails, useCardData } from './cardData'

// The end of a session empties the cache. Without this, a test that uses the key 'tasks' could
// receive the answer of the test before it.
beforeEach(() => beginNextSession())
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

/**
 * The text tells which loader really ran: a shared load brings back the earlier text.
 */
const answering = (text: string) => () => Promise.resolve(text)

describe('the cache', () => {
  it('shares a load for fifteen seconds from its start, however long it took', async () => {
    vi.useFakeTimers()
    const slow = lateAnswer<string>()
    void cachedCardLoad('tasks', () => slow.promise)
    // The load is now 14,999 ms old and still pending. Its age counts from the start, so the
    // second caller joins it and gets 'first'.
    vi.advanceTimersByTime(CARD_DATA_TTL_MS - 1)
    slow.give('first')
    expect(await cachedCardLoad('tasks', answering('second'))).toBe('first')
    // At exactly 15,000 ms the age is no longer below the limit. 'third' is loaded although
    // 'first' arrived only a millisecond ago.
    vi.advanceTimersByTime(1)
    expect(await cachedCardLoad('tasks', answering('third'))).toBe('third')
  })

  it('forgets a failed load, but not the one that has taken its place', async () => {
    vi.useFakeTimers()
    await expect(cachedCardLoad('tasks', () => Promise.reject(noNetwork()))).rejects.toThrow()
    const slow = lateAnswer<string>()
    const former = cachedCardLoad('tasks', () => slow.promise)
    // Makes the slow load too old to share, so that 'newer' takes its place under the same key
    // while the slow one is still pending.
    vi.advanceTimersByTime(CARD_DATA_TTL_MS)
    await cachedCardLoad('tasks', answering('newer'))
    slow.refuse(noNetwork())
    await expect(former).rejects.toThrow()
    // Had the late failure removed whatever stands under the key, this call would load again and
    // return 'needless'.
    expect(await cachedCardLoad('tasks', answering('needless'))).toBe('newer')
  })

  it('holds for no longer than what it tells of, and for no other user', async () => {
    vi.useFakeTimers()
    const load = (text: string) => cachedCardLoad('tasks', answering(text))
    await load('old')
    // Sets the change 1 ms after the start of the load, so that the entry is clearly older than
    // the change.
    vi.advanceTimersByTime(1)
    noteChange('/api/tasks/1')
    expect(await load('new')).toBe('new')
    // 'new' is neither too old nor outdated here; only the change of session makes the next call
    // load again.
    beginNextSession()
    expect(await load('next')).toBe('next')
  })

  it('leaves out documents that fail, and asks for no mails without ids', async () => {
    vi.spyOn(chatApi, 'document').mockImplementation((id) =>
      id === 'gone' ? Promise.reject(noNetwork()) : Promise.resolve(documentDetail(id)),
    )
    const mails = vi.spyOn(chatApi, 'mails')
    // Despite its id, 'gone' fails for lack of a network. It may be left out because other
    // documents have loaded. The result keeps the order of the ids asked for, 'b' before 'a'.
    expect(await loadCardDocuments(['b', 'gone', 'a'])).toMatchObject([{ id: 'b' }, { id: 'a' }])
    expect(await loadCardMails([])).toEqual([])
    expect(mails).not.toHaveBeenCalled()
  })

  it('keeps a document that it has shown when the line fails for it alone', async () => {
    vi.useFakeTimers()
    const load = vi.spyOn(chatApi, 'document').mockImplementation((id) => Promise.resolve(documentDetail(id)))
    await loadCardDocuments(['a', 'b'])
    vi.advanceTimersByTime(1)
    // A change under one address outdates every entry that began before it, so 'b' is asked for
    // again as well.
    noteChange('/api/documents/a')
    load.mockImplementation((id) =>
      id === 'b' ? Promise.reject(noNetwork()) : Promise.resolve(documentDetail(id)),
    )
    expect(await loadCardDocuments(['a', 'b'])).toMatchObject([{ id: 'a' }, { id: 'b' }])
    // Two loads at first and two after the change. The second one for 'b' fails, and
    // `loadCardDocument` falls back on the promise it held before.
    expect(load).toHaveBeenCalledTimes(4)
  })

  it('tells documents that are gone from those that are out of reach', async () => {
    vi.spyOn(chatApi, 'document').mockImplementation((id) =>
      Promise.reject(id === 'deleted' ? new ApiError(404, 'not_found', 'Nicht gefunden.') : noNetwork()),
    )
    expect(await loadCardDocuments(['deleted'])).toEqual([])
    // As no document has loaded, each failure must mean that the document is gone. The 404 passes,
    // but the missing network, with status 0, is thrown on, so an outage doesn't look like an
    // empty list.
    await expect(loadCardDocuments(['deleted', 'a'])).rejects.toMatchObject({ status: 0 })
  })
})

it('applies only the latest load of a card, and keeps its data through a failure', async () => {
  const answers = { a: lateAnswer<string>(), b: lateAnswer<string>(), c: lateAnswer<string>() }
  const id = ref<keyof typeof answers>('a')
  let card!: ReturnType<typeof useCardData<string>>
  mount({
    // The composable asks for the current component instance, so it has to run inside `setup`.
    // Rendering null leaves no element to watch, so a look isn't held back until the card is near
    // the view.
    setup() {
      card = useCardData(
        () => answers[id.value].promise,
        () => id.value,
      )
      return () => null
    },
  })
  async function stateAfter(step: () => unknown) {
    step()
    await flushPromises()
    return [card.data.value, card.loading.value, card.error.value]
  }

  await stateAfter(() => (id.value = 'b'))
  // 'a' answers after the card has turned to 'b'. Its data is dropped, and the card goes on
  // loading.
  expect(await stateAfter(() => answers.a.give('A'))).toEqual([null, true, null])
  expect(await stateAfter(() => answers.b.give('B'))).toEqual(['B', false, null])
  await stateAfter(() => (id.value = 'c'))
  expect(await stateAfter(() => answers.c.refuse(noNetwork()))).toEqual(['B', false, noNetwork().message])
})
