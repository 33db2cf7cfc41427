import { computed, readonly, ref, shallowReactive, shallowRef } from 'vue'
import { createCaptureClaims } from '@/offline/captureClaims'
import { copyFiles } from '@/offline/keptDrafts'
import { isStorageFailure, reportUnless } from '@/platform/failures'
import { canProcessImages } from '../image/conversions'
import { addQuarterTurns } from '../image/processPage'
import { FULL_FRAME_QUAD, mapQuad, type Quad } from '../image/quad'
import type { QualityHint } from '../image/quality'
import { createImageProcessor, type ImageProcessor } from '../worker/imageProcessor'
import { photoWork, type PhotoCodec } from '../worker/photoWork'
import { pageDraftStore, type DraftStore } from './draftStore'
import { MAX_PAGES, moveItem, newPageId, pageFile, sourceOf } from './pageDraft'
import type { PageDraft, PageSource, StoredPageDraft } from './pageDraft'

/** With a `decode` or `encode` of the caller's, only the pixels go to the processor. */
export interface ScanOptions extends Partial<PhotoCodec> {
  processor?: ImageProcessor
  /** Null keeps nothing on the device. */
  drafts?: DraftStore | null
  canProcess?: boolean
  ownerId?: string | null
  /** The firm or private space in which the pages are taken: the user's others don't get them. */
  tenantId?: string | null
  /** What they are taken for, unless that is chosen later: other places don't get them either. */
  place?: string
  /** Those that come in later would be lost. */
  most?: number
}

export interface NewPage {
  original: Blob
  width?: number
  height?: number
  /** Left out, the sheet is searched for; null says that there is none. */
  quad?: Quad | null
  hints?: readonly QualityHint[]
}

export type ScanSession = ReturnType<typeof scanPages>

/** Pages that are open in one window must not be sent from another, too. */
const windows = createCaptureClaims()

const SEARCH_SIDE = 640
const WAIT_STEP_MS = 50
const MAX_WAIT_STEPS = 100

/** Neither the database nor the worker takes a reactive proxy, and a caller's quad may be one. */
const plainQuad = (quad: Quad) => mapQuad(quad, ({ x, y }) => ({ x, y }))

/** The pages stay on the screen and can be sent, whatever the device refuses to keep. */
const ignoreDraftFailure = (failure: unknown) => void reportUnless(failure, isStorageFailure)

