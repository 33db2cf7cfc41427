import { isRecord, type RichTextNode } from '@vandrel/shared'
import type { EditorDocKind, EditorDocMeta } from '@vandrel/shared/wire/editor'
import { isOfCurrentTenant, sessionOwner } from '@/api/session'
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
  /** The space that the document belongs to. Older drafts don't say. */
  tenantId?: string | null
  /** It had arrived at the server, and a colleague has replaced it there. */
  isDisplaced?: boolean
  /** Left out where the device has no room for it: such a draft can only replace a newer version. */
  origin?: DraftOrigin
}

/** A draft that waits for the user's decision moves to `offered`, where newer changes don't overwrite it. */
export type DraftSlot = 'latest' | 'offered' | `offered-${number}`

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
  return isDraft(value) ? value : null
}

async function isOfAnother(key: string, userId: string | null): Promise<boolean> {
  const draft = await draftAt(key)
  return draft !== null && draft.userId !== userId
}

let lastTurn: Promise<unknown> = Promise.resolve()

/** Each operation reads before it writes: a removal must not overtake the write that was asked for before it. */
function inTurn<T>(operation: () => Promise<T>): Promise<T> {
  const turn = lastTurn.then(operation, operation)
  lastTurn = turn
  return turn
}

/** True only when the draft reads back: a full storage may drop a write without a word. */
export function saveLocalDraft(draft: LocalDraft, slot: DraftSlot = 'latest'): Promise<boolean> {
  const { first, beside } = keysOf(draft.docId, draft.userId, slot)
  return inTurn(async () => {
    const key = (await isOfAnother(first, draft.userId)) ? beside : first
    const isWritten =
      (await setStoredJson(key, draft)) || (await setStoredJson(key, { ...draft, origin: undefined }))
    if (!isWritten) return false
    const isKept = (await getStoredText(key))?.includes(`"savedAt":${draft.savedAt}`) ?? false
    if (isKept && key === first) await removeStored(beside)
    return isKept
  })
}

export function loadLocalDraft(
  docId: string,
  userId: string | null,
  slot: DraftSlot = 'latest',
): Promise<LocalDraft | null> {
  const { first, beside } = keysOf(docId, userId, slot)
  return inTurn(async () => {
    const drafts = await Promise.all([draftAt(first), draftAt(beside)])
    return drafts.find((draft) => draft?.docId === docId && draft.userId === userId) ?? null
  })
}

/** The newest draft of each document that the user has written in here, in this space. */
export async function ownDrafts(): Promise<LocalDraft[]> {
  const drafts = await Promise.all((await storedKeysBelow(PREFIX)).map(draftAt))
  const own = drafts
    .filter((draft) => draft !== null)
    .filter((draft) => draft.userId === sessionOwner()?.userId && isOfCurrentTenant(draft))
  own.sort((one, other) => one.savedAt - other.savedAt)
  return [...new Map(own.map((draft) => [draft.docId, draft])).values()]
}

/** Leaves the drafts of other users alone. */
export function removeLocalDraft(
  docId: string,
  userId: string | null,
  slot: DraftSlot = 'latest',
): Promise<void> {
  const { first, beside } = keysOf(docId, userId, slot)
  return inTurn(async () => {
    if (!(await isOfAnother(first, userId))) await removeStored(first)
    await removeStored(beside)
  })
}

export function draftDiffers(
  draft: LocalDraft,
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
