import { PACK_IDS, PACK_LABELS, type IndustryPack, type PackFolder, type PackId } from '@vandrel/shared'
import type { MiddlewareHandler } from 'hono'
import { everybody, firmTable, type Firm } from '../core/session'
import type { SignedIn } from '../core/subject'
import { notFound } from '../http/refusal'

/** The catalogue is large, so it is read at its first use. */
export const loadPacks = async () => (await import('@vandrel/shared/packs')).PACKS

/** A record that a pack may have made. */
export interface FromPack {
  /** Names it in its pack, so that it isn't made again after the firm has renamed it. */
  packKey?: string
}

interface AppliedPack {
  id: PackId
  appliedAt: string
  /** Below it each project gets its folder. It may be one that the firm had already. */
  rootFolderId?: string
  /** Its items that the firm has switched off, each as `kind/key`. */
  switchedOff?: string[]
}

export const appliedPacks = firmTable<AppliedPack>('packs', {
  missing: 'Dieses Branchenpaket ist noch nicht eingerichtet.',
  visibleTo: everybody,
})

/** In display order. */
export const appliedPackIds = (firm: Firm) => PACK_IDS.filter((id) => appliedPacks(firm).get(id))

/** Keeps the day of the first time. */
export function markApplied(firm: Firm, id: PackId) {
  if (!appliedPacks(firm).get(id)) appliedPacks(firm).put({ id, appliedAt: new Date().toISOString() })
}

/** For the routes of a trade: 404 tells the client that the firm doesn't use its pack. */
export const requirePack =
  (id: PackId): MiddlewareHandler<SignedIn> =>
  async (c, next) => {
    if (!appliedPacks(c.var.session).get(id))
      throw notFound(`Das Paket „${PACK_LABELS[id]}“ ist noch nicht eingerichtet.`)
    await next()
  }

/** Named so, or for what tells of people's health or employment: it begins closed to all but administrators. */
export const isConfidential = ({ documentTypes }: IndustryPack, { key, name }: PackFolder) =>
  name.endsWith('(vertraulich)') ||
  documentTypes.some(
    ({ folderKey, dataClass }) => folderKey === key && (dataClass === 'health' || dataClass === 'personnel'),
  )
