import { isRecord, type RichTextNode } from '@vandrel/shared'
import type { EditorDocKind, EditorDocMeta } from '@vandrel/shared/wire/editor'
import { isOfCurrentTenant, sessionOwner } from '@/api/session'
import { openDeviceDb } from '@/offline/deviceDatabase'
import {
  getStoredJson,
  getStoredText,
  removeStored,
  setStoredJson,
  storedKeysBelow,
} from '@/platform/storage'
import type { DraftOrigin } from './draftOrigin'

/** Unsaved changes of a document, kept on this device. They outlast the logout. */
export interface LocalDraft {
  docId: string
  /** The version that the changes started from. */
  baseVersion: number
  baseKind?: EditorDocKind
  title: string
  kind: EditorDocKind
  /** Only where it was changed. */
  caseId?: string | null
  content: RichTextNode
  meta?: EditorDocMeta
  savedAt: number
  userId: string | null
  /** Tells the visits apart whose backups these are: two windows may have the document open. Older drafts don't say. */
  visit?: string
  /** The space that the document belongs to. Older drafts don't say. */
  tenantId?: string | null
  /** It had arrived at the server, and a colleague has replaced it there. */
  isDisplaced?: boolean
  /** Left out where the device has no room for it: such a draft can only replace a newer version. */
  origin?: DraftOrigin
}

/** As JSON: browsers keep only some 5 MB of text under keys, and a report may have ten photos or more. */
const largeDrafts = openDeviceDb<string>('vandrel-large-drafts', 'drafts')

/** Each visit writes its backup in a slot of its own. What is left undecided stays in it. */
const SLOTS = ['latest', 'offered', 'offered-2', 'offered-3', 'offered-4', 'offered-5'] as const

type DraftSlot = (typeof SLOTS)[number]

const PREFIX = 'zandro.editor.draft.'

/** Whoever comes first on a device has the document's key; the others write beside it. */
function keysOf(docId: string, userId: string | null, slot: DraftSlot) {
  const first = `${PREFIX}${docId}${slot === 'latest' ? '' : `.${slot}`}`
  return { first, beside: `${first}.${userId}` }
}

const isDraft = (value: unknown): value is LocalDraft =>
  isRecord(value) && typeof value.title === 'string' && isRecord(value.content)

async function draftAt(key: string): Promise<LocalDraft | null> {
  const value = await getStoredJson(key)
  const isElsewhere = isRecord(value) && value.isLarge === true
  const draft: unknown = isElsewhere ? JSON.parse((await largeDrafts.get(key)) ?? 'null') : value
  return isDraft(draft) ? draft : null
}

/** The database may answer too late for a page that closes, so it only takes what has no room under the key. */
async function putDraft(key: string, draft: LocalDraft): Promise<boolean> {
  if (await setStoredJson(key, draft)) return true
  const isKept = await largeDrafts.put(key, JSON.stringify(draft))
  if (isKept && (await setStoredJson(key, { savedAt: draft.savedAt, isLarge: true }))) return true
  return setStoredJson(key, { ...draft, origin: undefined })
}

async function removeDraft(key: string) {
  await removeStored(key)
  void largeDrafts.delete(key)
}

async function isOfAnother(key: string, userId: string | null): Promise<boolean> {
  const draft = await draftAt(key)
  return draft !== null && draft.userId !== userId
}

/** All that the device keeps of a document for a user, the newest first. */
async function keptOf(docId: string, userId: string | null) {
  const kept = await Promise.all(
    SLOTS.map(async (slot) => {
      const { first, beside } = keysOf(docId, userId, slot)
      const drafts = await Promise.all([draftAt(first), draftAt(beside)])
      const draft = drafts.find((one) => one?.docId === docId && one.userId === userId)
      return draft ? [{ slot, draft }] : []
    }),
  )
  return kept.flat().sort((one, other) => other.draft.savedAt - one.draft.savedAt)
}

async function slotFor({ docId, userId, visit }: LocalDraft): Promise<DraftSlot> {
  const kept = await keptOf(docId, userId)
  const own = kept.find(({ draft }) => draft.visit === visit)
  const free = SLOTS.find((slot) => !kept.some((one) => one.slot === slot))
  return own?.slot ?? free ?? kept.at(-1)!.slot
}

let lastTurn: Promise<unknown> = Promise.resolve()

/** Each operation reads before it writes: a removal must not overtake the write that was asked for before it. */
function inTurn<T>(operation: () => Promise<T>): Promise<T> {
  const turn = lastTurn.then(operation, operation)
  lastTurn = turn
  return turn
}

/** True only when the draft reads back: a full storage may drop a write without a word. */
export function saveLocalDraft(draft: LocalDraft): Promise<boolean> {
  return inTurn(async () => {
    const { first, beside } = keysOf(draft.docId, draft.userId, await slotFor(draft))
    const key = (await isOfAnother(first, draft.userId)) ? beside : first
    if (!(await putDraft(key, draft))) return false
    const isKept = (await getStoredText(key))?.includes(`"savedAt":${draft.savedAt}`) ?? false
    if (isKept && key === first) await removeDraft(beside)
    return isKept
  })
}

export const loadLocalDrafts = (docId: string, userId: string | null): Promise<LocalDraft[]> =>
  inTurn(async () => (await keptOf(docId, userId)).map(({ draft }) => draft))

/** Leaves the drafts of other users alone, and those that are not meant. */
export function removeLocalDrafts(
  docId: string,
  userId: string | null,
  isMeant: (draft: LocalDraft) => boolean = () => true,
): Promise<void> {
  return inTurn(async () => {
    for (const { slot, draft } of await keptOf(docId, userId)) {
      if (!isMeant(draft)) continue
      const { first, beside } = keysOf(docId, userId, slot)
      if (!(await isOfAnother(first, userId))) await removeDraft(first)
      await removeDraft(beside)
    }
  })
}

/** The newest draft of each document that the user has written in here, in all spaces. */
export async function draftsOfUser(): Promise<LocalDraft[]> {
  const drafts = await Promise.all((await storedKeysBelow(PREFIX)).map(draftAt))
  const own = drafts
    .filter((draft) => draft !== null)
    .filter(({ userId }) => userId === sessionOwner()?.userId)
    .sort((one, other) => one.savedAt - other.savedAt)
  return [...new Map(own.map((draft) => [draft.docId, draft])).values()]
}

export const ownDrafts = async () => (await draftsOfUser()).filter(isOfCurrentTenant)

export function draftDiffers(
  draft: Omit<LocalDraft, 'content'> & { content: unknown },
  current: {
    title: string
    kind: EditorDocKind
    caseId?: string | null
    content: unknown
    meta?: EditorDocMeta | null
  },
): boolean {
  return (
    draft.title !== current.title ||
    draft.kind !== current.kind ||
    (draft.caseId !== undefined && draft.caseId !== (current.caseId ?? null)) ||
    JSON.stringify(draft.content) !== JSON.stringify(current.content) ||
    (draft.meta != null && JSON.stringify(draft.meta) !== JSON.stringify(current.meta ?? {}))
  )
}
