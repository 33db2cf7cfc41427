import { isPaid } from '@vandrel/shared'
import type { SkippedDocument } from '@vandrel/shared/wire/documentRecord'
import type { DocumentSummary } from '@vandrel/shared/wire/documents'
import { toRaw } from 'vue'
import { errorMessage, isApiError, isUnreached } from '@/api/errors'
import { sessionEnded } from '@/api/exchange'
import { watchSession } from '@/api/session'
import { fewAtOnce } from '@/api/fewAtOnce'
import { resendUnheard } from '@/api/post'
import { isRefusal } from '@/api/unsureCalls'
import { ablageApi } from '@/api/tables/ablageApi'
import { api } from '@/api/tables/api'
import { ignoring, reportUnless } from '@/platform/failures'
import { whileInView } from '@/platform/whileInView'
import { useDocumentsStore } from '../documents'
import { setPaidTag } from './documentChanges'
import type { FilingCards } from './filingCards'
import type { TableState } from './tables'
import type { TreeState } from './tree'

/** So many documents go into one action. */
export const BULK_MAX = 200
const PAID_REQUESTS_AT_ONCE = 4
const PLACE_REQUESTS_AT_ONCE = 8
const MOVED_ON = 'Es liegt inzwischen woanders.'
/** A move on a bad line rather goes without its undo than waits longer. */
const PLACES_WAIT_MS = 3000
const STATE_WAIT_MS = 2000

export interface PaidChange {
  id: string
  paid: boolean
  was: boolean
}

/** By document: the folder it lay in, or null for none. */
export type FormerPlaces = Record<string, string | null>

export type MoveDocumentsResult = {
  response: Awaited<ReturnType<typeof ablageApi.folders.moveDocuments>>
  previous: FormerPlaces
  /** The folders into which colleagues had put some of them since they were shown here. */
  overtaken: string[]
}

const firstUnique = (ids: readonly string[]) => [...new Set(ids)].slice(0, BULK_MAX)

