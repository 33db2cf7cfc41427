/*
 * Checks where a document's thumbnail comes from: the server, a drawing made on this device, or
 * the file just uploaded. It also checks when there must be none. The module under test keeps its
 * state between tests, so each one uses new document ids and a clock that only moves forward. The
 * network, the drawing and the time are replaced by the services below, while the record of
 * documents already tried is read from the real local storage.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { runAfterUploadHook } from '@/api/client'
import { ApiError } from '@/api/errors'
import { beginNextSession } from '@/api/session'
import { collectFaults, noNetwork } from '@/testing/failures'
import { configureThumbServices, documentThumb, enableThumbnails, type ThumbDocument } from './thumbnails'

let clock = 0
let nextId = 0
let mayWrite = true

const image = new Blob(['webp'])
/**
 * A function, so that each call makes its own rejection. This 404 is the answer that leads to a
 * drawing here; other errors don't.
 */
const missing = () => Promise.reject(new ApiError(404, 'thumb_missing', ''))
const services = {
  fetchThumb: vi.fn<(id: string) => Promise<Blob>>(),
  putThumb: vi.fn(async () => undefined as unknown),
  loadOriginal: vi.fn(async () => new Blob(['pdf'])),
  render: vi.fn(async () => ({ blob: image, w: 320, h: 452 })),
  objectUrl: vi.fn(() => `blob:${nextId++}`),
  now: () => clock,
}

/**
 * By default a document that may have a picture and can be drawn. The new id keeps results of
 * earlier tests from answering for it.
 */
const letter = (more: Partial<ThumbDocument> = {}): ThumbDocument => ({
  id: `d${nextId++}`,
  docType: 'brief',
  mime: 'application/pdf',
  sizeBytes: 3_000_000,
  ...more,
})

beforeEach(() => {
  // Drops the calls and answers of the previous test, so the usual ones are set again below: the
  // server has no picture, and drawing and sending succeed.
  vi.resetAllMocks()
  services.fetchThumb.mockImplementation(missing)
  services.putThumb.mockResolvedValue(undefined)
  services.loadOriginal.mockResolvedValue(new Blob(['pdf']))
  services.render.mockResolvedValue({ blob: image, w: 320, h: 452 })
  services.objectUrl.mockImplementation(() => `blob:${nextId++}`)
  localStorage.clear()
  clock += 700_000 // a new render budget
  mayWrite = true
  configureThumbServices(services)
  // Passed as a function, so a test can still change `mayWrite` after this setup.
  enableThumbnails(() => mayWrite)
})

describe('a thumbnail', () => {
  it('comes from the server, once for all who ask', async () => {
    services.fetchThumb.mockResolvedValue(image)
    const document = letter()
    const [first, second] = await Promise.all([documentThumb(document), documentThumb({ ...document })])
    expect(first).toMatchObject({ kind: 'ready' })
    // The second request came with a copy of the document, so the shared result must go by id, not
    // by object.
    expect(second).toBe(first)
    expect(services.fetchThumb).toHaveBeenCalledExactlyOnceWith(document.id)
  })

  it('is made here when the server has none, and given to the server', async () => {
    // Sending the picture fails here, and the user must still see it.
    services.putThumb.mockRejectedValue(noNetwork())
    const document = letter()
    expect(await documentThumb(document)).toMatchObject({ kind: 'ready' })
    expect(services.putThumb).toHaveBeenCalledExactlyOnceWith(document.id, { blob: image, w: 320, h: 452 })
  })

  it.each<[string, Partial<ThumbDocument>, () => void]>([
    ['for guests', {}, () => (mayWrite = false)],
    ['of files that are too large', { sizeBytes: 26_214_401 }, () => {}],
    ['of other formats', { mime: 'text/plain' }, () => {}],
    ['tried before on this device', { id: 'x' }, () => localStorage.setItem('zandro.thumbs.tried', '["x"]')],
    ['after another failure', {}, () => services.fetchThumb.mockRejectedValue(new ApiError(500, 'x', ''))],
  ])('is not made %s', async (_case, more, arrange) => {
    // The table is built before `beforeEach` runs, so its rows carry functions. Set up any
    // earlier, the entry in local storage would be cleared and the changed mock reset.
    arrange()
    expect(await documentThumb(letter(more))).toEqual({ kind: 'none' })
    expect(services.loadOriginal).not.toHaveBeenCalled()
  })

  it('is never shown, fetched or made of a sensitive document, not even when its type is found out later', async () => {
    services.fetchThumb.mockResolvedValue(image)
    const document = letter()
    const revoke = vi.spyOn(URL, 'revokeObjectURL')
    expect(await documentThumb(document)).toMatchObject({ kind: 'ready' })
    // The same id, now with a sensitive type: the picture already held must be given up and its
    // URL revoked, without another request.
    expect(await documentThumb({ ...document, docType: 'befund' })).toEqual({ kind: 'hidden' })
    expect(revoke).toHaveBeenCalledOnce()
    expect(services.fetchThumb).toHaveBeenCalledOnce()

    // The server can hide a picture as well, even when the type known here looks harmless.
    services.fetchThumb.mockRejectedValue(new ApiError(403, 'thumb_hidden', ''))
    expect(await documentThumb(letter())).toEqual({ kind: 'hidden' })
  })

  it('is looked for again after a minute without one', async () => {
    services.fetchThumb.mockRejectedValue(new ApiError(0, 'network', ''))
    const document = letter()
    await documentThumb(document)
    // One millisecond short of a minute, the earlier result still stands. The next step reaches
    // exactly 60,000 ms, and that is enough for a new request.
    clock += 59_999
    await documentThumb(document)
    expect(services.fetchThumb).toHaveBeenCalledOnce()
    clock += 1
    services.fetchThumb.mockResolvedValue(image)
    expect(await documentThumb(document)).toMatchObject({ kind: 'ready' })
  })

  it('ends with the session: the next user asks anew, and late pictures are dropped', async () => {
    services.fetchThumb.mockResolvedValue(image)
    const document = letter()
    await documentThumb(document)
    // Not awaited on purpose: the session changes while this request is under way.
    const late = documentThumb(letter())
    beginNextSession()
    expect(await late).toEqual({ kind: 'none' })
    await documentThumb(document)
    // Three requests: the first document, the late one, and the first document again in the new
    // session.
    expect(services.fetchThumb).toHaveBeenCalledTimes(3)
  })
})

