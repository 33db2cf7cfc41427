/*
 * Mounts the sheets for serial letters, enclosures and mail drafts with the API replaced by spies,
 * and checks what the user reads and which calls go out. Each test first sets up its spies, then
 * opens a sheet through show, since a sheet may load data as soon as it is mounted. After that it
 * clicks or submits and lets pending promises settle before it looks at the text, the toasts or
 * the calls. Many cases are about mishaps: a double click, a lost answer, a paper that has changed
 * meanwhile.
 */
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import type { Component } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { ApiError } from '@/api/errors'
import { api } from '@/api/tables/api'
import { editorDocsApi } from '@/api/tables/editorDocsApi'
import { useToast } from '@/stores/toasts'
import AnlagenSheet from './AnlagenSheet.vue'
import { greetingOf } from './greetingOf'
import MailDraftSheet from './MailDraftSheet.vue'
import SerialLetterSheet from './SerialLetterSheet.vue'

enableAutoUnmount(afterEach)
// Spies sit on shared API objects, so without this the answers of one test would reach the next.
afterEach(() => void vi.restoreAllMocks())

/**
 * Opens a sheet with working defaults that a test can override. The stub for ESheet renders the
 * content and the footer in place, whatever modelValue says, so buttons can be found with "footer
 * button" and a form is still there after closing.
 */
async function show(sheet: Component, props = {}) {
  const router = createRouter({ history: createMemoryHistory(), routes: [{ path: '/', component: {} }] })
  const shown = mount(sheet, {
    props: { docId: 'd1', prepare: async () => {}, modelValue: true, ...props },
    global: {
      plugins: [router],
      stubs: { ESheet: { template: '<div><slot /><footer><slot name="footer" /></footer></div>' } },
    },
  })
  // Lets the requests made on opening finish, so that a test starts from the loaded sheet.
  await flushPromises()
  return shown
}

it('makes no letters of a double click on the preview, nor in a version that nobody has seen', async () => {
  vi.spyOn(api.parties, 'list').mockResolvedValue([])
  const recipients = [{ name: 'Ute', address: ['Lindenweg 4', '74072 Heilbronn'], missing: [] }]
  vi.spyOn(editorDocsApi, 'serialPreview').mockResolvedValue({ note: '', recipients })
  const create = vi.spyOn(editorDocsApi, 'serialCreate')
  const meta = { date: '2026-12-10', customerNumber: 'K-4711', reference: '{{zeichen}}' }
  // The greeting has to be the second line: the first is a farewell by its "Grüße", and "Hallo!"
  // comes too late.
  const lines = ['Liebe Grüße vorab', 'Sehr geehrte Frau Hofer,', 'Hallo!'].map((text) => ({
    type: 'paragraph',
    content: [{ type: 'text', text }],
  }))
  const greeting = greetingOf({ type: 'doc', content: lines })
  const sheet = await show(SerialLetterSheet, { title: 'Neuer Brief', meta, greeting })
  await sheet.get('textarea').setValue('Ute')

  const button = sheet.get('footer button:last-child')
  // The detail of a click counts the clicks in a row, so 1 and 2 together are a double click. The
  // first brings the preview and turns the button into the one that creates; the second lands on
  // that same button and must do nothing.
  for (const detail of [1, 2]) {
    button.element.dispatchEvent(new MouseEvent('click', { detail }))
    await flushPromises()
  }
  expect(button.text()).toContain('erstellen')
  // Of whom it was written to first.
  expect(sheet.text()).toContain(
    'Auf jedem steht: Betreff „Neuer Brief“, „Sehr geehrte Frau Hofer“, 10.12.2026, Kunden-Nr. K-4711.',
  )
  expect(sheet.text()).toContain('Ute · Lindenweg 4, 74072 Heilbronn') // there may be two of that name
  expect(create).not.toHaveBeenCalled()

  // A colleague has changed the letter since the preview.
  await sheet.setProps({ prepare: () => Promise.reject(new Error('Bitte prüf es noch einmal.')) })
  // This click would create the letters, but prepare now rejects, and that has to stop it before
  // serialCreate.
  await button.trigger('click')
  await flushPromises()
  expect(create).not.toHaveBeenCalled()
})

