/*
 * Fills a demo firm with chat channels, messages, reactions and attachments. Each channel is
 * opened, then talked in through the same addMessage the routes use, and its read marks are set
 * last, because they are counted back from the newest message. Times are relative to now, so the
 * talk looks recent whenever the demo is set up.
 */
import { writeFileSync } from 'node:fs'
import { mentionedMemberIds } from '@vandrel/shared'
import { caseNamed } from '../cases/cases'
import { wholeFirm, type Session } from '../core/session'
import type { Demo } from '../core/subject'
import { channels, generalChannel, membersOf, newChannel, type StoredChannel } from './channels'
import { deliveryNotePhoto, murmur } from './demoFiles'
import { addMessage, attachments, type StoredAttachment, type StoredMessage } from './messages'

/** That many days ago at a time of the clock; without a day, so many minutes ago. */
function moment(when: [days: number, clock: string] | number): string {
  // A plain 52 means 52 minutes before now.
  if (typeof when === 'number') return new Date(Date.now() - when * 60_000).toISOString()
  const [days, clock] = when
  const [hour = 0, minute = 0] = clock.split(':').map(Number)
  const day = new Date()
  // Going back past the first of the month works: the 2nd less 4 days lands in the month before.
  day.setDate(day.getDate() - days)
  // The clock time is local to the server, and the ISO string then gives the same instant in UTC.
  day.setHours(hour, minute, 0, 0)
  return day.toISOString()
}

/**
 * Writes a message as that author. Mentions are worked out from the text and the channel's present
 * members, so the people must be in the channel before they are named. The fields come last and
 * override what is set here.
 */
function say(
  author: Session,
  channel: StoredChannel,
  when: Parameters<typeof moment>[0],
  text: string,
  fields: Partial<StoredMessage> = {},
) {
  const { id, name } = author.account
  const members = membersOf(author, channel).map(({ account }) => account)
  return addMessage(author, channel.id, {
    kind: 'user',
    author: { id, name },
    text,
    mentions: mentionedMemberIds(text, members),
    createdAt: moment(when),
    ...fields,
  })
}

/**
 * Stores a file as if the author had sent it with the message. The record comes first because its
 * new id decides the path the bytes are written to. The size is taken from the bytes themselves.
 */
function attach(
  author: Session,
  { id: messageId, channelId }: StoredMessage,
  bytes: Buffer,
  file: Pick<StoredAttachment, 'kind' | 'fileName' | 'mime'> & Partial<StoredAttachment>,
) {
  const uploadedBy = author.account.id
  const { id } = attachments(author).add({ ...file, size: bytes.length, channelId, messageId, uploadedBy })
  // The file can be read and written by the server's own user alone.
  writeFileSync(author.server.files.original(id), bytes, { mode: 0o600 })
}

/** Everybody has read everything, save those who are named: they still have that many messages before them. */
function markRead(firm: Session, { id }: StoredChannel, unread: [Session, number][] = []) {
  const all = channels(wholeFirm(firm))
  // The caller's record dates from before the messages were added, so lastSeq has to be read anew.
  const channel = all.require(id)
  const read = membersOf(firm, channel).map(({ account }) => {
    // With lastSeq at 6 and two left, the mark is 4. Whoever isn't listed has nothing left and
    // gets 6.
    const left = unread.find(([{ account: reader }]) => reader.id === account.id)?.[1] ?? 0
    return [account.id, { seq: channel.lastSeq - left, at: channel.updatedAt }]
  })
  // The whole map is replaced, so this belongs after the channel's last message: later ones would
  // count as unread.
  all.patch(id, { read: Object.fromEntries(read) })
}

/**
 * The count is taken from the list of people, so that the two can't differ.
 */
const react = (emoji: string, ...people: Session[]) => {
  const userIds = people.map(({ account }) => account.id)
  return { emoji, userIds, count: userIds.length }
}

