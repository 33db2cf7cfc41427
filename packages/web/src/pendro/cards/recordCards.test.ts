/*
 * Mounts the cards for documents, cases, folders, drafts and mails against sample server answers.
 * The tests check the rows and words drawn, the requests sent and the place a press leads to.
 * Where a sample doesn't hold the state in question, a test spreads it and overrides the card, the
 * flags or the answers. Deadlines depend on the current day, so they are set relative to today or
 * under a faked clock.
 */
import { addDays, todayIso } from '@vandrel/shared'
import type { EditorDoc } from '@vandrel/shared/wire/editor'
import { afterEach, describe, expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { useChatStore } from '@/stores/chat'
import { mountCard } from '@/testing/mountCard'
import { explainPrompt } from './explainPrompts'
import { kitchen, samples as cases } from './samples/case'
import { samples as document } from './samples/document'
import { samples as documents } from './samples/documents'
import { offer, samples as draft } from './samples/draft'
import { samples as folder } from './samples/folder'
import { samples as mails } from './samples/mails'
import { invoices } from './samples/papers'

// One test fakes the clock. Restoring it here works also when that test fails halfway, so later
// tests don't run on its date.
afterEach(() => void vi.useRealTimers())

describe('the documents card', () => {
  it('shows five, loads only the rest when asked, and leads to the search', async () => {
    const { wrapper, press, button, requests, actions } = await mountCard(documents.many)
    expect(wrapper.findAll('li')).toHaveLength(5)
    await press('3 weitere zeigen')
    expect(wrapper.findAll('li')).toHaveLength(8)
    expect(button('weitere zeigen')).toBeUndefined()
    // Each of the eight documents is requested once. Loading the first five again along with the
    // rest would make it 13.
    expect(requests.filter(({ call }) => /invoice-\d$/.test(call))).toHaveLength(8)

    await press('Glas Mayr')
    expect(actions.openCanvas).toHaveBeenCalledWith({ kind: 'document', documentId: 'invoice-6' })
    await press('Alle 12 in der Ablage')
    // The search term holds an ampersand, which would end the parameter early if it were not
    // encoded.
    expect(actions.navigate).toHaveBeenCalledWith('/suche?q=Holz%20%26%20Leim')
  })

  it('leads to the folder only when that holds more', async () => {
    const { wrapper, press, button, actions } = await mountCard(documents.ofFolder)
    await press('Alle 40 in der Ablage')
    // The folder id contains a slash, so it has to arrive encoded as `%2F`.
    expect(actions.navigate).toHaveBeenCalledWith('/ablage?folder=ein%2Fgang')
    const complete = { ...documents.ofFolder.card, total: 3 }
    await wrapper.setProps({ card: complete })
    expect(button('in der Ablage')).toBeUndefined()
  })

  it('is only its first rows when compact', async () => {
    const { wrapper } = await mountCard({ ...documents.many, flags: { compact: true } })
    // The five buttons are the five rows, so neither the one for more rows nor the one to the
    // archive is left.
    expect(wrapper.findAll('button')).toHaveLength(5)
    expect(wrapper.find('h3').exists()).toBe(false)
  })

  it('says when the documents are gone', async () => {
    expect((await mountCard(documents.gone)).text()).toContain('Die Dokumente sind nicht mehr da.')
  })
})

describe('the document card', () => {
  it('shows four valid facts, the asked one first, and opens at it', async () => {
    const { wrapper, press, actions } = await mountCard(document.filed)
    // The order matters here: the due date is the field asked about, so it comes before the
    // sender.
    expect(wrapper.findAll('dt').map((label) => label.text())).toEqual([
      'Fällig am',
      'Absender',
      'Nummer',
      'Betrag brutto',
    ])
    expect(wrapper.get('.is-active dd').text()).toMatch(/09\.04\.2026\s+S\. 2/)
    await press('Ansehen')
    expect(actions.openCanvas).toHaveBeenCalledWith({
      kind: 'document',
      documentId: 'brandner',
      page: 2,
      focusField: 'due',
    })
  })

  it('has the document explained in the chat, in the chosen language', async () => {
    const { press, settle } = await mountCard(document.filed)
    // The store's `ask` is replaced so that no question goes out and both calls can be compared in
    // full.
    const ask = vi.spyOn(useChatStore(), 'ask').mockResolvedValue(undefined)
    await press('Erklär mir das')
    await press('Erklären und übersetzen')
    // The menu entries are looked up in the whole page. It has to be `window.document`, because
    // `document` is the imported set of samples here.
    const entries = [...window.document.querySelectorAll<HTMLElement>('[role=menuitem]')]
    // If the entry is missing, nothing is clicked, and the test fails at the comparison below for
    // want of the second call.
    entries.find((entry) => entry.textContent?.includes('Türkisch'))?.click()
    await settle()

    const context = { documentIds: ['brandner'] }
    expect(ask.mock.calls).toEqual([
      [explainPrompt('Brandner 2026-1187'), { label: 'Erklär mir das', context }],
      [explainPrompt('Brandner 2026-1187', 'tr'), { label: 'Erklär mir das – auf Türkisch', context }],
    ])
  })

  it('offers nothing but another try until it has loaded', async () => {
    const { wrapper, server, press, text } = await mountCard(document.failed)
    expect(wrapper.findAll('button').map((button) => button.text())).toEqual(['Nochmal'])
    // The answer is exchanged after the first load has failed, so only a new request can bring the
    // title.
    server['GET /api/documents/trouble'] = invoices[0]
    await press('Nochmal')
    expect(text()).toContain('Lackwerk Süd 77120')
  })
})

describe('the case card', () => {
  // The days count from today: 3 reads "in 3 Tagen", 0 reads "heute" and -2 reads "überfällig".
  // The status adds a word to the subline only when the case is no longer active.
  it.each([
    ['active', 3, 'Projekt · 2026-014', 'in 3 Tagen'],
    ['done', 0, 'Projekt · 2026-014 · abgeschlossen', 'heute'],
    ['archived', -2, 'Projekt · 2026-014 · archiviert', 'überfällig'],
  ])('tells of a case that is %s its next open deadline in %i days', async (status, days, subline, due) => {
    const dueDate = addDays(todayIso(), days)
    // Both deadlines get the same date, though "Aufmaß" is already done. The card must therefore
    // go by status to name "Skonto Brandner".
    const deadlines = kitchen.deadlines.map((deadline) => ({ ...deadline, dueDate }))
    const answers = { 'GET /api/cases/kueche': { ...kitchen, status, deadlines } }
    const { wrapper, text } = await mountCard({ ...cases.active, answers })
    expect(wrapper.get('.case__subline').text()).toBe(subline)
    expect(text()).toContain(`Nächste Frist: Skonto Brandner · ${due}`)
    // The case answer carries four documents, yet only three rows are drawn.
    expect(wrapper.findAll('li')).toHaveLength(3)
  })

  it('goes on with the days in a conversation that stays open, also without network', async () => {
    // Only `Date` is faked, so real timers still run while the card loads. Months count from 0, so
    // this is 30 December, 18:00.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 11, 30, 18) })
    // Index 1 is the open deadline of the sample; the one before it is done and would not be
    // shown.
    const deadlines = [{ ...kitchen.deadlines[1], dueDate: '2026-12-31' }]
    const { text } = await mountCard({
      ...cases.active,
      answers: { 'GET /api/cases/kueche': { ...kitchen, deadlines } },
    })
    expect(text()).toContain('Skonto Brandner · morgen')
    vi.setSystemTime(new Date(2026, 11, 31, 8))
    // The page reports a change of visibility and the card reads the date again. At 8:00 on 31
    // December the deadline moves from "morgen" to "heute" without a new answer from the server.
    window.document.dispatchEvent(new Event('visibilitychange'))
    await nextTick()
    expect(text()).toContain('Skonto Brandner · heute')
  })

  it('asks what is open only once it knows the name', async () => {
    // The question contains the case's name, which comes with the answer. This sample never gets
    // one, so the button stays disabled.
    expect((await mountCard(cases.loading)).button('Was ist offen?')?.element.disabled).toBe(true)
    const { press, actions } = await mountCard(cases.active)
    await press('Was ist offen?')
    expect(actions.ask).toHaveBeenCalledWith('Was ist bei Küche Hofer offen?')
  })
})

it('shows three columns of a folder beside the title, and opens a row once', async () => {
  const { wrapper, text, press, actions, requests } = await mountCard(folder.filled)
  expect(requests[0]?.call).toBe('GET /api/folders/rechnungen/table?limit=6')
  expect(wrapper.findAll('th').map((head) => head.text())).toEqual([
    'Dokument',
    'Nummer',
    'Betrag',
    'Bezahlt',
  ])
  expect(text()).toContain('1000+')
  expect(wrapper.find('.tone-teal').exists()).toBe(true)
  await press('Lackwerk Süd')
  // The whole list of calls is compared, so a press that opened the document twice would fail.
  expect(vi.mocked(actions.openCanvas).mock.calls).toEqual([[{ kind: 'document', documentId: 'invoice-1' }]])
})

// Each row lays its changes over the same offer. The expected words stop at "vor", so the test
// doesn't depend on how old the draft is.
it.each<[string, Partial<EditorDoc>]>([
  [
    'Angebot · AN-2026-0007 · vor',
    { billing: { status: 'final', number: 'AN-2026-0007', billingType: 'angebot' } },
  ],
  ['Angebot · als PDF abgelegt · vor', { exportedDocumentId: 'pdf' }],
])('says what has become of a draft: %s', async (words, changes) => {
  const answers = { 'GET /api/editor-docs/angebot': { ...offer, ...changes } }
  expect((await mountCard({ ...draft.offer, answers })).text()).toContain(words)
})

it('calls a draft of an unknown kind a document, and opens one that failed to load', async () => {
  const answers = { 'GET /api/editor-docs/angebot': { ...offer, kind: 'poem' } }
  expect((await mountCard({ ...draft.offer, answers })).text()).toContain('Dokument · Entwurf · ')

  // Opening needs only the id on the card itself, so it works even when the draft could not be
  // fetched.
  const { press, actions } = await mountCard(draft.failed)
  await press('Bearbeiten')
  expect(actions.openCanvas).toHaveBeenCalledWith({ kind: 'draft', editorDocId: 'trouble' })
})

it('lists mails, also one without name and subject', async () => {
  const { wrapper, press, actions, text } = await mountCard(mails.found)
  expect(text()).toContain('Mails · Posteingang')
  const [unread, bare] = wrapper.findAll('li').map((row) => row.text())
  // The patterns also fix the order: the unread mark comes first, and a mail without a name starts
  // with its address and ends with "abgelegt".
  expect(unread).toMatch(/^Ungelesen.*Anna Hofer/)
  expect(bare).toMatch(/^rechnung@vogt\.example.*\(ohne Betreff\).*abgelegt$/)
  await press('Anna Hofer')
  expect(actions.openCanvas).toHaveBeenCalledWith({ kind: 'mail', messageId: 'hofer' })
})
