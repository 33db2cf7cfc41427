/*
 * Checks what API calls do when the answer to a POST got lost and the user presses again. A
 * stubbed `fetch` plays the server: it can fail before or after storing something, and its GETs
 * show what is stored. The second call has to recognise its own earlier work there and not do it
 * twice, yet must not mistake a similar record of a colleague, or an older one, for it. Both
 * directions are tested, so loosening or tightening a comparison in the API modules shows up here.
 */
import { addDays, todayIso } from '@vandrel/shared'
import type { Todo } from '@vandrel/shared/wire/notes'
import type { TeamMessage } from '@vandrel/shared/wire/team'
import type { TaxClient } from '@vandrel/shared/wire/taxClients'
import { expect, it, vi } from 'vitest'
import { path } from '../path'
import { absencesApi } from './absencesApi'
import { accountsApi } from './accountsApi'
import { api } from './api'
import { breakGlassApi } from './breakGlassApi'
import { datevApi } from './datevApi'
import { docRecordApi } from './docRecordApi'
import { bauApi } from './bauApi'
import { craftsmanOrdersApi } from './hvApi'
import { invoiceApi } from './invoiceApi'
import { landlordApi } from './landlordApi'
import { settleTasks } from './settleTasks'
import { mailApi } from './mailApi'
import { mailRoomApi } from './mailRoomApi'
import { peopleApi } from './peopleApi'
import { recordsApi } from './recordsApi'
import { riskApi } from './riskApi'
import { scanProtocolApi } from './scanProtocolApi'
import { taxClientsApi } from './taxClientsApi'
import { teamApi } from './teamApi'
import { todosApi } from './todosApi'

// `fetch` stays a stub to the end: after a lost answer the client goes on asking whether the server is back.

const day = addDays(todayIso(), 40)
/**
 * `day` lies forty days ahead of the current date, so leave and deadline are in the future
 * whenever the tests run.
 */
const leave = { kind: 'vacation' as const, start: day, end: day, userId: 'u1' }
const deadline = { title: 'Einspruch', dueDate: day, kind: 'objection' }
const order = { objekt: 'Ahornweg 3', einheit: null, handwerker: 'Wolff', beschreibung: '', schaetzung: null }
/**
 * Shares the keyword `Umzug` with the rule that its case saves, but belongs to `Bauamt` and not to
 * the group asked for.
 */
const rule = { id: 'r', groupName: 'Bauamt', stichwoerter: ['Umzug'], docTypes: [] }
/**
 * Thirty days back is before any press in these tests, so a record with this time can't be the
 * work of a lost call.
 */
const lastMonth = new Date(Date.now() - 30 * 86_400_000).toISOString()
/**
 * Holds one booking of 20, while the case that uses it now has two bookings and a total of 50.
 */
const batch = { id: 'b', period: '2026-12', count: 1, total: 20 }
const reminded = { invoiceNumber: 'RE-1', lastLevel: 'Zahlungserinnerung', nextLevel: null }
const callback = { id: 't', title: 'Rückruf', dueDate: null } as Todo
const father = { id: 'c', name: 'Hans Krumm', kind: 'person' } as unknown as TaxClient
const reminder = { kind: 'letter', title: 'Zahlungserinnerung RE-1', meta: {}, updatedAt: `${day}T08:00:00Z` }

