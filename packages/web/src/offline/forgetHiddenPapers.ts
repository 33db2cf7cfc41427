import { keptSince } from '@/api/client'
import { isApiError, isRecordGone } from '@/api/errors'
import { fewAtOnce } from '@/api/fewAtOnce'
import { sessionOwner, watchSession } from '@/api/session'
import { api } from '@/api/tables/api'
import { docRecordApi } from '@/api/tables/docRecordApi'
import { ignoring, isStorageFailure, rethrowUnless } from '@/platform/failures'
import { readLocalText, writeLocalText } from '@/platform/localText'
import { offlineCopyIds } from './documents'
import { forgetDocument } from './forgetDocument'
import { loadCache, saveCache } from './listCache'
import { rememberedIds } from './searchIndex'

const HOUR_MS = 3_600_000
const MOST_LISTED = 200
/** So many the archive keeps of its list. */
const ARCHIVE_PAGE = 30
const MOST_ASKED = 60
/** Holds the last that was asked for: the next look goes on from there, so that none is left out for days. */
const LAST_ASKED_KEY = 'vandrel.lastPaperAskedFor'
const ASKED_AT_ONCE = 4

let lookedAt = 0

/**
 * Who may no longer see a paper would else keep its copy, and find its title without network, until they open it. One
 * list tells of the new papers. Of the older ones only the copies are all asked for, and some others each time, in turn.
 */
export async function forgetHiddenPapers() {
  if (Date.now() - lookedAt < HOUR_MS) return
  const copies = (await offlineCopyIds().catch(ignoring(isStorageFailure))) ?? []
  const found = rememberedIds('document')
  if (copies.length + found.length === 0 && !(await loadCache('ablage', sessionOwner()?.userId))) return
  const isSameSession = watchSession()
  const newest = await api.documents.list({ limit: MOST_LISTED }).catch(ignoring(isApiError))
  if (!newest || keptSince(newest) || !isSameSession()) return
  lookedAt = Date.now()
  await saveCache('ablage', sessionOwner()?.userId, newest.items.slice(0, ARCHIVE_PAGE))

  const listed = new Set(newest.items.map(({ id }) => id))
  const others = found.filter((id) => !listed.has(id)).sort()
  const last = readLocalText(LAST_ASKED_KEY) ?? ''
  const inTurn = [...others.filter((id) => id > last), ...others.filter((id) => id <= last)].slice(
    0,
    MOST_ASKED,
  )
  writeLocalText(LAST_ASKED_KEY, inTurn.at(-1) ?? null)
  const asked = new Set([...copies.filter((id) => !listed.has(id)), ...inTurn])
  await fewAtOnce(ASKED_AT_ONCE, [...asked], async (id) => {
    try {
      // The document itself would be noted as seen by this user.
      if ((await docRecordApi.loadProtection(id)).purged) await forgetDocument(id)
    } catch (failure) {
      rethrowUnless(failure, isApiError)
      if (isRecordGone(failure)) await forgetDocument(id)
    }
  })
}
