/*
 * Checks the waiting changes of notes at two levels. The first group drives a bare queue over a
 * store in memory with a stubbed send function, and reads order, merging and dropping from the
 * calls that this stub got. The second runs the real module functions over a fake IndexedDB and
 * replaces single API methods by spies. What these functions share (signed-in owner, database,
 * counters of waiting and dropped changes) outlives a test, so that group signs in a new user
 * before each one and takes the spies away after it.
 */
import 'fake-indexeddb/auto'
import { makeNode, makeText, paragraph } from '@vandrel/shared'
import type { FullNote, Notebook, NoteSaveResult, Todo } from '@vandrel/shared/wire/notes'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { watch } from 'vue'
import { ApiError, unusableAnswer } from '@/api/errors'
import { sessionEnded } from '@/api/exchange'
import { setSessionOwner } from '@/api/session'
import { api } from '@/api/tables/api'
import { notesApi } from '@/api/tables/notesApi'
import { todosApi } from '@/api/tables/todosApi'
import { rememberOffline } from '@/offline/searchIndex'
import { searchOffline } from '@/offline/searchOffline'
import { noNetwork } from '@/testing/failures'
import { lateAnswer } from '@/testing/lateAnswer'
import {
  forgetHiddenNotes,
  loadNotebookList,
  loadPage,
  loadPageList,
  pageOnDevice,
  rememberPage,
} from './loadThroughCache'
import type { NoteOp } from './noteOps'
import { createNoteMemoryStore, withMemoryFallback } from './noteStores'
import {
  droppedNoteOps,
  enqueueNoteOp,
  flushNoteQueue,
  flushNoteQueueAnew,
  keepNoteOp,
  noteQueueFor,
  pendingNoteOps,
  sendWaitingNotes,
} from './noteSync'
import { NoteSyncQueue } from './noteSyncQueue'
import { localPage } from './waitingChanges'

/**
 * The ids have to match those written out elsewhere: `page` is the note of the saves below, and
 * `book` the notebook whose list is loaded later on.
 */
const NEW_PAGE = { id: 'page', notebookId: 'book', sectionId: null, template: 'blank' }
const create: NoteOp = { kind: 'create', noteId: 'page', body: NEW_PAGE }
/**
 * Title and only paragraph are the same words, so a test can tell from the title alone which text
 * it got.
 */
const textOf = (title: string) => ({ title, content: makeNode('doc', [paragraph(makeText(title))]) })
/**
 * The title stays the same and each argument becomes one paragraph. Texts made here differ in
 * their lines alone, which shows how two of them are joined.
 */
const page = (...lines: string[]) => ({
  title: 'alt',
  content: makeNode(
    'doc',
    lines.map((line) => paragraph(makeText(line))),
  ),
})
const save = (title: string, baseVersion = 1): NoteOp => ({
  kind: 'save',
  noteId: 'page',
  body: { ...textOf(title), baseVersion },
})
const tick = (status: 'open' | 'done'): NoteOp => ({ kind: 'todo', todoId: 'todo', body: { status } })
/**
 * Has the shape that `rebaseNoteOp` reads: a save that was changed while it was under way takes
 * `note.version` as its new base.
 */
const savedAs = (version: number): NoteSaveResult => ({
  note: { version, updatedAt: '', todos: [], openTodos: 0 },
  conflict: false,
})
/**
 * The message holds the status, so lists of drops can be compared with `Fehler 403` and the like.
 */
const refusal = (status: number) => new ApiError(status, 'refused', `Fehler ${status}`)

/**
 * Queues the changes one after the other and sends nothing before a flush. A second call with the
 * same store acts as another window, or as the app after a restart. Unless a test says otherwise,
 * sends are answered with version 2.
 */
async function queueWith(ops: NoteOp[], store = createNoteMemoryStore()) {
  const send = vi.fn<(op: NoteOp) => Promise<unknown>>(async () => savedAs(2))
  const queue = new NoteSyncQueue(store, send)
  for (const op of ops) await queue.enqueue(op)
  return { queue, send, store, sent: () => send.mock.calls.map(([op]) => op) }
}

