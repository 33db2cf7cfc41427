/*
 * Types a text into each sheet or chat card, closes it and opens it again, first as another user
 * and then as the writer. The text must stay hidden from the first and come back for the second.
 * Every row of the table runs through the same steps and differs only in how its page is opened
 * and filled. Pages are mounted into the shared `document.body` and looked up there, so each one
 * has to be unmounted before the next opens.
 */
import 'fake-indexeddb/auto'
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, expect, it, vi } from 'vitest'
import type { Component } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { beginNextSession, setSessionOwner } from '@/api/session'
import { api } from '@/api/tables/api'
import { bauApi } from '@/api/tables/bauApi'
import { pdfFormApi } from '@/api/tables/pdfFormApi'
import EFilePick from '@/design/search/EFilePick.vue'
import { iconPlugin } from '@/design/icons/iconPlugin'
import PdfFormSheet from '@/papers/document/tools/form/PdfFormSheet.vue'
import { samples as choices } from '@/pendro/cards/samples/choice'
import { samples as steps } from '@/pendro/cards/samples/confirm'
import { samples as forms } from '@/pendro/cards/samples/form'
import { samples as mails } from '@/pendro/cards/samples/mailDraft'
import { samples as risks } from '@/pendro/cards/samples/risk'
import { samples as points } from '@/pendro/cards/samples/todoDraft'
import { legalItemOf } from '@/testing/legalDeadlines'
import { mountCard } from '@/testing/mountCard'
import AkteAnlegenSheet from '@/trades/law/book/AkteAnlegenSheet.vue'
import FristErledigenSheet from '@/trades/law/entry/FristErledigenSheet.vue'
import SickSheet from '@/work/absences/SickSheet.vue'
import EventSheet from '@/work/calendar/EventSheet.vue'
import ProjectDetailsSheet from '@/work/cases/ProjectDetailsSheet.vue'
import MailDraftSheet from '@/work/editor/sheets/MailDraftSheet.vue'
import ComposeSheet from '@/work/mail/sheets/ComposeSheet.vue'
import InquirySheet from '@/work/tasks/InquirySheet.vue'

// It would sign everybody out here.
vi.mock('@/stores/auth', () => ({ useAuthStore: () => ({ canWrite: true }) }))

const router = createRouter({ history: createMemoryHistory(), routes: [{ path: '/', component: {} }] })

/**
 * A new Pinia for each opening keeps text from surviving in a store. The page must hang in the
 * document because `shown` and `type` search there, and `press` is replaced by a directive that
 * does nothing.
 */
async function openSheet(sheet: Component, props = {}) {
  setActivePinia(createPinia())
  const wrapper = mount(sheet, {
    props: { modelValue: true, ...props },
    attachTo: document.body,
    global: { plugins: [iconPlugin, router], directives: { press: {} } },
  })
  await flushPromises()
  return wrapper
}
const openCard = async (sample: Parameters<typeof mountCard>[0]) => (await mountCard(sample)).wrapper
type Page = Awaited<ReturnType<typeof openSheet | typeof openCard>>

/** What a page held in memory ends with the session, as it does with the page. */
async function openPage(userId: string, open: () => Promise<Page>) {
  // The owner is set before `open` runs, so the page mounts under the right user from the start.
  beginNextSession()
  setSessionOwner({ userId, tenantId: 'firm' })
  return open()
}
// The owner outlives a test, so it is taken back even when a row fails halfway.
afterEach(() => setSessionOwner(null))

const SITE = { key: 'baustelle', label: 'Baustelle', type: 'text', value: null }

/**
 * `textContent` leaves out what was typed into fields, so their values are added.
 */
const shown = () =>
  [
    document.body.textContent,
    ...[...document.querySelectorAll<HTMLInputElement>('input, textarea')].map(({ value }) => value),
  ].join()

/**
 * Takes the first match in the whole document. Setting `value` alone goes unnoticed by Vue; its
 * listeners run on the `input` event.
 */
