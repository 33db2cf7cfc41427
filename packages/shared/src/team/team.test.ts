/*
 * Tests how the messenger words times, sizes, mentions and previews, and how it groups messages.
 * Everything is measured against the fixed `NOW`, so results don't depend on the day of the run.
 * `message` fills in a complete message, of which each test overrides just the fields it is about.
 */
import { describe, expect, it } from 'vitest'
import type { TeamMessage } from '../wire/team'
import { messageListItems } from './messageListItems'
import { channelPreview, lastMessageOf, messageNotifyText } from './teamChannels'
import { mentionedMemberIds, mentionTrigger, messageSegments, stripAssistantMention } from './teamMentions'
import { dayLabel, formatFileSize, formatVoiceLength, listTimeLabel } from './teamTimes'

const NOW = new Date(2026, 2, 30, 12) // the day after the clocks went forward
/**
 * Takes local hours and writes them as UTC, while the labels read them back on the local calendar.
 */
const at = (day: number, hour = 9) => new Date(2026, 2, day, hour).toISOString()

const message = (fields: Partial<TeamMessage> = {}): TeamMessage => ({
  id: `m${fields.seq ?? 1}`,
  channelId: 'c',
  seq: 1,
  rev: 1,
  kind: 'user',
  author: { id: 'jonas', name: 'Jonas Brand' },
  text: '',
  attachments: [],
  mentions: [],
  reactions: [],
  cards: [],
  replyTo: null,
  createdAt: at(30),
  ...fields,
})

// Calendar days count, not hours: 23:00 on the 29th is 13 hours before `NOW` and still "Gestern".
// The 24th, six days back, is the last to get a weekday; the 23rd gets a date. Text that is no
// date gives empty labels.
it.each([
  [at(30, 0), 'Heute', '00:00'],
  [at(29, 23), 'Gestern', 'Gestern'],
  [at(24, 23), 'Dienstag', 'Di'],
  [at(23), '23. März', '23.03.'],
  [new Date(2025, 11, 5).toISOString(), '5. Dezember 2025', '05.12.'],
  ['nie', '', ''],
])('calls %s %s, and %s in lists', (iso, label, short) => {
  expect([dayLabel(iso, NOW), listTimeLabel(iso, NOW)]).toEqual([label, short])
})

it('writes sizes and lengths', () => {
  expect([1023, 1024, 1_048_576, -1].map(formatFileSize)).toEqual(['1023 B', '1 KB', '1,0 MB', ''])
  // 61,499 ms round to 61 seconds; one millisecond more would make it 62.
  expect([61_499, undefined].map(formatVoiceLength)).toEqual(['1:01', '0:00'])
})