// A row holds its title, the call, and what GETs answer: a fixed value, or a function of the URL
// where the call reads from several places. The stored record comes close without being the work
// of this call. The group, for instance, has `u1` and `u3` where `u1` and `u2` were asked for, and
// the letter says 20 € instead of 25 €. The to-do and the father match fully, but are handed to
// the call as already known.
it.each([
  ['refused leave', () => absencesApi.create(leave), { items: [{ ...leave, status: 'rejected' }] }],
  [
    'a colleague’s group of the same name',
    () => peopleApi.createGroup({ name: 'Lohnbüro', userIds: ['u1', 'u2'] }),
    { items: [{ id: 'g', name: 'Lohnbüro', members: [{ userId: 'u1' }, { userId: 'u3' }] }] },
  ],
  [
    'a colleague’s account of another role',
    () => accountsApi.createAccount({ name: 'Paul Winter', loginName: 'k.paul', role: 'guest' }),
    {
      items: [
        { userId: 'u', name: 'Paul Winter', loginName: 'k.paul', role: 'member', startCodeExpiresAt: day },
      ],
    },
  ],
  [
    'a colleague’s question to somebody else',
    () => peopleApi.sendReview('d', { kind: 'user', id: 'u1', targetName: 'Robin' }, ''),
    { items: [{ id: 'r', status: 'pending', targetKind: 'user', targetName: 'Miriam', comment: '' }] },
  ],
  [
    'a colleague’s task of the same message',
    () => teamApi.action({ id: 'm' } as TeamMessage, { action: 'deadline', ...deadline }),
    (url: string) => (url.includes('deadlines') ? [] : { items: [{ kind: 'system', text: 'Einspruch' }] }),
  ],
  [
    'a colleague’s channel of the same name',
    () => teamApi.createChannel({ kind: 'team', name: 'Lohn', memberIds: ['u1'] }),
    {
      channels: [
        { id: 'c', kind: 'team', name: 'Lohn', members: [{ id: 'u1' }, { id: 'u2' }, { id: 'u3' }] },
      ],
    },
  ],
  [
    'an invoice from before more was measured',
    () => bauApi.billingFromAufmass('offer', 'abschlagsrechnung', 4000),
    (url: string) =>
      url.includes('chain')
        ? [{ id: 'd', billingType: 'abschlagsrechnung', status: 'draft' }]
        : { id: 'd', updatedAt: `${day}T08:00:00Z`, progress: { percent: 60, measuredNet: 5000 } },
  ],
  [
    'a colleague’s emergency access to the same folder',
    () => breakGlassApi.start({ folderId: 'f', reason: 'Robin ist krank', password: 'x' }),
    (url: string) =>
      url.includes('/me')
        ? { user: { name: 'Miriam' } }
        : [{ id: 'e', folderId: 'f', reason: 'Robin ist krank', active: true, user: { name: 'Leyla' } }],
  ],
  [
    'a tenant’s letter with another sum',
    () => landlordApi.draft({ betreff: 'Kosten', text: '25 €', empfaenger: 'Ida Thal', anlass: 'Kosten' }),
    [{ id: 'l', content: { type: 'text', text: '20 €' }, updatedAt: `${day}T08:00:00Z` }],
  ],
  ['a deadline that is done', () => api.deadlines.create(deadline, []), [{ ...deadline, status: 'done' }]],
  [
    'an earlier order',
    () => craftsmanOrdersApi.create(order),
    { items: [{ ...order, status: 'beauftragt', createdAt: lastMonth }] },
  ],
  [
    'an older to-do of the same name',
    () => todosApi.create({ title: 'Rückruf' }, [callback]),
    { items: [callback] },
  ],
  [
    'a father of the same name',
    () => taxClientsApi.create({ ...father, id: undefined } as never, [father]),
    { items: [father] },
  ],
  [
    'a colleague’s pile of the same day',
    () => scanProtocolApi.create({ name: 'Stapel', documentIds: ['d'] } as never, []),
    { items: [{ id: 'p', name: 'Stapel', documentCount: 1, scannedAt: lastMonth }] },
  ],
  [
    'another department’s rule',
    () => mailRoomApi.saveRegel('registry', ['Umzug'], [], [rule]),
    { items: [rule] },
  ],
  [
    'a colleague’s entry of the same day for a photo',
    () => recordsApi.addPhoto({ id: 'r', items: [] } as never, { image: 'data:,', date: day }),
    { items: [{ id: 'e', kind: 'beobachtung', date: day, title: 'Beobachtung', note: 'Klettert' }] },
  ],
  ['a warning that a colleague has resolved', () => riskApi.report('invoice'), { status: 'resolved' }],
  ['a letter that a colleague gave elsewhere', () => mailRoomApi.verteilen('letter', 'works'), { items: [] }],
  [
    'a month’s batch without the paper that was filed since',
    () => datevApi.createExport('2026-12'),
    { items: [batch], bookings: [{}, {}], total: 50 },
  ],
  [
    'the reminders before another invoice was due',
    () => invoiceApi.dunning.draftAll(),
    (url: string) =>
      url.includes('dunning') ? { items: [reminded, { nextLevel: 'Zahlungserinnerung' }] } : [reminder],
  ],
])('doesn’t take %s for what got lost on its way', async (_case, create, stored) => {
  // One answer serves all rows, so it carries `doc`, `channel` and `message` beside the `id`.
  const made = { id: 'new', doc: {}, channel: { id: 'c' }, message: { id: 'm' } }
  // Only the first POST fails; later ones resolve with `made`. GETs bypass this mock, so its calls
  // are POSTs alone, each with just the URL.
  const post = vi.fn().mockRejectedValueOnce(new TypeError('fetch failed')).mockResolvedValue(made)
  vi.stubGlobal('fetch', async (url: string, { method }: RequestInit) =>
    Response.json(method === 'POST' ? await post(url) : stored instanceof Function ? stored(url) : stored),
  )
  // Status 0 is what callers see when `fetch` itself failed and there is no HTTP status.
  await expect(create()).rejects.toMatchObject({ status: 0 })
  // Had the call settled for the stored record, its result would not equal `made`; this is the
  // check that proves a new POST.
  expect(await create()).toEqual(made)
  expect(post).toHaveBeenLastCalledWith(post.mock.calls[0]![0])
})