describe('drawing', () => {
  it('happens one after another, past failures, and 24 times in ten minutes', async () => {
    const faults = collectFaults()
    let running = 0
    let most = 0
    let drawn = 0
    services.render.mockImplementation(async () => {
      // Counted before the wait and taken back after it, so two drawings that overlap would raise
      // `most` to 2.
      most = Math.max(most, ++running)
      await Promise.resolve()
      running -= 1
      if (++drawn % 3 === 0) throw new Error('damaged')
      return { blob: image, w: 1, h: 1 }
    })
    // One request more than the budget of 24 allows; the last is left undrawn.
    await Promise.all(Array.from({ length: 25 }, () => documentThumb(letter())))
    expect(services.render).toHaveBeenCalledTimes(24)
    // Every third drawing fails, which makes 24 / 3 = 8 reported faults. None of them holds up the
    // drawings that follow.
    expect([most, faults.length]).toEqual([1, 8])

    clock += 600_001
    await documentThumb(letter())
    expect(services.render).toHaveBeenCalledTimes(25)
  })

  it('is remembered for the last 600 documents', async () => {
    // The record is already full and runs from oldest to newest. One more document pushes out
    // `old0`, which is why `slice(1)` is expected.
    const ids = Array.from({ length: 600 }, (_, at) => `old${at}`)
    localStorage.setItem('zandro.thumbs.tried', JSON.stringify(ids))
    const document = letter()
    await documentThumb(document)
    expect(JSON.parse(localStorage.getItem('zandro.thumbs.tried') ?? '')).toEqual([
      ...ids.slice(1),
      document.id,
    ])
  })
})

describe('after an upload', () => {
  const file = new Blob(['%PDF'], { type: 'application/pdf' })

  it('the file just sent becomes the thumbnail, without a request for it', async () => {
    const document = letter()
    runAfterUploadHook(file, { document })
    expect(await documentThumb(document)).toMatchObject({ kind: 'ready' })
    // The drawing gets the very file that was uploaded, so neither the server's thumbnail nor the
    // original is asked for.
    expect(services.render).toHaveBeenCalledExactlyOnceWith(file, 'application/pdf')
    expect(services.fetchThumb).not.toHaveBeenCalled()
    expect(services.loadOriginal).not.toHaveBeenCalled()
  })

  it('no picture is drawn or sent once the server has read the file as a sick note', async () => {
    // Right after the upload the type is still unknown, so a drawing is planned. The type learned
    // next must stop it before its turn comes.
    const document = letter({ docType: '' })
    runAfterUploadHook(file, { document })
    expect(await documentThumb({ ...document, docType: 'krankmeldung' })).toEqual({ kind: 'hidden' })
    await documentThumb(letter()) // its turn comes after the first
    // Drawings happen in turn, so once the later letter is done, the first one's turn has passed.
    // The single drawing and the single picture sent are the later letter's.
    expect(services.render).toHaveBeenCalledOnce()
    expect(services.putThumb).toHaveBeenCalledOnce()
  })

  // Each row differs in one point from the upload that does get a picture in the first test of
  // this group.
  it.each([
    ['a duplicate', { document: letter(), duplicate: true }],
    ['an archive', { document: letter(), archive: true }],
    ['a sick note', { document: letter({ docType: 'krankmeldung' }) }],
    ['a text', { document: letter({ mime: 'text/plain' }) }],
  ])('%s gets none', (_case, answer) => {
    runAfterUploadHook(file, answer)
    expect(services.render).not.toHaveBeenCalled()
  })
})