function type(selector: string) {
  const field = document.querySelector<HTMLInputElement>(selector)!
  field.value = 'Riss im Putz'
  field.dispatchEvent(new Event('input', { bubbles: true }))
}

// Each row holds a name, a way to open the page and a way to enter the text. A photo has no text
// field, so there the file name carries it.
it.each<[string, () => Promise<Page>, (page: Page) => unknown]>([
  [
    'the photo of a sickness',
    () => openSheet(SickSheet),
    (page) => page.findComponent(EFilePick).vm.$emit('files', [new File(['x'], 'Riss im Putz')]),
  ],
  ['a new event', () => openSheet(EventSheet), () => type('input')],
  ['a party of a new case file', () => openSheet(AkteAnlegenSheet), () => type('input')],
  [
    'the proof that a deadline was kept',
    () => openSheet(FristErledigenSheet, { frist: legalItemOf() }),
    () => type('textarea'),
  ],
  ['a new mail', () => openSheet(ComposeSheet), () => type('textarea')],
  [
    "a project's details",
    () => openSheet(ProjectDetailsSheet, { caseId: 'roof', details: [SITE] }),
    () => type('input'),
  ],
  [
    'the mail to a letter',
    () => openSheet(MailDraftSheet, { docId: 'offer', title: 'Angebot', kind: 'offer', meta: {} }),
    () => type('textarea'),
  ],
  ['a question to a supplier', () => openSheet(InquirySheet, { taskId: 'tiles' }), () => type('textarea')],
  ["a PDF's fields", () => openSheet(PdfFormSheet, { doc: { id: 'protocol' } }), () => type('input')],
  ['a form in the chat', () => openCard(forms.saved), () => type('input')],
  ['a corrected mail in the chat', () => openCard(mails.ready), () => type('textarea')],
  ['an own answer in the chat', () => openCard(choices.single), () => type('input')],
  ['a corrected step in the chat', () => openCard(steps.withInputs), () => type('input')],
  ['a corrected to-do in the chat', () => openCard(points.proposed), () => type('input')],
  [
    'how a suspicion was checked',
    () => openCard(risks.open),
    async (page) => {
      // The input appears only after this click, so the trigger is awaited before typing.
      await page.findAll('button').at(-1)!.trigger('click')
      type('input')
    },
  ],
])('gives %s back after the page was closed, to its writer only', async (_name, open, enter) => {
  // None of these answers contains the typed text, so wherever it shows up later, it comes from
  // what the user entered.
  vi.spyOn(api.cases, 'list').mockResolvedValue([])
  vi.spyOn(bauApi, 'inquiry').mockResolvedValue({
    draft: { body: 'Guten Tag', attachmentDocumentIds: [] },
    missingEmail: true,
    sources: [],
  })
  vi.spyOn(pdfFormApi, 'read').mockResolvedValue({
    fields: [{ name: 'site', label: 'Baustelle', type: 'text', value: '', readOnly: false }],
    suggestions: {},
    xfa: false,
  })
  const closed = await openPage('miriam', open)
  await enter(closed)
  await flushPromises()
  // Proves that the text reached the page. Otherwise its absence for the other user would mean
  // nothing.
  expect(shown()).toContain('Riss im Putz')

  // The session ends while the page is still mounted, so its closing falls into the time after the
  // memory was cleared.
  beginNextSession()
  closed.unmount()
  const foreign = await openPage('jonas', open)
  // An absence can't be polled for: the check would pass at once, before a late draft appears. The
  // pause gives one time to show up.
  await new Promise((done) => setTimeout(done, 50))
  expect(shown()).not.toContain('Riss im Putz')
  foreign.unmount()

  const own = await openPage('miriam', open)
  // The text comes back some time after mounting, hence the polling. It also shows that the other
  // user's visit did not remove it.
  await vi.waitUntil(() => shown().includes('Riss im Putz'))
  own.unmount()
})
