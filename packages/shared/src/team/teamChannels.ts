/*
 * Words channels and messages in short German lines, and searches and sorts the channels. Message
 * text passes through `mentionsToPlainText` before it is shown, and attachments speak for a
 * message that has none. The preview, the search and the order all read the `TeamLastMessage` kept
 * with a channel instead of the full message. Channel lists come back as new arrays, and the given
 * ones stay untouched.
 */
import { listSearch, searchableText } from '../search/searchText'
import { mentionsToPlainText } from '../text/mentions'
import { firstNameOf } from '../text/words'
import type { TeamChannel, TeamLastMessage, TeamMember, TeamMessage } from '../wire/team'

/** The name under which the assistant writes. */
export const PRODUCT_NAME = 'Vandrel'

const PREVIEW_MAX = 140

/** What a message is about when it has no text: "Sprachnachricht", "2 Fotos", "Aufmaß.pdf" */
function attachmentLabel(attachments: TeamMessage['attachments']): string {
  const [first] = attachments
  if (!first) return ''
  const count = attachments.length
  // One voice recording decides the label, whatever else is attached. Photos are counted as such
  // only among themselves: a photo and a PDF make "2 Dateien".
  if (attachments.some(({ kind }) => kind === 'voice')) return 'Sprachnachricht'
  if (attachments.every(({ kind }) => kind === 'image')) return count === 1 ? 'Foto' : `${count} Fotos`
  return count === 1 ? first.fileName : `${count} Dateien`
}

/** How a channel tells of its newest message. */
export function lastMessageOf(message: TeamMessage): TeamLastMessage {
  const { id, author, kind, attachments, createdAt, deletedAt } = message
  // The label steps in also when the text is nothing but blanks.
  const text = mentionsToPlainText(message.text).trim() || attachmentLabel(attachments)
  return {
    id,
    authorName: author.name,
    text: deletedAt ? 'Nachricht gelöscht' : text.slice(0, PREVIEW_MAX),
    kind,
    hasAttachments: attachments.length > 0,
    createdAt,
  }
}

/** "Du: Ich bin um acht da" */
export function channelPreview(
  last: TeamLastMessage | null | undefined,
  myName: string | null | undefined,
): string {
  if (!last) return 'Noch keine Nachrichten'
  // Only `hasAttachments` is known here, not their kinds, so the fallback is this general word.
  const body = mentionsToPlainText(last.text).trim() || (last.hasAttachments ? 'Anhang' : '')
  // System messages stand without an author.
  if (last.kind === 'system') return body
  const author = last.kind === 'pendro' ? PRODUCT_NAME : firstNameOf(last.authorName)
  return `${last.authorName === myName ? 'Du' : author}: ${body}`
}

export function filterChannels<Channel extends TeamChannel>(
  channels: readonly Channel[],
  search: string,
): Channel[] {
  // The search is taken apart once for all channels. An empty one has no words to miss and lets
  // every channel through.
  const isMeant = listSearch(search)
  return channels.filter(({ name, topic, lastMessage, members }) =>
    isMeant(
      searchableText(
        [name, topic, lastMessage?.text ?? '', ...members.map((member) => member.name)].join(' '),
      ),
    ),
  )
}

const KIND_ICONS = { project: 'helmet-safety', direct: 'user', team: 'comments' } as const

export const channelIcon = ({ system, kind }: Pick<TeamChannel, 'system' | 'kind'>) =>
  system === 'general' ? 'people-group' : KIND_ICONS[kind]

/** Who else has read a message. */
export const readBy = (
  members: readonly TeamMember[],
  { seq, author }: Pick<TeamMessage, 'seq' | 'author'>,
  me: string | null | undefined,
) => members.filter(({ id, lastReadSeq }) => id !== me && id !== author.id && lastReadSeq >= seq)

/**
 * `||` also passes over an empty string, not just a missing time.
 */
const activeAt = ({ lastMessage, updatedAt, createdAt }: TeamChannel) =>
  lastMessage?.createdAt || updatedAt || createdAt

/** The general channel, then whatever was written in last. */
export function sortChannels<Channel extends TeamChannel>(channels: readonly Channel[]): Channel[] {
  const isGeneral = ({ system }: TeamChannel) => Number(system === 'general')
  return channels.toSorted((one, other) => {
    const [first, second] = [activeAt(one), activeAt(other)]
    // The general channel comes first because its 1 outweighs the other's 0. Times are compared as
    // text, which matches their order in time as long as all are written in the same ISO format.
    // Equal ones keep their order, as `toSorted` is stable.
    return isGeneral(other) - isGeneral(one) || (first < second ? 1 : first > second ? -1 : 0)
  })
}

/** What a notification tells of a message, in one line. */
export function messageNotifyText(message: TeamMessage): string {
  const { kind, attachments } = message
  const text = mentionsToPlainText(message.text).trim()
  if (kind === 'system') return text
  const author = kind === 'pendro' ? PRODUCT_NAME : message.author.name
  // Text of up to 140 characters stays whole; a longer one is cut there and marked with an
  // ellipsis, so the result can exceed the limit slightly.
  if (text) return `${author}: ${text.length > PREVIEW_MAX ? `${text.slice(0, PREVIEW_MAX)} …` : text}`
  const has = (wanted: string) => attachments.some((attachment) => attachment.kind === wanted)
  // Voice goes before photo and photo before other files, so a mixed message is named by the first
  // that applies.
  if (has('voice')) return `${author} hat eine Sprachnachricht geschickt`
  if (has('image')) return `${author} hat ein Foto geschickt`
  return `${author} hat ${attachments.length > 0 ? 'eine Datei geschickt' : 'geschrieben'}`
}