describe('the queue', () => {
  // Six changes become three, as kind and id make up the key. The save takes the text of `b` but
  // stays on version 3, the last tick replaces the first, and the two patches are joined field by
  // field.
  it('merges changes in their first place, and keeps the first base version', async () => {
    const patch = (body: object): NoteOp => ({ kind: 'patch', noteId: 'page', body })
    const { queue, sent } = await queueWith([
      save('a', 3),
      tick('done'),
      patch({ pinned: true }),
      save('b', 4),
      tick('open'),
      patch({ icon: null }),
    ])
    expect(await queue.flush()).toEqual({ sent: 3, failed: 0, dropped: [] })
    expect(sent()).toEqual([save('b', 3), tick('open'), patch({ pinned: true, icon: null })])
  })

  it('sends what was typed during a save in the same flush, on the new version', async () => {
    const { queue, send, sent } = await queueWith([save('a')])
    // The answer waits until `b` is in the queue, so `b` surely arrives while `a` is under way. It
    // was queued on version 1 and must go out on 7, or it would conflict with the user's own save.
    send.mockImplementationOnce(() => queue.enqueue(save('b')).then(() => savedAs(7)))
    await queue.flush()
    expect(sent()).toEqual([save('a'), save('b', 7)])
    expect(await queue.pending()).toEqual([])
  })

  // Nobody knows whether the first `a` arrived. It goes again unchanged on version 1, its answer
  // gives version 2, and only then does `ab` follow on 2. Sent straight away on version 1, `ab`
  // would look like a conflict if `a` had been stored.
  it('sends a save again whose answer was lost before what was typed since, which is no conflict then', async () => {
    const { queue, send, sent } = await queueWith([save('a')])
    send.mockRejectedValueOnce(noNetwork())
    await queue.flush()
    await queue.enqueue(save('ab'))
    await queue.flush()
    expect(sent()).toEqual([save('a'), save('a'), save('ab', 2)])
    expect(await queue.pending()).toEqual([])
  })

  // The last column is what a single flush tries to send. Without a network it ends at the page's
  // creation; a busy server holds back only what belongs to that page, and the tick still goes
  // out.
  it.each([
    ['no network', noNetwork(), [create]],
    ['the page of a guest network', unusableAnswer(), [create]],
    ['the end of the session', sessionEnded(), [create]],
    ['a session that has run out', refusal(401), [create]],
    ['a second factor to set up first', new ApiError(403, 'setup_required', '…'), [create]],
    ['a busy server', refusal(503), [create, tick('done')]],
  ])('holds a save back when its page could not be created for %s', async (_, failure, tried) => {
    const { queue, send, sent } = await queueWith([create, save('a'), tick('done')])
    send.mockRejectedValueOnce(failure)
    await queue.flush()
    expect(sent()).toEqual(tried)
    // The tick is left out of the comparison because it waits in some of the cases and was sent in
    // others. Creation and save must still wait in this order.
    expect((await queue.pending()).slice(0, 2).map(({ op }) => op)).toEqual([create, save('a')])
  })

  it('never gives up a new page for a failing server: its text would be nobody’s', async () => {
    const { queue, send } = await queueWith([create, save('a')])
    send.mockRejectedValue(refusal(500))
    // Ten passes are more than the eight server failures that make a save be given up. The save
    // behind the creation isn't dropped either, which the two sends at the end prove.
    for (let pass = 0; pass < 10; pass++) expect((await queue.flush()).dropped).toEqual([])
    send.mockResolvedValue(savedAs(2))
    expect(await queue.flush()).toMatchObject({ sent: 2 })
  })

  // In the first case ten tries without network and seven answers of 503 drop nothing. The 429 is
  // the eighth failure that comes from the server, and it ends the save.
  it.each([
    [
      'the eighth server failure, however often there was no network',
      [...Array(10).fill(noNetwork()), ...Array(7).fill(refusal(503))],
      refusal(429),
    ],
    ['a refusal', [], refusal(401)],
  ])('drops a save at %s, and keeps its newest text', async (_, earlier, last) => {
    const { queue, send } = await queueWith([save('a')])
    for (const failure of earlier) {
      send.mockRejectedValueOnce(failure)
      expect((await queue.flush()).dropped).toEqual([])
    }
    // `b` is queued while the last try of `a` is still under way. The refusal then takes both:
    // nothing goes on waiting, and the rescue copy holds `b`, the newer text.
    send.mockImplementationOnce(() => queue.enqueue(save('b')).then(() => Promise.reject(last)))
    expect((await queue.flush()).dropped).toEqual([last.message])
    expect(await queue.pending()).toEqual([])
    expect(await queue.rescued('page')).toMatchObject([{ body: textOf('b') }])
    const drop = { message: last.message, rescuedNoteId: 'page' }
    expect(await queue.takeUntoldDrops()).toMatchObject([drop])
    // Telling a drop uses it up for this queue, so the user doesn't hear of it twice.
    expect(await queue.takeUntoldDrops()).toEqual([])

    // A new queue over the same store tells the drop again as long as its rescue copy is there.
    // Once the text is discarded, the next queue has nothing to tell.
    const { queue: restarted } = await queueWith([], queue.store)
    expect(await restarted.takeUntoldDrops()).toMatchObject([drop])
    await restarted.discardRescued('page', textOf('b'))
    const { queue: later } = await queueWith([], queue.store)
    expect(await later.takeUntoldDrops()).toEqual([])
  })

  it('sends once and in order what two windows have queued', async () => {
    const older = await queueWith([])
    const newer = await queueWith([], older.store)
    // The creation's place lies a minute ahead of this clock, as if the other window's clock were
    // fast. A tick queued afterwards must still come behind it, so its place can't be taken from
    // the clock alone.
    await older.store.putOp({
      key: 'create:page',
      seq: Date.now() + 60_000,
      op: create,
      attempts: 0,
      lastError: null,
    })
    await older.queue.enqueue(tick('done'))
    // Both queues flush the same store at once. The joined list of their sends shows a change that
    // went out twice as well as a wrong order.
    await Promise.all([older.queue.flush(), newer.queue.flush()])
    expect([...older.sent(), ...newer.sent()]).toEqual([create, tick('done')])
  })

  // `rechts` was written on `alt` and has never seen `links`, so the two wait side by side instead
  // of merging. `links, mehr` was written on `links` and takes its place.
  it('keeps the texts of two windows on one page apart, each on the version it began with', async () => {
    const { queue, send, sent } = await queueWith([])
    await queue.enqueue(save('links'), textOf('alt'))
    await queue.enqueue(save('rechts'), textOf('alt'))
    await queue.enqueue(save('links, mehr'), textOf('links'))
    // The second window goes on typing while the first one's text is under way. Its save must stay
    // on version 1: moved to version 2, it would silently overwrite the text just sent, which it
    // has never seen.
    send.mockImplementationOnce(() =>
      queue.enqueue(save('rechts, mehr'), textOf('rechts')).then(() => savedAs(2)),
    )
    await queue.flush()
    expect(sent()).toEqual([save('links, mehr'), save('rechts, mehr')])
    expect(await queue.pending()).toEqual([])
  })

  it('keeps every refused text of a page until it is written on or discarded', async () => {
    const { queue, send, store } = await queueWith([])
    const titles = async () => (await queue.rescued('page')).map(({ body }) => body.title)
    // A bare copy instead of a list lies under the key here. It must still be read, and stand
    // before the copies that are added to it.
    await store.cacheSet('rescue:page', { at: 1, body: save('von früher').body })
    await queue.enqueue(save('links'), textOf('alt'))
    await queue.enqueue(save('rechts'), textOf('alt'))
    send.mockRejectedValue(refusal(403))
    await queue.flush()
    expect(await titles()).toEqual(['von früher', 'links', 'rechts'])

    // Writing on from `links` takes its rescue copy away, as the new text contains it. This text
    // is refused as well, so it comes back as the last copy.
    await queue.enqueue(save('links, mehr'), textOf('links'))
    await queue.flush()
    await queue.discardRescued('page', textOf('von früher'))
    expect(await titles()).toEqual(['rechts', 'links, mehr'])
  })

  it('goes on sending when the device keeps nothing', async () => {
    // Rejects in the way a browser's database does, so that the fallback sees a failure of storage
    // and not one of the code.
    const refuse = () => Promise.reject(new DOMException('', 'UnknownError'))
    const store = withMemoryFallback({
      ops: refuse,
      putOp: refuse,
      deleteOp: refuse,
      cacheGet: refuse,
      cacheSet: refuse,
      // The device claims to last, yet the wrapper must answer false while a change is held in
      // memory alone.
      isLasting: () => true,
    })
    const { queue, sent } = await queueWith([save('a')], store)
    expect(store.isLasting()).toBe(false)
    await queue.flush()
    // The device refuses the deletion too. The wrapper then keeps null in place of the record, and
    // this second flush finds nothing to send again.
    await queue.flush()
    expect(sent()).toEqual([save('a')])
  })
})