it('lets one write to all contacts, also to those that a long list leaves out at first', async () => {
  const parties = Array.from({ length: 60 }, (_, at) => ({ id: `${at}`, name: `Kunde ${at}` }))
  vi.spyOn(api.parties, 'list').mockResolvedValue(parties as never)
  const sheet = await show(SerialLetterSheet, { meta: {} })
  const contacts = sheet.get('[aria-label=Kontakte]')
  // Of the 60 contacts, 40 are shown at first; the button within the list brings the other 20.
  expect(contacts.findAll('input')).toHaveLength(40)
  await contacts.get('button').trigger('click')
  expect(contacts.findAll('input')).toHaveLength(60)
})

it('takes ten pieces of evidence, and has forgotten them and the search at the next opening', async () => {
  // One more than may be chosen, so that the eleventh click has to be refused. The total of 57 is
  // larger than the list, which the sheet must say.
  const items = Array.from({ length: 11 }, (_, index) => ({ id: `${index}`, title: 'Vertrag' }))
  const list = vi.spyOn(api.documents, 'list').mockResolvedValue({ items, total: 57 } as never)
  const sheet = await show(AnlagenSheet)
  await sheet.get('input').setValue('Vertrag')
  expect(sheet.text()).toContain('11 von 57')
  for (const found of sheet.findAll('[aria-pressed]')) await found.trigger('click')
  expect(sheet.findAll('[aria-pressed=true]')).toHaveLength(10)

  // Closing and opening again goes through modelValue on the same mounted sheet, so choice and
  // search text have to be cleared by the sheet itself.
  await sheet.setProps({ modelValue: false })
  await sheet.setProps({ modelValue: true })
  expect(sheet.findAll('[aria-pressed=true]')).toHaveLength(0)
  // An undefined q asks for everything, so the word typed before is gone from the request too.
  expect(list.mock.lastCall?.[0]).toEqual({ q: undefined })
})

it("lists the papers of the letter's own project first, and tells those of one title apart", async () => {
  const ofPohl = { id: 'pohl', title: 'Vollmacht', case: { name: 'Pohl' }, documentDate: '2026-12-30' }
  const ofNagel = { id: 'nagel', title: 'Vollmacht', case: { name: 'Nagel' }, sender: { name: 'Ute Nagel' } }
  // The answer depends on whether the query names a case: with caseId just Nagel's paper comes,
  // without it both. Nagel's paper is thus delivered twice if both are asked for, and must still
  // be listed once, at the top.
  vi.spyOn(api.documents, 'list').mockImplementation(
    async (query) => ({ items: 'caseId' in query! ? [ofNagel] : [ofPohl, ofNagel], total: 2 }) as never,
  )
  const sheet = await show(AnlagenSheet, { caseId: 'c1' })
  // Title and details stand in separate elements, hence no space between them in the text. The
  // sender or the date tells the papers apart, whichever is known.
  expect(sheet.findAll('[aria-pressed]').map((found) => found.text())).toEqual([
    'VollmachtNagel · Ute Nagel',
    'VollmachtPohl · 30.12.2026',
  ])
})

it('says where the enclosures are listed when the answer that names them got lost', async () => {
  const items = [{ id: 'zip', title: 'Nachweis' }]
  vi.spyOn(api.documents, 'list').mockResolvedValue({ items, total: 1 } as never)
  // The answer has the id of the filed document but no anlagen, so the sheet can't name them and
  // must point to the list in the document instead.
  vi.spyOn(editorDocsApi, 'fileWithEvidence').mockResolvedValue({ documentId: 'p1' })
  const told = vi.spyOn(useToast(), 'success')
  const sheet = await show(AnlagenSheet)
  await sheet.get('[aria-pressed]').trigger('click')
  await sheet.get('footer button').trigger('click')
  await flushPromises()
  expect(told.mock.lastCall?.[0]).toContain('steht im Anlagenverzeichnis')
})

