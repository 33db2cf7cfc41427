/*
 * Takes a mail card through making a draft, looking it up and sending it, and compares the
 * requests in their order. What the card knows of a mail outlives its mounting and the session, so
 * storage is emptied and a new session begun before each test. Many tests let a call fail or stay
 * open and then check that no second draft is made and no second mail goes out. Where the outcome
 * is unclear, the card looks the draft up and decides by what it finds.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import { nextTick } from 'vue'
import { beginNextSession, setSessionOwner } from '@/api/session'
import { primeMention } from '@/mentions/mentionCache'
import { mountCard } from '@/testing/mountCard'
import { NO_ANSWER, Refusal, SERVER_TROUBLE } from './sampleKit'
import { draft, samples } from './samples/mailDraft'

const CREATE = 'POST /api/mail/drafts'
const SEND = 'POST /api/mail/drafts/draft-1/send'
const LOOK = `GET /api/mail/messages/${draft.id}`

/**
 * Sending takes two presses: the first brings up the question, the second confirms it. calls is a
 * function because map copies the list, so each use sees the requests made up to then.
 */
async function mountMail(own: Parameters<typeof mountCard>[1] = {}) {
  const card = await mountCard(samples.ready, own)
  async function send() {
    await card.press('Senden …')
    await card.press('Ja, senden')
  }
  return { ...card, send, calls: () => card.requests.map(({ call }) => call) }
}

beforeEach(() => {
  // All tests use the same mail, so what one test left behind would make the next card look sent
  // or under way.
  localStorage.clear()
  beginNextSession()
  setSessionOwner({ userId: 'anna', tenantId: 'firm' })
})