/** A few days of a workshop's talk. */
export function addDemoTalk({ owner, admin, member, guest }: Demo) {
  const ids = (...people: Session[]) => people.map(({ account }) => account.id)
  // The owner counts as the creator unless the fields say otherwise, as the direct channel does
  // with null.
  const open = (fields: Parameters<typeof newChannel>[0]) =>
    channels(wholeFirm(owner)).add(newChannel({ createdBy: owner.account.id, ...fields }))

  // The general channel may exist already, so it is fetched or made rather than opened like the
  // others.
  const general = generalChannel(owner)
  say(
    owner,
    general,
    [4, '07:05'],
    'Guten Morgen zusammen. Am Freitag machen wir um 15 Uhr Schluss, dann wird gegrillt.',
  )
  say(admin, general, [4, '07:12'], 'Ich bringe Salat mit 🥗', { reactions: [react('👍', owner, member)] })
  say(member, general, [1, '16:40'], 'Die Absaugung läuft wieder, der Filter war zu.')
  markRead(owner, general)

  // If the demo has no project of this name, caseId is null and the channel stands without one.
  const kitchen = open({
    kind: 'project',
    name: 'Küche Hofer',
    topic: 'Montage Donnerstag und Freitag',
    caseId: caseNamed(owner, 'Küche Hofer')?.id ?? null,
    memberIds: ids(owner, admin, member),
  })
  say(admin, kitchen, [2, '10:18'], 'Frau Hofer möchte die Griffe doch in Schwarz. Ich habe sie umbestellt.')
  // Kept for its id, which the next message needs to reply to it.
  const handles = say(owner, kitchen, [2, '10:31'], 'Gut. Kommen die noch vor der Montage?')
  say(admin, kitchen, [2, '10:34'], 'Ja, Mittwoch.', { replyToId: handles.id })
  const delivery = say(
    member,
    kitchen,
    [1, '09:02'],
    'Brandner war da. Lieferschein anbei, alles vollständig.',
    {
      reactions: [react('👍', owner, admin)],
    },
  )
  attach(member, delivery, deliveryNotePhoto(), {
    kind: 'image',
    fileName: 'Lieferschein Brandner 40871.jpg',
    mime: 'image/jpeg',
  })
  // One value sets both the length of the sound and the stated duration: 9 seconds are 9000 ms.
  const seconds = 9
  // A voice message has no text. What was said stands in the attachment's transcript.
  const voice = say(member, kitchen, 52, '')
  attach(member, voice, murmur(seconds), {
    kind: 'voice',
    fileName: 'sprachnachricht.wav',
    mime: 'audio/wav',
    durationMs: seconds * 1000,
    transcript: 'Eine Front hat einen Kratzer. Ich nehme sie mit und lackiere sie heute noch nach.',
  })
  say(member, kitchen, 51, '@Miriam reicht das bis morgen früh?')
  // The voice message and the question after it stay unread for the owner, so the demo opens with
  // something new.
  markRead(owner, kitchen, [[owner, 2]])

  // The one channel here that includes the guest. It belongs to no project, so membership alone
  // decides who sees it.
  const books = open({
    kind: 'team',
    name: 'Buchhaltung',
    topic: 'Belege und Fristen mit der Steuerkanzlei',
    memberIds: ids(owner, admin, guest),
  })
  say(admin, books, [6, '14:20'], 'Die Belege vom letzten Monat liegen alle in der Ablage, Frau Ott.')
  say(owner, books, [6, '14:26'], 'Danke, Leyla. Die Tankquittungen reiche ich morgen nach.')
  markRead(owner, books)

  // The name may stay empty, since each reader sees the other person's name.
  const direct = open({ kind: 'direct', name: '', createdBy: null, memberIds: ids(owner, admin) })
  say(admin, direct, [1, '11:45'], 'Herr Lindner hat wegen der Muster angerufen.')
  say(owner, direct, [1, '11:52'], 'Ich rufe ihn heute Nachmittag zurück.')
  markRead(owner, direct)
}