// `look` is the state after the lost POST, `rest` the server's answer to the second one, and
// `whole` what the caller must be told. In the second row `other` is done as well but wasn't asked
// for, so it must not turn up in `whole`.
it.each([
  [
    'trashing papers',
    (ids: string[]) => docRecordApi.trashMany(ids),
    (url: string) => ({ trash: url.includes('/kept/') ? null : {} }),
    { trashed: [], skipped: [{ id: 'kept', reason: 'Gebucht.' }] },
    { trashed: ['a', 'b'], skipped: [{ id: 'kept', reason: 'Gebucht.' }] },
  ],
  [
    'settling tasks',
    (ids: string[]) => settleTasks(ids, 'done'),
    () => ['a', 'b', 'other'].map((id) => ({ id, status: 'done' })),
    { done: ['kept'], failed: [] },
    { done: ['a', 'b', 'kept'], failed: [] },
  ],
])(
  'after a lost answer to %s sends only the rest, and tells of all',
  async (_case, act, look, rest, whole) => {
    // The ids of each POST in order, noted before the first one fails, so the lost request counts
    // too.
    const asked: string[][] = []
    vi.stubGlobal('fetch', async (url: string, { method, body }: RequestInit) => {
      if (method !== 'POST') return Response.json(look(url))
      asked.push(JSON.parse(body as string).ids)
      if (asked.length === 1) throw new TypeError('fetch failed')
      return Response.json(rest)
    })
    const ids = ['a', 'kept', 'b']
    await expect(act(ids)).rejects.toMatchObject({ status: 0 })
    expect(await act(ids)).toEqual(whole)
    // All three ids go out first. By then `a` and `b` are found settled, so the second request
    // holds `kept` alone.
    expect(asked).toEqual([ids, ['kept']])
  },
)

// The last value says whether the first draft is stored while its answer gets lost. In the first
// row that answer arrives as usual.
it.each([
  ['an answer to one sender', { replyToMessageId: 'glazier' }, { replyToMessageId: 'locksmith' }, false],
  ['a mail to one person, given up unheard,', { to: 'a@b.example' }, { to: 'c@d.example' }, true],
])('doesn’t take %s for the same words to another', async (_case, first, second, isFirstUnheard) => {
  const drafts: { id: string }[] = []
  let isLineGone = false
  vi.stubGlobal('fetch', async (url: string, { method, body }: RequestInit) => {
    if (method === 'POST') {
      // Fails before anything is stored: here the request itself is lost, unlike below, where the
      // draft is kept and only its answer is missing.
      if (isLineGone) throw new TypeError('fetch failed')
      // A draft gets the answered message or the recipient's address as its id, so the id alone
      // shows whom it was written for.
      const { to: address, replyToMessageId: id = address, body: bodyText } = JSON.parse(String(body))
      const to = address ? [{ name: '', address }] : []
      const draft = { id, bodyText, receivedAt: new Date().toISOString(), to, cc: [], attachments: [] }
      drafts.push(draft)
      if (isFirstUnheard && drafts.length === 1) throw new TypeError('fetch failed')
      return Response.json(draft)
    }
    if (url.includes('/folders')) return Response.json([{ id: 'drafts', wellKnown: 'drafts' }])
    // A URL that ends in a draft's id asks for that draft; any other gets the list.
    return Response.json(drafts.find(({ id }) => url.endsWith(path`/${id}`)) ?? { items: drafts })
  })
  const write = (whom: object) => mailApi.createDraft({ body: 'Danke!', ...whom })
  // The second row rejects here. Nobody repeats that first mail, so its draft stays behind as a
  // possible mix-up.
  await write(first).catch(() => {})
  isLineGone = true
  await expect(write(second)).rejects.toMatchObject({ status: 0 })
  isLineGone = false
  expect(await write(second)).toMatchObject({ id: Object.values(second)[0] })
})

