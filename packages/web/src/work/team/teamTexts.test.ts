/*
 * Checks the short German texts of the team screen, and the rule for who may delete a message, by
 * calling plain functions without mounting a component. Most cases are table rows that pair an
 * input with its expected result. The fixtures hold defaults, and each row overrides only what it
 * is about.
 */
import type { Card } from '@vandrel/shared'
import { describe, expect, it } from 'vitest'
import { barWidths, cardLink } from './cards/plainCards'
import { channelSubtitle } from './channels/channelSubtitle'
import { typingLine } from './conversation/typingLine'
import { defaultTitle, mayDelete } from './menu/messageRules'
import { receiptText } from './messages/receipt'
import { leyla, makeChannel, makeMessage } from '@/testing/teamMessages'

/**
 * The name doubles as the user id, which is enough to keep the typists apart.
 */
const named = (...names: string[]) => names.map((name) => ({ userId: name, name }))
/**
 * The expected lines say "Vandrel" and not the name given here, so the shown text can't come from
 * `name` alone.
 */
const assistant = { userId: 'pendro', name: 'Pendro' }

it.each([
  ['', []],
  ['Tobias tippt …', named('Tobias Renz')],
  ['Vandrel denkt nach …', [assistant]],
  ['Tobias und Vandrel tippen …', [...named('Tobias Renz'), assistant]],
  ['Mehrere tippen …', named('A', 'B', 'C')],
])('who types: "%s"', (line, typists) => {
  expect(typingLine(typists)).toBe(line)
})

// A direct conversation names no reader, as there is only one other person. Elsewhere three first
// names are listed and the rest counted: five readers give A, B, C and 5 - 3 = 2 more.
it.each([
  ['Gesendet', 'team', []],
  ['Gelesen', 'direct', ['Leyla Demir']],
  ['Gelesen von Leyla, Tobias, Paul', 'team', ['Leyla Demir', 'Tobias Renz', 'Paul']],
  ['Gelesen von A, B, C und 2 weiteren', 'project', ['A', 'B', 'C', 'D', 'E']],
] as const)('receipt: "%s"', (text, kind, readers) => {
  expect(
    receiptText(
      kind,
      readers.map((name) => ({ name })),
    ),
  ).toBe(text)
})

it('tells of a channel who is there, and of a conversation whether the other is', () => {
  const member = (id: string) => ({ id, name: id, role: 'member' as const, lastReadSeq: 0 })
  const members = ['me', 'a', 'b'].map(member)
  const presenceOf = (id: string) => (id === 'a' || id === 'me' ? 'online' : 'away')
  const subtitle = (changes: Parameters<typeof makeChannel>[0]) =>
    channelSubtitle(makeChannel(changes), 'me', presenceOf)

  // The reader counts as a member but not as online: of three members "me" and "a" are online,
  // which gives 1.
  expect(subtitle({ members, topic: 'Montage Do' })).toBe('3 Mitglieder · 1 online · Montage Do')
  expect(subtitle({ members: [member('me')] })).toBe('1 Mitglied')
  expect(subtitle({ kind: 'direct', members: ['me', 'b'].map(member) })).toBe('abwesend')
})

describe('what a message becomes', () => {
  const attachment = { id: 'a', fileName: 'Aufmaß.pdf', mime: '', size: 1 }
  const long = 'x'.repeat(200)

  // The mention is cut from the title. A text of 200 characters keeps 117 before the ellipsis;
  // without any text the attachment decides, a voice message by a fixed phrase and a file by its
  // name.
  it.each([
    ['fass zusammen', { text: '@vandrel, fass zusammen' }],
    [`${long.slice(0, 117)} …`, { text: long }],
    ['Sprachnachricht ansehen', { text: '', attachments: [{ ...attachment, kind: 'voice' as const }] }],
    ['Aufmaß.pdf', { text: '@vandrel', attachments: [{ ...attachment, kind: 'file' as const }] }],
    ['', { text: '' }],
  ])('is called "%s" at first', (title, changes) => {
    expect(defaultTitle(makeMessage(1, changes))).toBe(title)
  })

  const me = { id: 'me', canWrite: true, canManage: false }
  const answer = {
    kind: 'pendro' as const,
    replyTo: { id: 'q', authorName: '', preview: '', deleted: false },
  }
  // Taking on leyla's id makes the reader the author. Managing the channel helps with other
  // people's messages but not with a notice of the server, and being a guest outweighs authorship.
  // An answer of the assistant needs its `replyTo` to be deletable by this reader.
  it.each([
    ['my own', {}, { id: leyla.id }, true],
    ['another person’s', {}, {}, false],
    ['another person’s, in my channel', {}, { canManage: true }, true],
    ['an answer of the assistant', answer, {}, true],
    ['a message that the assistant wrote by itself', { ...answer, replyTo: null }, {}, false],
    ['any, as a guest', {}, { id: leyla.id, canWrite: false }, false],
    ['a notice of the server', { kind: 'system' as const }, { canManage: true }, false],
    ['one that is gone', { deletedAt: '2026-03-10' }, { id: leyla.id }, false],
  ])('may be deleted: %s', (_case, message, reader, expected) => {
    expect(mayDelete(makeMessage(1, message), { ...me, ...reader })).toBe(expected)
  })
})

describe('a card in plain words', () => {
  const card = (fields: object) => ({ id: 'c', ...fields }) as Card

  // `total` wins over the number of ids, so one id with a total of 9 reads "9 Dokumente". Ids and
  // queries must be encoded, or the slash in "a/b" would split the path.
  it.each([
    [{ kind: 'documents', documentIds: ['a/b', 'c'] }, '2 Dokumente', '/dokument/a%2Fb'],
    [
      { kind: 'documents', documentIds: ['a'], total: 9, query: 'Öl & Lack' },
      '9 Dokumente',
      '/suche?q=%C3%96l%20%26%20Lack',
    ],
    [{ kind: 'documents', title: 'Nichts offen' }, 'Nichts offen', '/ablage'],
    [{ kind: 'tasks', taskIds: ['a'] }, '1 Aufgabe', '/heute'],
    [{ kind: 'mails', messageIds: [] }, '0 Mails', '/postfach'],
  ])('leads on: %o', (fields, text, to) => {
    expect(cardLink(card(fields))).toMatchObject({ text, to })
  })

  // The sign is dropped, so -100 gives the full bar of 100. A row of zeros must stay 0 and not
  // become NaN through a division by the largest value.
  it('draws bars by their distance from zero', () => {
    expect(barWidths([50, -100, 0])).toEqual([50, 100, 0])
    expect(barWidths([0, 0])).toEqual([0, 0])
  })
})