describe('on the device', () => {
  const { signal } = new AbortController()
  // The state from which most tests below start: version 5 with the text `alt`.
  const onServer: FullNote = { ...localPage(NEW_PAGE, null), ...textOf('alt'), version: 5 }
  let user = ''
  // The default is read at the time of the call, so `signIn()` brings back the user of the running
  // test.
  const signIn = (userId = user, tenantId = 'firm') => setSessionOwner({ userId, tenantId })

  // The fake database isn't emptied between tests. A new user id keeps their records apart, since
  // the keys begin with it.
  beforeEach(() => signIn((user = crypto.randomUUID())))
  afterEach(() => vi.restoreAllMocks())

  // The first save fails for want of a network and waits. A change for this user and firm may
  // still be queued under another session, but it is neither counted nor sent there.
  it('changes wait for their owner, in their firm', async () => {
    const saving = vi
      .spyOn(notesApi, 'save')
      .mockRejectedValueOnce(noNetwork())
      .mockRejectedValue(refusal(403))
    await enqueueNoteOp(user, save('a'))
    expect(pendingNoteOps.value).toBe(1)

    for (const change of [
      () => setSessionOwner(null),
      () => signIn('other'),
      () => signIn(user, 'private'),
    ]) {
      change()
      await enqueueNoteOp(user, save('b'), 'firm')
      expect(pendingNoteOps.value).toBe(0)
    }
    expect(saving).toHaveBeenCalledOnce()

    signIn()
    const heard: number[] = []
    // A synchronous watcher hears each value. With the default timing, the 1 and the 0 could fall
    // together and the 1 would be missed.
    const stop = watch(pendingNoteOps, (waiting) => heard.push(waiting), { flush: 'sync' })
    await flushNoteQueue()
    stop()
    expect(heard).toEqual([1, 0])
    expect(droppedNoteOps.value).toEqual(['Fehler 403'])
    expect(await noteQueueFor(user).rescued('page')).toMatchObject([{ body: textOf('b') }])
    signIn('other')
    expect(droppedNoteOps.value).toEqual([])
  })

  // The first try is held open, then the network is reported back, and only then does the try
  // fail. If the second call merely joined the running flush, the change would stay in the queue;
  // two calls of `save` show that it was sent anew.
  it('a change goes out when the network returns while its first try is still failing', async () => {
    const doomed = lateAnswer<NoteSaveResult>()
    const saving = vi
      .spyOn(notesApi, 'save')
      .mockReturnValueOnce(doomed.promise)
      .mockResolvedValue(savedAs(2))
    const firstTry = enqueueNoteOp(user, save('a'))
    await vi.waitFor(() => expect(saving).toHaveBeenCalled())
    const onReturn = flushNoteQueueAnew()
    doomed.refuse(noNetwork())
    await Promise.all([firstTry, onReturn])
    expect([saving.mock.calls.length, pendingNoteOps.value]).toEqual([2, 0])
  })

  it.each([
    ['a lost answer', noNetwork(), false],
    ['a busy server', refusal(503), true],
  ])(
    '%s leaves a text waiting; a pause is for a failing server alone',
    async (_, failure, isServerFailing) => {
      vi.spyOn(api, 'health').mockResolvedValue({} as Awaited<ReturnType<typeof api.health>>)
      vi.spyOn(notesApi, 'save').mockRejectedValue(failure)
      await keepNoteOp(user, save('a'))
      // The entries are evaluated from left to right, so the count is read after sending has
      // ended.
      expect([await sendWaitingNotes(), pendingNoteOps.value]).toEqual([isServerFailing, 1])
    },
  )

  it('a page shows its waiting text, and without network the text that was last saved', async () => {
    const get = vi.spyOn(notesApi, 'get').mockResolvedValue(onServer)
    await keepNoteOp(user, save('neu', 4))
    // The waiting text lies over the server's page, and with it the version it was written on: 4,
    // not the server's 5. The next save thus keeps its true base.
    expect((await loadPage(user, 'page', signal)).value).toMatchObject({ ...textOf('neu'), version: 4 })

    vi.spyOn(notesApi, 'save').mockResolvedValue(savedAs(6))
    await flushNoteQueue()
    // The queue is empty by now, so text and version 6 can only come from the copy that the
    // successful save has updated.
    get.mockRejectedValue(noNetwork())
    expect(await loadPage(user, 'page', signal)).toMatchObject({
      offline: true,
      value: { ...textOf('neu'), version: 6 },
    })
  })

  // `before` is what the text was written on, and the comparison with it tells an added line from
  // a removed one. `Leim` is new on this side and `Dübel` on the server's, so the save on version
  // 8 has both.
  it('a text that waited is joined with what a colleague has saved meanwhile, and so is what is typed on', async () => {
    const [before, mine, typedOn] = [page('alt'), page('alt', 'Leim'), page('alt', 'Leim D4')]
    const write = (text: typeof mine, writtenOn: typeof mine, baseVersion = 5) =>
      keepNoteOp(user, { kind: 'save', noteId: 'page', body: { ...text, baseVersion } }, undefined, writtenOn)
    const get = vi.spyOn(notesApi, 'get').mockResolvedValue(onServer)
    await loadPage(user, 'page', signal)

    const saving = vi.spyOn(notesApi, 'save').mockRejectedValueOnce(noNetwork()).mockResolvedValue(savedAs(9))
    await write(mine, before)
    await flushNoteQueue()
    get.mockResolvedValue({ ...onServer, ...page('alt', 'Dübel'), version: 8 })
    await flushNoteQueue()
    expect(saving).toHaveBeenLastCalledWith('page', { ...page('alt', 'Dübel', 'Leim'), baseVersion: 8 })

    get.mockResolvedValue({ ...onServer, ...page('alt', 'Dübel', 'Leim'), version: 9 })
    // This text was written on `mine`, which has no `Dübel`. The line must survive all the same:
    // the user never saw it, so its absence is no deletion.
    await write(typedOn, mine)
    await flushNoteQueue()
    expect(saving).toHaveBeenLastCalledWith('page', { ...page('alt', 'Dübel', 'Leim D4'), baseVersion: 9 })

    // A colleague's save that this device hasn't heard of yet, either.
    get.mockResolvedValue({ ...onServer, ...page('alt', 'Lack'), version: 12 })
    await write(page('alt', 'Öl'), page('alt'), 10)
    await flushNoteQueue()
    expect(saving).toHaveBeenLastCalledWith('page', { ...page('alt', 'Lack', 'Öl'), baseVersion: 12 })
  })

  // The first two saves are each answered with a conflict, and the displaced text must be joined
  // in. `Dübel` comes in after the first, `Lack` after the second, and the third save goes
  // through.
  it('a text takes in each that it has displaced, however often a colleague was quicker', async () => {
    vi.spyOn(notesApi, 'get').mockResolvedValue({ ...onServer, ...page('alt'), version: 5 })
    const displaced = [page('alt', 'Dübel'), page('alt', 'Leim', 'Lack')]
    const kept = displaced.map((text, at) => ({
      ...text,
      id: String(at),
      reason: 'conflict',
      createdAt: new Date(at).toISOString(),
    }))
    let saves = 0
    // `updatedAt` is read before `saves++` counts on, so the answer carries the same time as the
    // version it displaced: 0 for the first, 1 for the second. The bases go from 5 to 7 to 9.
    const saving = vi.spyOn(notesApi, 'save').mockImplementation(async (_, { baseVersion }) => ({
      note: { ...savedAs(baseVersion + 2).note, updatedAt: new Date(saves).toISOString() },
      conflict: saves++ < displaced.length,
    }))
    // Only as many kept versions are listed as there have been saves, so a text can't be joined in
    // before it was displaced.
    vi.spyOn(notesApi, 'versions').mockImplementation(async () => kept.slice(0, saves) as never)
    vi.spyOn(notesApi, 'version').mockImplementation(async (_, id) => kept[Number(id)] as never)
    const body = { ...page('alt', 'Leim'), baseVersion: 5 }
    await keepNoteOp(user, { kind: 'save', noteId: 'page', body }, undefined, page('alt'))
    await flushNoteQueue()
    expect(saving.mock.calls.map(([, sent]) => sent)).toEqual([
      body,
      { ...page('alt', 'Dübel', 'Leim'), baseVersion: 7 },
      { ...page('alt', 'Dübel', 'Leim', 'Lack'), baseVersion: 9 },
    ])
  })

  // The change of firm comes between the look at the page and the save. The flush must not go on
  // under the new session, where the save would reach the wrong firm; the text waits and goes out
  // once after the return.
  it('a text waits for its owner who has gone over to another firm while its page was looked at', async () => {
    const look = lateAnswer<FullNote>()
    const get = vi.spyOn(notesApi, 'get').mockReturnValue(look.promise)
    const saving = vi.spyOn(notesApi, 'save').mockResolvedValue(savedAs(6))
    await keepNoteOp(user, save('neu', 5), undefined, textOf('alt'))
    const flushing = flushNoteQueue()
    await vi.waitFor(() => expect(get).toHaveBeenCalled())
    signIn(user, 'private')
    look.refuse(sessionEnded())
    await flushing
    expect(saving).not.toHaveBeenCalled()

    signIn()
    get.mockResolvedValue({ ...onServer, ...textOf('alt') })
    await flushNoteQueue()
    expect(saving).toHaveBeenCalledOnce()
  })

  // The tick has left the queue by the time the page is read, so its status can't be laid over
  // from there. It must have been written into the copy on the device.
  it('a page shows a tick also without network, once it was sent', async () => {
    const todo = { id: 'todo', noteId: 'page', status: 'open' } as Todo
    await rememberPage(user, { ...onServer, todos: [todo] })
    vi.spyOn(todosApi, 'patch').mockResolvedValue({ ...todo, status: 'done' })
    await enqueueNoteOp(user, tick('done'))
    expect(await pageOnDevice(user, 'page')).toMatchObject({ todos: [{ status: 'done' }] })
  })

  // The first tick gets no answer, then a 404 while the list is empty. As it may have arrived the
  // first time, it counts as sent and nothing is dropped.
  it('the tick of a stand-in counts as sent when the next turn is another’s by now, but not one that never went out', async () => {
    const list = vi.spyOn(todosApi, 'list').mockResolvedValue({ items: [] })
    const patch = vi.spyOn(todosApi, 'patch').mockRejectedValueOnce(noNetwork())
    patch.mockRejectedValue(refusal(404))
    const turn = { dueDate: '2026-12-29', recurrence: 'monthly' } as const
    const tickOf = (todoId: string): NoteOp => ({ kind: 'todo', todoId, body: { status: 'done' }, turn })
    await enqueueNoteOp(user, tickOf('done as stand-in'))
    await flushNoteQueue()
    expect([pendingNoteOps.value, droppedNoteOps.value]).toEqual([0, []])

    // Here the list gets no network, not the tick itself, so no earlier send can have arrived. The
    // 404 that follows is a real refusal, and the change is dropped.
    list.mockRejectedValueOnce(noNetwork())
    await enqueueNoteOp(user, tickOf('given to a colleague'))
    await flushNoteQueue()
    expect([pendingNoteOps.value, droppedNoteOps.value]).toEqual([0, [expect.any(String)]])
  })

  it('the tick of a stand-in counts as sent also when the app was closed before its answer came', async () => {
    vi.spyOn(todosApi, 'list').mockResolvedValue({ items: [] })
    vi.spyOn(todosApi, 'patch').mockRejectedValue(noNetwork())
    const turn = { dueDate: '2026-12-29', recurrence: 'monthly' } as const
    await expect(todosApi.tick('todo', 'done', turn)).rejects.toThrow()

    // Fresh modules stand for a restarted app: whatever the old ones held in variables is gone.
    // Session, spies and `ApiError` must come from the new imports too, as the old classes and
    // objects are no longer the ones in use.
    vi.resetModules()
    const [session, todos] = [await import('@/api/session'), await import('@/api/tables/todosApi')]
    const [errors, { sendNoteOp }] = [await import('@/api/errors'), await import('./sendNoteOp')]
    session.setSessionOwner({ userId: user, tenantId: 'firm' })
    vi.spyOn(todos.todosApi, 'list').mockResolvedValue({ items: [] })
    vi.spyOn(todos.todosApi, 'patch').mockRejectedValue(new errors.ApiError(404, 'not_found', 'Weg'))
    const send = (dueDate: string) =>
      sendNoteOp({ kind: 'todo', todoId: 'todo', body: { status: 'done' }, turn: { ...turn, dueDate } })
    await send(turn.dueDate)
    // Only the turn that was tried counts as sent. With the same to-do and another due date, the
    // 404 is passed on.
    await expect(send('2027-01-29')).rejects.toThrow('Weg')
  })

  // The server answers 404 and an empty list throughout. Without a waiting creation the load
  // fails; with one, the page is built from it and the waiting save is laid over, which also gives
  // the list its title and excerpt.
  it('a page that the server does not know yet opens and is listed', async () => {
    vi.spyOn(notesApi, 'get').mockRejectedValue(refusal(404))
    vi.spyOn(notesApi, 'list').mockResolvedValue({ items: [] })
    await expect(loadPage(user, 'page', signal)).rejects.toThrow('404')

    await keepNoteOp(user, create)
    await keepNoteOp(user, save('neu'))
    expect((await loadPage(user, 'page', signal)).value).toMatchObject(textOf('neu'))
    expect((await loadPageList(user, 'book', signal)).value).toMatchObject([{ title: 'neu', excerpt: 'neu' }])
  })

  it.each([
    ['a notebook was taken from the user', forgetHiddenNotes],
    ['the page is gone', () => loadPage(user, 'page', signal).catch(() => {})],
  ])('nothing of a page is left once %s', async (_, look) => {
    const notebooks = vi.spyOn(notesApi, 'notebooks').mockResolvedValue([{ id: 'book' } as Notebook])
    vi.spyOn(notesApi, 'list').mockResolvedValue({ items: [onServer] })
    const get = vi.spyOn(notesApi, 'get').mockResolvedValue(onServer)
    // These three loads fill the copies that forgetting relies on: the known notebooks lead to
    // their page lists, and these to the single pages.
    await loadNotebookList(user)
    await loadPageList(user, 'book', signal)
    await loadPage(user, 'page', signal)
    rememberOffline([{ kind: 'note', id: 'page', title: 'Gehälter', text: '' }])
    // While the notebook is still the user's, this must remove nothing. Otherwise the empty result
    // at the end would prove little.
    await forgetHiddenNotes()
    expect([await pageOnDevice(user, 'page'), searchOffline('Gehälter')]).toEqual([
      onServer,
      [expect.anything()],
    ])

    notebooks.mockResolvedValue([])
    get.mockRejectedValue(refusal(404))
    await look()
    expect([await pageOnDevice(user, 'page'), searchOffline('Gehälter')]).toEqual([undefined, []])
  })

  it('an answer that a save has overtaken is not shown', async () => {
    const stale = lateAnswer<FullNote>()
    const get = vi
      .spyOn(notesApi, 'get')
      .mockReturnValueOnce(stale.promise)
      .mockResolvedValue({ ...onServer, ...textOf('neu'), version: 6 })
    vi.spyOn(notesApi, 'save').mockResolvedValue(savedAs(6))
    await keepNoteOp(user, save('neu', 5))
    // Not awaited, since the save has to leave the queue while the answer is under way. The load
    // has noted the waiting save before it asks; finding it gone afterwards, it asks again and
    // gets version 6 instead of the late 5.
    const loading = loadPage(user, 'page', signal)
    await vi.waitFor(() => expect(get).toHaveBeenCalled())
    await flushNoteQueue()
    stale.give(onServer)
    expect((await loading).value).toMatchObject({ title: 'neu', version: 6 })
  })
})