it('sends a leave notice once, though its answer got lost, and the next one anew', async () => {
  // One time for each notice that reached the server; the last one is what it reports as
  // `noticeSentAt`.
  const sent: string[] = []
  vi.stubGlobal('fetch', async (_url: string, { method }: RequestInit) => {
    if (method === 'POST') sent.push(new Date().toISOString())
    if (method === 'POST' && sent.length === 1) throw new TypeError('fetch failed')
    return Response.json({ userId: 'u1', noticeSentAt: sent.at(-1) })
  })
  const send = () => absencesApi.sendNotice('u1', 2026, { text: 'Noch 5 Tage' })
  await expect(send()).rejects.toMatchObject({ status: 0 })
  // The second press gets the time of the first notice, read by a GET.
  expect((await send()).noticeSentAt).toBe(sent[0])
  await send()
  // Three presses make two notices: once the lost one is accounted for, the same words must go out
  // again.
  expect(sent).toHaveLength(2)
})

// The counterpart to the resolved warning in the first table: here the stored status is the one
// that was asked for.
it.each([
  ['reported', () => riskApi.report('invoice')],
  ['resolved', () => riskApi.resolve('invoice', 'angerufen')],
])('takes an invoice for %s when only the answer got lost', async (status, decide) => {
  // Every POST fails, so the second press can get its result from a GET only.
  vi.stubGlobal('fetch', async (_url: string, { method }: RequestInit) => {
    if (method === 'POST') throw new TypeError('fetch failed')
    return Response.json({ status })
  })
  await expect(decide()).rejects.toMatchObject({ status: 0 })
  expect(await decide()).toEqual({ status })
})

// Unlike the calls above, these must not reject at all: a single press has to end with the settled
// record.
it.each([
  ['a task', () => api.tasks.action('t', { actionId: 'approve' }), { id: 't', status: 'approved' }],
  ['a deadline', () => api.deadlines.patch('d', 'done', day), { id: 'd', status: 'done', dueDate: day }],
])('settles %s at the first press, though its answer got lost', async (_what, settle, settled) => {
  let status = 'open'
  vi.stubGlobal('fetch', async (_url: string, { method }: RequestInit) => {
    const stored = [{ ...settled, status }]
    // Everything but a GET counts as a press, whatever method the call uses.
    if (method === 'GET') return Response.json(stored)
    // The change is made before the failure, so a GET from here on shows the new status. A
    // repeated press would get the settled record too.
    if (status === 'open') {
      status = settled.status
      throw new TypeError('fetch failed')
    }
    return Response.json(stored[0])
  })
  expect(await settle()).toEqual(settled)
})

// The stored task names its assignee without an id. For `u1` the name to expect is Robin, or Leyla
// when the absences list `u1`.
it.each([
  ['a colleague, though only their name comes back', [], 'Robin'],
  ['the stand-in of one who is away', [{ userId: 'u1' }], 'Leyla'],
])('gives a task from a message once to %s', async (_whom, items, name) => {
  // The keys are pieces of URLs, and the first one that occurs in a URL picks the answer, so their
  // order matters if a URL contains two.
  const stored = {
    people: [{ id: 'u1', name: 'Robin' }],
    absences: { items },
    delegated: [{ ...deadline, assignee: { name } }],
    messages: { items: [{ kind: 'system', text: 'Aufgabe „Einspruch“ angelegt.' }] },
  }
  const post = vi.fn().mockRejectedValue(new TypeError('fetch failed'))
  // Within `find`, `name` is a key of `stored` and hides the person's name from the table.
  vi.stubGlobal('fetch', async (url: string, { method }: RequestInit) =>
    Response.json(
      method === 'POST' ? await post() : Object.entries(stored).find(([name]) => url.includes(name))?.[1],
    ),
  )
  const message = { id: 'm', channelId: 'c' } as TeamMessage
  const give = () => teamApi.action(message, { action: 'task', ...deadline, assigneeId: 'u1' })
  await expect(give()).rejects.toMatchObject({ status: 0 })
  expect(await give()).toEqual({ message })
  // The one POST is that of the first press; the second finds the task and returns the message it
  // was given.
  expect(post).toHaveBeenCalledOnce()
})