/** Changes to many documents at once. */
export function useBulkWrites(
  { node, pathOf, isInside, inboxId }: TreeState,
  { tables, invalidateTables }: TableState,
  { docAblage, rowsOf, forEachDocumentCopy, refreshCard, folderOf }: FilingCards,
  reloadAll: () => Promise<unknown>,
) {
  const documents = useDocumentsStore()

  /** A table keeps what moves into one of its subfolders; a smart folder doesn't ask where things lie. */
  function takeOutOfTables(ids: ReadonlySet<string>, targetId: string) {
    for (const table of Object.values(tables.value)) {
      const kind = (table.folder ?? node(table.folderId))?.kind
      if (kind === 'smart' || table.folderId === targetId || isInside(targetId, table.folderId)) continue
      const staying = toRaw(table.items).filter((row) => !ids.has(row.document.id))
      table.total = Math.max(0, table.total - (table.items.length - staying.length))
      table.items = staying
    }
  }

  /** Asks the server: a colleague may have taken them on since their table was loaded, and lists don't tell. */
  async function placesOf(ids: readonly string[]): Promise<FormerPlaces> {
    const places: FormerPlaces = {}
    const signal = whileInView(PLACES_WAIT_MS)
    await fewAtOnce(PLACE_REQUESTS_AT_ONCE, ids, async (id) => {
      const filing = await ablageApi.documents.ablage(id, signal).catch(ignoring(isApiError))
      const place = filing ? (filing.folder?.id ?? null) : folderOf(id)
      if (place !== undefined) places[id] = place
    })
    return places
  }

  async function moveDocuments(
    targetId: string,
    documentIds: readonly string[],
  ): Promise<MoveDocumentsResult> {
    const ids = firstUnique(documentIds)
    const isSameSession = watchSession()
    const shown = new Map(ids.map((id) => [id, folderOf(id)]))
    const places = await placesOf(ids)
    if (!isSameSession()) throw sessionEnded()
    const response = await move(targetId, ids)
    for (const { id } of response.skipped ?? []) if (id) delete places[id]
    const reached = ids.length - (response.skipped?.length ?? 0)
    // All places or none: half an undo would call itself done.
    const isWhole = Object.keys(places).length === reached
    // Those that already lay there, as after a lost answer, have no way back to offer.
    const moved = Object.entries(places).filter(([, place]) => place !== targetId)
    const overtaken = moved
      .filter(([id, place]) => ![undefined, place].includes(shown.get(id)))
      .flatMap(([, place]) => node(place)?.name ?? [])
    return {
      response: { ...response, moved: response.moved || reached }, // none is left to move after a lost answer
      previous: isWhole ? Object.fromEntries(moved) : {},
      overtaken: [...new Set(overtaken)],
    }
  }

  async function move(targetId: string, wanted: string[]) {
    const response = await ablageApi.folders.moveDocuments(targetId, wanted)
    const stayed = new Set(response.skipped?.map(({ id }) => id))
    const ids = wanted.filter((id) => !stayed.has(id))

    const { name, icon, color, kind } = response.folder
    const path = pathOf(targetId)
    const folder = { id: targetId, name, icon, color, kind, path: path.length > 0 ? path : [name] }
    for (const id of ids) {
      for (const row of rowsOf(id)) row.folderId = targetId
      void documents.refreshDetail(id) // the folder may belong to another project
      if (!docAblage.value[id]) continue
      docAblage.value[id].folder = folder
      refreshCard(id)
    }
    takeOutOfTables(new Set(ids), targetId)
    void reloadAll()
    return response
  }

  /**
   * Gives those that didn't go back, also since somebody has taken them on from where they were `movedTo`. Those that
   * lay in no folder go into the inbox.
   */
  async function undoMove(previous: FormerPlaces, movedTo: string) {
    const movedOn = new Set<string>()
    await fewAtOnce(PLACE_REQUESTS_AT_ONCE, Object.keys(previous), async (id) => {
      const filing = await ablageApi.documents.ablage(id).catch(ignoring(isRefusal)) // the move will tell why
      // After a lost answer it may lie there again already.
      const expected = [movedTo, previous[id] ?? inboxId.value]
      if (filing && !expected.includes(filing.folder?.id ?? null)) movedOn.add(id)
    })
    const stayed: SkippedDocument[] = [...movedOn].map((id) => ({ id, reason: MOVED_ON }))
    const idsByFolder = new Map<string, string[]>()
    for (const [id, place] of Object.entries(previous)) {
      const folderId = place ?? inboxId.value
      if (folderId && !movedOn.has(id)) idsByFolder.set(folderId, [...(idsByFolder.get(folderId) ?? []), id])
    }
    for (const [folderId, ids] of idsByFolder) stayed.push(...((await move(folderId, ids)).skipped ?? []))
    return stayed
  }

  /** The tags as they are now: a colleague may have paid a bill since the list was loaded. */
  async function tagsNow(docs: readonly Pick<DocumentSummary, 'id' | 'tags'>[]) {
    const found = docs.map(({ id, tags }) => ({ id, tags }))
    const isSameSession = watchSession()
    const signal = whileInView(PLACES_WAIT_MS)
    await fewAtOnce(PLACE_REQUESTS_AT_ONCE, found, async (doc) => {
      const now = await api.documents.get(doc.id, signal).catch(ignoring(isApiError))
      if (now) doc.tags = now.tags
    })
    if (!isSameSession()) throw sessionEnded()
    return found
  }

  async function changeTags(ids: readonly string[], add: string[] = [], remove: string[] = []) {
    const { items, skipped = [] } = await ablageApi.documents.tags({
      documentIds: firstUnique(ids),
      ...(add.length > 0 && { add }),
      ...(remove.length > 0 && { remove }),
    })
    for (const { id, tags } of items) {
      forEachDocumentCopy(id, (doc) => (doc.tags = [...tags]))
      if (!isPaid({ tags: [...add, ...remove] })) continue
      if (docAblage.value[id]) refreshCard(id) // "Bezahlt" stands there, too
      void documents.refreshDetail(id) // with the deadline of its payment
    }
    invalidateTables()
    documents.invalidateLists()
    return { changed: items.length, skipped }
  }

  /** Never fails as a whole. `previous` holds the former state of those that changed. */
  async function setPaidMany(changes: readonly PaidChange[]) {
    const queue = changes.filter(({ paid, was }) => paid !== was).slice(0, BULK_MAX)
    const result: {
      changed: number
      skipped: SkippedDocument[]
      previous: Record<string, boolean>
      /** Why some got no answer: they may be tried again. */
      unreached?: unknown
    } = { changed: 0, skipped: [], previous: {} }
    const showPaid = (id: string, paid: boolean) => forEachDocumentCopy(id, (doc) => setPaidTag(doc, paid))
    for (const { id, paid } of queue) showPaid(id, paid)

    const look = (id: string) => api.documents.get(id, whileInView(STATE_WAIT_MS)).catch(ignoring(isApiError))
    const isSameSession = watchSession() // what is left must not go out in the next user's name
    await fewAtOnce(PAID_REQUESTS_AT_ONCE, queue, async ({ id, paid, was }) => {
      if (!isSameSession()) return
      const stored = await look(id)
      if (!isSameSession()) return
      try {
        await resendUnheard(() => ablageApi.documents.fields(id, { paid })).catch(async (failure) => {
          const now = isUnreached(failure) && (await look(id)) // both answers may have got lost
          if (!now || isPaid(now) !== paid) throw failure
        })
        // An undo must leave alone what a colleague has marked since the list was loaded.
        if (!stored || isPaid(stored) !== paid) result.previous[id] = was
        result.changed += 1
      } catch (failure) {
        reportUnless(failure, isApiError)
        if (isUnreached(failure)) result.unreached = failure
        result.skipped.push({ id, reason: errorMessage(failure) })
        showPaid(id, was)
      }
    })

    if (result.changed > 0 && isSameSession()) void reloadAll()
    for (const id of Object.keys(result.previous)) {
      void documents.refreshDetail(id)
      if (docAblage.value[id]) refreshCard(id)
    }
    return result
  }

  return { moveDocuments, undoMove, tagsNow, changeTags, setPaidMany }
}