describe('a text', () => {
  const people = [
    { id: 'jonas', name: 'Jonas Brand' },
    { id: 'miriam', name: 'Miriam Kessler' },
    { id: 'lena', name: 'Anna-Lena (Büro) Roth' },
    { id: 'yildiz', name: 'Yıldız Aydın' },
  ]
  // Leaves out plain pieces and puts the kind before each other one. Miriam is the reader, hence
  // "me" for her.
  const marked = (text: string) =>
    messageSegments(text, people, 'miriam').flatMap(({ text, mention, href }) =>
      mention || href ? `${mention ?? 'link'} ${text}` : [],
    )

  it.each([
    ['@Jonas Brand und @jonas', ['person @Jonas Brand', 'person @jonas']],
    ['@anna-lena, hallo @Anna-Lena (Büro) Roth', ['person @anna-lena', 'person @Anna-Lena (Büro) Roth']],
    ['@Yıldız oder @Yildiz Aydin', ['person @Yıldız', 'person @Yildiz Aydin']],
    ['(@Miriam) und @Vandrel, mail@jonas.de', ['me @Miriam', 'pendro @Vandrel']],
    [
      'Siehe https://holz.example/a. Oder (http://b.example/c)',
      ['link https://holz.example/a', 'link http://b.example/c'],
    ],
    ['https://video.example/@jonas/1', ['link https://video.example/@jonas/1']],
  ])('finds in "%s" %j', (text, found) => expect(marked(text)).toEqual(found))

  it('calls only the one whose whole name it says', () => {
    const members = [...people, { id: 'other', name: 'Jonas Weber' }]
    // The longest label is tried first, so "Jonas Weber" matches as a whole and the "Jonas" that
    // both share never calls Jonas Brand.
    expect(mentionedMemberIds('Frag @Jonas Weber', members)).toEqual(['other'])
    expect(mentionedMemberIds('Frag @Yildiz', members)).toEqual(['yildiz'])
  })

  it.each(['@Dr. Obi, bitte heute', '@dr obi', '@Prof. Obi', '@Herr Prof. Dr. Obi'])(
    'calls a doctor by "%s"',
    (text) => {
      // The name doubles as the id, so a failure shows who was called. "Herr" is skipped by the
      // pattern itself and belongs to no label.
      const doctors = ['Dr. Maren Lindqvist', 'Prof. Dr. med. Emeka Obi'].map((name) => ({ id: name, name }))
      expect(mentionedMemberIds(text, doctors)).toEqual(['Prof. Dr. med. Emeka Obi'])
    },
  )

  // The sign after the name goes with it, and the spaces left over shrink to one.
  it.each([
    ['@vandrel, was ist fällig?', 'was ist fällig?'],
    ['Bitte @zandro.  fass zusammen', 'Bitte fass zusammen'],
    ['an info@vandrel.de', 'an info@vandrel.de'],
  ])('asks "%s" as "%s"', (text, question) => expect(stripAssistantMention(text)).toBe(question))

  // `start` is the place of the at sign, here 6, and the query runs from there to the caret. A
  // negative caret counts as 0, with nothing before it.
  it.each([
    ['Hallo @le', 9, { start: 6, query: 'le' }],
    ['a@b', 3, null],
    ['@', -1, null],
  ])('has in "%s" at %i a name begun: %j', (text, caret, trigger) =>
    expect(mentionTrigger(text, caret)).toEqual(trigger),
  )
})

it('puts days, the unread mark and groups into a list', () => {
  const minutes = (count: number, ms = 0) => new Date(Date.parse(at(30)) + count * 60_000 + ms).toISOString()
  // Messages 2 and 3 are exactly five minutes apart and still join; 4 comes a millisecond too
  // late. 5 follows within a minute, but the unread mark parts it from 4.
  const items = messageListItems(
    [
      message({ seq: 1, createdAt: at(29) }),
      message({ seq: 2, createdAt: minutes(0) }),
      message({ seq: 3, createdAt: minutes(5) }),
      message({ seq: 4, createdAt: minutes(10, 1) }),
      message({ seq: 5, createdAt: minutes(11) }),
    ],
    { unreadAfterSeq: 4, now: NOW },
  )
  const shown = items.map((item) =>
    item.type === 'msg'
      ? `${item.msg.seq}${item.first ? ' first' : ''}${item.last ? ' last' : ''}`
      : item.key,
  )
  expect(shown).toEqual([
    'day-2026-03-29',
    '1 first last',
    'day-2026-03-30',
    '2 first',
    '3 last',
    '4 first last',
    'unread-5',
    '5 first last',
  ])
})

it('shows no raw reference in previews and announcements', () => {
  const text = `Siehe @[document:${'0'.repeat(8)}-0000-4000-8000-${'0'.repeat(12)}]`
  expect(messageNotifyText(message({ text }))).toBe('Jonas Brand: Siehe @Dokument')
  // The preview gets text that is already plain and must leave it as it is.
  expect(channelPreview(lastMessageOf(message({ text })), 'Jonas Brand')).toBe('Du: Siehe @Dokument')
})
