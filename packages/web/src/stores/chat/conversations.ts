import { cutText, listSearch, mentionsToPlainText, searchableText } from '@vandrel/shared'
import type { Conversation, ConversationPatch } from '@vandrel/shared/wire/conversations'
import { passingTime } from '@/platform/time'

const UNTITLED = 'Neuer Pendro'
const TITLE_MAX = 200
const SHORT_TITLE_MAX = 48
const DAY_MS = 86_400_000

export const conversationTitle = ({ title }: Partial<Pick<Conversation, 'title'>>) =>
  title?.trim() || UNTITLED

const oneLine = (text: string) => text.replace(/\s+/g, ' ').trim()

/** Stands for the title of a conversation that is not in the list yet. */
export function shortQuestionTitle(question: string): string {
  const title = oneLine(mentionsToPlainText(question)).replace(/[?!.… ]+$/, '') || UNTITLED
  return title.length > SHORT_TITLE_MAX ? `${cutText(title, SHORT_TITLE_MAX - 1).trimEnd()}…` : title
}

/** The title to save; null when there is nothing to save. */
export function normalizeConversationTitle(text: string, current: string | null): string | null {
  const title = cutText(oneLine(text), TITLE_MAX)
  return title && title !== current ? title : null
}

export function patchConversation(list: readonly Conversation[], id: string, patch: ConversationPatch) {
  return list.map((conversation): Conversation => {
    if (conversation.id !== id) return conversation
    const { title = conversation.title, pinned = conversation.pinned, caseId = conversation.caseId } = patch
    return { ...conversation, title, pinned, caseId }
  })
}

const GROUP_LABELS = ['Angeheftet', 'Heute', 'Gestern', 'Diese Woche', 'Älter', 'Zeitplan'] as const

export interface ConversationGroup {
  label: (typeof GROUP_LABELS)[number]
  items: Conversation[]
}

const midnightOf = (time: Date | number | string) => new Date(time).setHours(0, 0, 0, 0)

function groupOf({ pinned, kind, updatedAt }: Conversation, today: number): ConversationGroup['label'] {
  if (pinned) return 'Angeheftet'
  if (kind === 'schedule') return 'Zeitplan'
  const days = Math.round((today - midnightOf(updatedAt)) / DAY_MS)
  if (days <= 0) return 'Heute'
  if (days === 1) return 'Gestern'
  return days < 7 ? 'Diese Woche' : 'Älter'
}

export function groupConversations(
  list: readonly Conversation[],
  now: Date | number = passingTime(),
): ConversationGroup[] {
  const today = midnightOf(now)
  const groups = GROUP_LABELS.map((label): ConversationGroup => ({ label, items: [] }))
  for (const conversation of [...list].sort((a, b) => b.updatedAt.localeCompare(a.updatedAt))) {
    groups[GROUP_LABELS.indexOf(groupOf(conversation, today))]?.items.push(conversation)
  }
  return groups.filter(({ items }) => items.length > 0)
}

/** Those whose title, as it is shown, holds every word of the query. */
export function searchConversations(list: readonly Conversation[], query: string): Conversation[] {
  const isMeant = listSearch(query)
  return list.filter((conversation) => isMeant(searchableText(conversationTitle(conversation))))
}

/** The width of the buttons behind a row. */
const SWIPE_TRAY_PX = 132
const SWIPE_THRESHOLD_PX = 56

/** Where a dragged row stands. Beyond its buttons it resists. */
export function swipeRowOffset(dx: number, isOpen: boolean): number {
  const offset = Math.min(0, isOpen ? dx - SWIPE_TRAY_PX : dx)
  return offset < -SWIPE_TRAY_PX ? -SWIPE_TRAY_PX + (offset + SWIPE_TRAY_PX) / 4 : offset
}

/** Whether a row shows its buttons once it is let go. */
export const swipeRowRevealed = (dx: number, isOpen: boolean) =>
  dx < (isOpen ? SWIPE_THRESHOLD_PX : -SWIPE_THRESHOLD_PX)