/** The pages of one camera session. Each is made anew from its photo whenever a decision about it changes. */
export function scanPages({
  processor = createImageProcessor(),
  drafts = pageDraftStore(),
  canProcess = canProcessImages(),
  ownerId = null,
  tenantId = null,
  place,
  most = MAX_PAGES,
  decode,
  encode,
}: ScanOptions = {}) {
  const photos = decode || encode ? photoWork(processor, { decode, encode }) : processor
  const pages = shallowRef<readonly PageDraft[]>([])
  const busy = ref(0)
  const restored = ref(0)
  const full = computed(() => pages.value.length >= most)
  let lastRendering = Promise.resolve()
  let isDisposed = false

  const pageWith = (id: string) => pages.value.find((page) => page.id === id)
  const draftOf = (source: PageSource): PageDraft =>
    shallowReactive({ ...sourceOf(source), result: null, thumbUrl: null, isUnsaved: false })

  function store(page: PageDraft) {
    const order = pages.value.indexOf(page)
    void windows.reserve(page.id)
    void drafts
      ?.put({ ...sourceOf(page), ownerId, tenantId, place, order })
      .catch(ignoreDraftFailure)
      .then((isSaved) => (page.isUnsaved = !isSaved))
  }

  /** All are stored again: a later page would otherwise get a place that an earlier record still holds. */
  function arrange(order: readonly PageDraft[]) {
    pages.value = order
    order.forEach(store)
  }

  function dropThumb(page: PageDraft) {
    if (page.thumbUrl) URL.revokeObjectURL(page.thumbUrl)
    page.thumbUrl = null
  }

  function letGo(page: PageDraft) {
    dropThumb(page)
    windows.unreserve(page.id)
  }

  function show(page: PageDraft, result: Blob) {
    dropThumb(page)
    page.result = result
    page.thumbUrl = URL.createObjectURL?.(result) ?? null
  }

  async function render(id: string) {
    const page = pageWith(id)
    if (!page || isDisposed) return
    if (!canProcess) return show(page, page.original)

    const { original, quad, rotation, enhance } = page
    const isWanted = () =>
      !isDisposed &&
      pages.value.includes(page) &&
      page.quad === quad &&
      page.rotation === rotation &&
      page.enhance === enhance

    // One after another: a decoded photo takes some 50 MB, and thirty restored pages ask at once.
    busy.value += 1
    lastRendering = lastRendering.then(async () => {
      if (!isWanted()) return
      // A PDF or a broken picture goes on as it is.
      const result = await photos.render(original, { quad, rotation, enhance }).catch(() => original)
      if (isWanted()) show(page, result)
    })
    await lastRendering.finally(() => (busy.value -= 1))
  }

  async function add({ original, width, height, quad, hints }: NewPage): Promise<PageDraft | null> {
    const needsLook = canProcess && !full.value && (quad === undefined || !width)
    const found = needsLook ? await photos.inspect(original, SEARCH_SIDE).catch(() => null) : null
    if (full.value) return null

    const sheet =
      quad === undefined && found ? { quad: found.quad, hints: found.quality.hints } : { quad, hints }
    const page = draftOf({
      id: newPageId(),
      original,
      width: width || found?.width || 0,
      height: height || found?.height || 0,
      quad: sheet.quad ? plainQuad(sheet.quad) : null,
      autoQuad: !!sheet.quad,
      rotation: 0,
      enhance: !!sheet.quad,
      hints: [...(sheet.hints ?? [])],
      createdAt: Date.now(),
    })
    pages.value = [...pages.value, page]
    store(page)
    void render(page.id)
    return page
  }

  /** Gives what puts the page back into its place. */
  function remove(id: string) {
    const index = pages.value.findIndex((page) => page.id === id)
    const page = pages.value[index]!
    letGo(page)
    drafts?.delete(id).catch(ignoreDraftFailure)
    arrange(pages.value.toSpliced(index, 1))
    return () => {
      arrange(pages.value.toSpliced(index, 0, draftOf(page)))
      return render(id)
    }
  }

  function decide(id: string, decision: (page: PageDraft) => Partial<PageSource>) {
    const page = pageWith(id)
    if (!page) return
    Object.assign(page, decision(page))
    store(page)
    void render(id)
  }

  /** Puts the owner's drafts in front of the pages, as far as there is room; answers how many came back. */
  async function restore(): Promise<number> {
    const records = (await drafts?.all(ownerId).catch(ignoreDraftFailure)) ?? []
    const isFromHere = (page: StoredPageDraft) =>
      (!page.tenantId || page.tenantId === tenantId) && page.place === place
    const returned: PageDraft[] = []
    for (const record of records) {
      if (pages.value.length + returned.length >= most) break
      if (!isFromHere(record) || pageWith(record.id) || !(await windows.claim(record.id))) continue
      void windows.reserve(record.id)
      windows.release(record.id)
      returned.push(draftOf(await copyFiles(record)))
    }
    restored.value = returned.length
    if (returned.length > 0) arrange([...returned, ...pages.value])
    for (const { id } of returned) void render(id)
    return returned.length
  }

  /** One file a page. A page that is not finished after five seconds goes as it is. */
  async function files(): Promise<File[]> {
    for (let step = 0; busy.value > 0 && step < MAX_WAIT_STEPS; step++) {
      await new Promise((resolve) => setTimeout(resolve, WAIT_STEP_MS))
    }
    const now = new Date()
    return pages.value.map((page, index) => pageFile(page, index, now))
  }

  /** Pages of another window, or that came in after a scanner had closed, are drafts of their own. */
  async function clear() {
    const cleared = pages.value
    cleared.forEach(letGo)
    pages.value = []
    await Promise.all(cleared.map(({ id }) => drafts?.delete(id))).catch(ignoreDraftFailure)
  }

  /** The drafts stay for the next session. */
  function dispose() {
    isDisposed = true
    pages.value.forEach(letGo)
    processor.dispose()
  }

  return {
    pages: computed(() => pages.value),
    busy: readonly(busy),
    restored: readonly(restored),
    full,
    most,
    processor,
    add,
    remove,
    move: (from: number, to: number) => arrange(moveItem(pages.value, from, to)),
    rotate: (id: string, turns: number) =>
      decide(id, ({ rotation }) => ({ rotation: addQuarterTurns(rotation, turns) })),
    crop: (id: string, quad?: Quad | null) =>
      decide(id, () => ({ quad: plainQuad(quad ?? FULL_FRAME_QUAD), autoQuad: false })),
    setEnhance: (id: string, enhance: boolean) => decide(id, () => ({ enhance })),
    render,
    restore,
    files,
    clear,
    dispose,
  }
}