it('says when a chosen paper has been overtaken by a newer one', async () => {
  vi.spyOn(api.documents, 'list').mockResolvedValue({
    items: [{ id: 'a', title: 'Gutachten' }],
    total: 1,
  } as never)
  // The same id comes back with another title than the one the user chose, and this difference is
  // what the message is about.
  const anlagen = [{ id: 'a', title: 'Gutachten (frühere Fassung)' }]
  vi.spyOn(editorDocsApi, 'fileWithEvidence').mockResolvedValue({ documentId: 'p1', anlagen, skipped: [] })
  const told = vi.spyOn(useToast(), 'error')
  const sheet = await show(AnlagenSheet)
  await sheet.get('[aria-pressed]').trigger('click')
  await sheet.get('footer button').trigger('click')
  await flushPromises()
  expect(told.mock.calls[0]?.[0]).toContain('heißt inzwischen „Gutachten (frühere Fassung)“')
})

it('gives the very paper that was filed to whoever mails it by hand', async () => {
  // The export succeeds and files the document before the mail draft is refused, so its id is
  // known when the download is offered.
  vi.spyOn(editorDocsApi, 'export').mockResolvedValue({ document: { id: 'signed' } } as never)
  const refused = new ApiError(409, 'not_configured', 'Microsoft 365 ist nicht eingerichtet.')
  vi.spyOn(editorDocsApi, 'mailDraft').mockRejectedValue(refused)
  const load = vi.spyOn(api.documents, 'fileBlob').mockResolvedValue(new Blob())
  const letter = { title: 'Berufung', kind: 'letter', meta: {}, sender: 'Petra' }
  const sheet = await show(MailDraftSheet, letter)
  await sheet.get('form').trigger('submit')
  await flushPromises()
  const download = sheet.findAll('button').find((button) => button.text() === 'PDF herunterladen')
  await download!.trigger('click')
  // Loading by that id gives the filed paper itself; another export could differ from it.
  expect(load).toHaveBeenCalledWith('signed')
})

it('says to whom a letter is written that is about to be mailed', async () => {
  // A copy for the next customer still has the former one's address.
  const meta = { recipient: 'Jörg Weiß\nAm Bahndamm 3', recipientEmail: 'anna@hofer.example' }
  const sheet = await show(MailDraftSheet, { title: 'Schrank', kind: 'offer', meta, sender: 'Ute' })
  // The first line of the address is enough to notice that the letter is for Jörg Weiß while the
  // mail goes to an address of Hofer.
  expect(sheet.text()).toContain('an „Jörg Weiß“ gerichtet')
})

it('says that there are two mail drafts when a letter is corrected after a lost answer', async () => {
  // Status 0 stands for a request without an answer: the draft may have been made all the same.
  const lost = Object.assign(new ApiError(0, 'network', 'Keine Verbindung.'), { findMade: async () => ({}) })
  // Each submit exports anew and gets another id, as after a correction of the price, so the
  // second draft can't be taken for a repetition of the first.
  vi.spyOn(editorDocsApi, 'export')
    .mockResolvedValueOnce({ document: { id: 'old price' } } as never)
    .mockResolvedValueOnce({ document: { id: 'new price' } } as never)
  vi.spyOn(editorDocsApi, 'mailDraft')
    .mockRejectedValueOnce(lost)
    .mockResolvedValueOnce({} as never)
  const told = vi.spyOn(useToast(), 'info')
  const sheet = await show(MailDraftSheet, { title: 'Carport', kind: 'letter', meta: {}, sender: 'Ute' })
  // The first round submits and closes, the second submits again and opens. What the sheet knows
  // of the lost draft has to outlast the closing, or it could not tell of two.
  for (const modelValue of [false, true]) {
    await sheet.get('form').trigger('submit')
    await flushPromises()
    await sheet.setProps({ modelValue })
  }
  expect(told.mock.lastCall?.[0]).toContain('Jetzt gibt es zwei davon')
})