describe('the mail draft card', () => {
  it('makes the draft once, from what stands in the fields, and sends it', async () => {
    const { wrapper, press, send, requests, text, toasts } = await mountMail()
    await wrapper.get('textarea').setValue('Bis Dienstag')
    await press('Als Entwurf in Outlook')
    expect(wrapper.findAll('label > span').map((label) => label.text())).toEqual(['An', 'Betreff'])
    expect(wrapper.get('a').attributes()).toMatchObject({ href: draft.webLink, rel: 'noopener noreferrer' })

    await send()
    const { to, subject } = samples.ready.card
    // The draft already exists when the sending begins. It is therefore looked up and not made
    // again, and the text typed before stands in the one CREATE.
    expect(requests).toEqual([
      { call: CREATE, body: { to, subject, body: 'Bis Dienstag', attachmentDocumentIds: ['protocol'] } },
      { call: LOOK },
      { call: SEND, body: { confirm: true } },
    ])
    expect(text()).toMatch(/Gesendet$/)
    expect(toasts()).toEqual(['Mail gesendet.'])
  })

  it('names the papers that go along, of which Pendro may have taken the wrong one', async () => {
    const { text } = await mountMail()
    const paper = {
      kind: 'document',
      id: 'protocol',
      label: 'Brandner, Angebot 8841',
      href: '/',
      initials: '',
    } as const
    // Comes only after the card was drawn, so the label has to reach a card that is already on the
    // page. nextTick waits for that drawing.
    primeMention({ ...paper, access: true })
    await nextTick()
    expect(text()).toContain(paper.label)
  })

  it('offers no second sending when it is shown again while the mail is on its way', async () => {
    const { server, send } = await mountMail()
    server[SEND] = NO_ANSWER
    await send()
    // The first card is still mounted. The second one has to learn from what they share that a
    // sending is open.
    const again = await mountMail()
    expect(again.button('Senden …')).toBeUndefined()
    expect(again.button('Abbrechen')?.element.disabled).toBe(true)
  })

  it('still knows in a later session that the mail was sent', async () => {
    await (await mountMail()).send()
    // Unlike between tests, localStorage is not cleared here.
    beginNextSession()
    const { text, wrapper } = await mountMail()
    expect(text()).toMatch(/Gesendet$/)
    // Mentions and read-only fields may stay. Anything else that can be pressed or filled in fails
    // the test.
    expect(wrapper.findAll('button:not(.mention), input:not([readonly]), textarea:not([readonly])')).toEqual(
      [],
    )
  })

  it('locks fields and buttons while the draft is being made', async () => {
    const { wrapper, server, send, press, calls, button } = await mountMail()
    server[CREATE] = NO_ANSWER
    await send()
    // A further press while the draft is being made must not lead to a second CREATE.
    await press('Ja, senden')
    expect(wrapper.findAll('input:not([readonly]), textarea:not([readonly])')).toEqual([])
    expect(button('Abbrechen')?.element.disabled).toBe(true)
    expect(calls()).toEqual([CREATE])
  })

  // In both rows a mail went to the same address 14 minutes after the card was written, at 08:14
  // against 08:00. Only the subject differs: the reply leads to the warning, "Angebot" to the
  // plain question.
  it.each([
    ['has gone out from another device', 'AW: Abnahme Ihrer Küche', 'Inzwischen ging schon eine Mail'],
    ['is new', 'Angebot', 'Wirklich an'],
  ])('asks what holds when the mail %s', async (_case, subject, question) => {
    const { server, press, text } = await mountMail({ writtenAt: () => '2026-03-12T08:00:00Z' })
    const sent = { id: 'sent-1', subject, receivedAt: '2026-03-12T08:14:00Z' }
    server['GET /api/mail/folders'] = [{ id: 'folder-sent', wellKnown: 'sentitems' }]
    server['GET /api/mail/messages'] = { items: [sent], nextCursor: null }
    // The entry in the list has no recipients, so the address to compare comes from the single
    // message.
    server['GET /api/mail/messages/sent-1'] = { ...sent, to: [{ address: samples.ready.card.to }] }
    await press('Senden …')
    expect(text()).toContain(question)
  })

  it('asks again before it sends a mail that lacks attachments', async () => {
    const { server, send, calls, toasts } = await mountMail()
    server[CREATE] = { ...draft, missing: ['a.pdf', 'b.pdf'] }
    // The yes was given for a mail with its attachments. Two are missing, so it stops after CREATE
    // and needs a second confirmation, which then uses the draft already made.
    await send()
    expect(calls()).toEqual([CREATE])
    expect(toasts()).toEqual(['2 Anhang konnte nicht mit – bitte in Outlook prüfen.'])
    await send()
    expect(calls()).toEqual([CREATE, LOOK, SEND])
  })

  it('looks for a mail whose sending got no answer, and sends it again only while it is a draft', async () => {
    const { server, send, calls, text } = await mountMail()
    // The sending fails, and the look that follows gives an empty object, which settles neither
    // that the mail went nor that it is still a draft.
    Object.assign(server, { [SEND]: SERVER_TROUBLE, [LOOK]: {} })
    await send()
    expect(text()).toContain('Die Mail kann schon unterwegs sein')
    // A draft that is no longer found counts as sent.
    server[LOOK] = new Refusal(404, 'Diese Mail gibt es nicht mehr.')
    await send()
    // The first round gives CREATE, SEND and the look that settles nothing. The second adds only a
    // look, and no further SEND.
    expect(calls()).toEqual([CREATE, SEND, LOOK, LOOK])
    expect(text()).toMatch(/Gesendet$/)
  })

  it.each([
    ['has gone', new Refusal(404, 'Diese Mail gibt es nicht mehr.'), /Gesendet$/],
    [
      'is still a draft',
      { ...draft, to: [{ address: 'neu@post.example' }], bodyText: 'Neu', attachments: [] },
      /Senden …/,
    ],
  ])(
    'writes no second mail after a restart during the sending, when the first %s',
    async (_case, found, shown) => {
      const first = await mountMail()
      Object.assign(first.server, { [SEND]: SERVER_TROUBLE, [LOOK]: {} })
      await first.send()
      // The card is mounted anew in another session while the outcome of the first sending is
      // still unknown.
      beginNextSession()
      const { server, send, calls, text, wrapper } = await mountMail()
      expect(text()).toContain('Die Mail kann schon unterwegs sein')
      server[LOOK] = found
      await send()
      // The second card records its own requests: one look, and neither CREATE nor SEND, even
      // though the sending was confirmed.
      expect(calls()).toEqual([LOOK])
      expect(text()).toMatch(shown)
      // A draft that still exists is taken over as it stands now, with the recipient it has got
      // since, and waits for a new press.
      if (!(found instanceof Refusal)) expect(wrapper.get('input').element.value).toBe('neu@post.example')
    },
  )

  // The flag says whether the button to connect is expected: after the 412 and after this 400, but
  // not after server trouble or a lost network.
  it.each([
    [new Refusal(412, 'Das geht noch nicht.'), true],
    [new Refusal(400, 'Bitte melde Dich bei Microsoft neu an.'), true],
    [SERVER_TROUBLE, false],
    ['no network', false],
  ])('offers to connect the mailbox after %o: %s', async (answer, isOffered) => {
    const { server, fetch, send, button, calls, wrapper } = await mountMail()
    // What is no Refusal makes every fetch fail, not just the first, so a repeated request gets no
    // further.
    if (answer instanceof Refusal) server[CREATE] = answer
    else fetch.mockRejectedValue(new TypeError('Failed to fetch'))
    await send()
    expect(wrapper.find('[role=alert]').exists()).toBe(true)
    expect(!!button('Microsoft 365 verbinden')).toBe(isOffered)
    expect(calls()).not.toContain(SEND)
  })

  it('links to no address that would run in the app', async () => {
    const { server, press, button } = await mountMail()
    // The draft is made as usual, and only the link to it is left out.
    server[CREATE] = { ...draft, webLink: 'javascript:alert(1)' }
    await press('Als Entwurf in Outlook')
    expect(button('In Outlook öffnen')).toBeUndefined()
  })

  it.each([samples.withoutRecipient, { ...samples.ready, host: { canWrite: false } }])(
    'sends nothing without a recipient, or without the right to write',
    async (sample) => {
      const { button } = await mountCard(sample)
      expect(button('Senden …')?.element.disabled).toBe(true)
    },
  )

  it('asks with the recipients that the draft has got in the mail program', async () => {
    const { server, press, text } = await mountMail()
    await press('Als Entwurf in Outlook')
    // The draft changes after it was made. The first press has to look it up before asking, so the
    // question names the new address and not the one on the card.
    server[LOOK] = { ...draft, to: [{ address: 'neu@post.example' }], bodyText: 'Neu', attachments: [] }
    await press('Senden …')
    expect(text()).toContain('Wirklich an neu@post.example senden?')
  })
})
