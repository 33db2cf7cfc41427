/*
 * Tests the wording and the flow of exports and imports: pure text functions are compared with
 * whole German sentences, while panels and useImportRun run against mocked API calls. A fresh
 * Pinia before each test and restored mocks after it keep the cases apart. The fixtures run and
 * plan are shared, so tests spread them into a new object where they need other values.
 */
import type { ExportRun, ImportRun, MassImportPlan } from '@vandrel/shared/wire/dataTransfer'
import { flushPromises, mount, type VueWrapper } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { filingApi } from '@/api/tables/filingApi'
import { massImportApi } from '@/api/tables/massImportApi'
import { noNetwork } from '@/testing/failures'
import FolderProposalBlock from './FolderProposalBlock.vue'
import { parseBudget, planLines } from './massImport'
import MassImportPanel from './MassImportPanel.vue'
import { exportLine } from './runs'
import { useImportRun } from './useImportRun'

beforeEach(() => setActivePinia(createPinia()))
afterEach(() => vi.restoreAllMocks())

const run = { id: 'run', status: 'staging', total: 1200, skipped: [] as ImportRun['skipped'] } as ImportRun
/**
 * The numbers are picked for their edge cases: eight years are more than the line shows, 2 of 3
 * PDFs give 67 %, half an hour is worded as one hour, and 2 ** 31 bytes are 2.048 MB. With
 * freeBytes null the free space goes unmentioned.
 */
const plan: MassImportPlan = {
  files: 1200,
  pages: 3400,
  pdfs: 3,
  withText: 2,
  imageOnly: 0,
  years: Array.from({ length: 8 }, (_, index) => ({ year: 2020 - index, count: 1 })),
  estimate: { aiDocs: 900, eur: 4.5, eurImmediate: 9, hoursStage1: 0.5, nights: 3, months: 1, note: '' },
  storage: { ok: true, neededBytes: 2 ** 31, freeBytes: null },
}

/**
 * Waits before the search, as a button may appear only after an answer has arrived, and again
 * after the click, so that its effects are rendered. The first button containing the text is
 * pressed; if there is none, the call throws and the test fails.
 */
async function press(wrapper: VueWrapper, text: string) {
  await flushPromises()
  await wrapper
    .findAll('button')
    .find((button) => button.text().includes(text))!
    .trigger('click')
  await flushPromises()
}

// A dot followed by three digits separates thousands, but in "12.5" it is the decimal mark. Zero
// stays a budget of its own and must not turn into null.
it.each([
  ['12,5', 12.5],
  ['12.5', 12.5],
  ['1.500', 1500],
  ['1.500,00', 1500],
  ['0', 0],
  ['-3', null],
  ['abc', null],
  [' ', null],
])('reads the budget "%s" as %s', (text, euros) => expect(parseBudget(text)).toBe(euros))

// In the second case 4e5 bytes round to 0 MB and are raised to 1. Month 2 is March, since Date
// counts from 0. The date is both built and formatted in local time, so the expected text holds in
// other time zones too.
it.each([
  [{ totalBytes: 1.5e9 }, 'Fertig: 3 Dateien, 1.5 GB'],
  [
    { totalBytes: 4e5, expiresAt: new Date(2026, 2, 5, 9, 7).toISOString() },
    'Fertig: 3 Dateien, 1 MB · abrufbar bis 05.03., 09:07',
  ],
  [{ expired: true }, 'Der letzte Export ist abgelaufen.'],
  [{ status: 'removed' }, 'Der letzte Export ist abgelaufen.'],
])('tells of the export %j', (more, text) => {
  expect(exportLine({ status: 'done', fileCount: 3, expiresAt: null, ...more } as ExportRun).text).toBe(text)
})

it('words the plan', () => {
  const lines = planLines({ ...plan, storage: { ...plan.storage, ok: false } }).map(({ text }) => text)
  expect(lines).toEqual([
    '1.200 Dateien, 3.400 Seiten',
    '67 % der PDFs haben Text',
    'Jahre: 2020 (1), 2019 (1), 2018 (1), 2017 (1), 2016 (1), 2015 (1) …',
    'KI voraussichtlich für 900 Belege: etwa 4,50\u00a0€ (sofort wären es 9,00\u00a0€)',
    'Sofort durchsuchbar nach etwa einer Stunde; die KI braucht 3 Nächte.',
    'Speicher: 2.048 MB nötig – reicht nicht',
  ])
})

// The lines are joined so that one pattern can check all the singular forms in their order.
// Exactly one hour still counts as "einer Stunde".
it('words a plan of one file in the singular', () => {
  const estimate = { ...plan.estimate, aiDocs: 1, hoursStage1: 1, nights: 1 }
  const lines = planLines({ ...plan, files: 1, pages: 1, imageOnly: 1, estimate })
  expect(lines.map(({ text }) => text).join()).toMatch(
    /1 Datei, 1 Seite,.*1 ist ein reiner Scan .*1 Beleg:.*einer Stunde.*1 Nacht\./,
  )
})

it('starts a mass import with its budget, and without an index mapping when there is no index', async () => {
  vi.spyOn(massImportApi, 'plan').mockResolvedValue(plan)
  const start = vi.spyOn(massImportApi, 'start').mockResolvedValue({ ...run, status: 'queued' })
  const panel = mount(MassImportPanel, {
    props: { run, mapping: { Alt: 'f1' }, skipDuplicates: true, mode: 'plan' },
  })
  await flushPromises()
  await panel.get('input[inputmode=decimal]').setValue('1.500')
  await press(panel, 'Massen-Import starten')
  // The strict comparison also fails on a key that is present but undefined, so the index mapping
  // has to be absent altogether. The typed "1.500" arrives as the number 1500.
  expect(start.mock.calls).toStrictEqual([
    ['run', { mapping: { Alt: 'f1' }, skipDuplicates: true, budgetEur: 1500, nightly: true }],
  ])
  expect(panel.emitted('started')).toMatchObject([[{ status: 'queued' }]])
})

it('forgets that a file was too large once it is chosen anew as a smaller one', async () => {
  vi.spyOn(filingApi, 'createImport').mockResolvedValue(run)
  vi.spyOn(filingApi, 'importRun').mockResolvedValue(run)
  // The first upload is refused and all later ones succeed. Both attempts go through the same
  // useImportRun, so the second has to remove the entry that the first left in skipped.
  vi.spyOn(filingApi, 'addImportFile')
    .mockRejectedValueOnce(new ApiError(413, 'too_large', 'Zu groß.'))
    .mockResolvedValue(undefined)
  const { run: shown, handOver } = useImportRun()
  const skipped = async () => {
    await handOver([new File(['x'], 'Ordner.pdf')])
    return shown.value?.skipped
  }
  expect(await skipped()).toEqual([{ path: 'Ordner.pdf', reason: 'Zu groß.' }])
  expect(await skipped()).toEqual([])
})

it('sends only the rest of a folder that is chosen again after a broken line', async () => {
  vi.spyOn(filingApi, 'createImport').mockResolvedValue(run)
  vi.spyOn(filingApi, 'importRun').mockResolvedValue(run)
  const add = vi.spyOn(filingApi, 'addImportFile').mockResolvedValue(undefined)
  // Miete.pdf gets through and Post.pdf meets the broken line, after which Strom.pdf is not tried.
  // The second round therefore sends Post.pdf again and then Strom.pdf: four calls in all, with
  // Miete.pdf only once. The counter still reaches 3 of 3, as it includes the file sent before.
  add.mockResolvedValueOnce(undefined).mockRejectedValueOnce(noNetwork())
  const folder = ['Miete.pdf', 'Post.pdf', 'Strom.pdf'].map((name) => new File(['x'], name))
  await useImportRun().handOver(folder)
  const { handOver, counter } = useImportRun() // the page was left meanwhile
  await handOver(folder)
  expect(add.mock.calls.map(([, , path]) => path)).toEqual(['Miete.pdf', 'Post.pdf', 'Post.pdf', 'Strom.pdf'])
  expect(counter.value).toEqual({ done: 3, total: 3 })
})

// The start request fails both times, so the run is looked up to find out what became of it. The
// status "cancelled" shows that it had left staging, and start answers true; a run still in
// staging never began, and the answer is false.
it('follows an import whose start got no answer, unless it never began', async () => {
  vi.spyOn(filingApi, 'startImport').mockRejectedValue(noNetwork())
  const look = vi.spyOn(filingApi, 'importRun').mockResolvedValueOnce({ ...run, status: 'cancelled' })
  const { run: shown, start } = useImportRun()
  expect([await start('run'), shown.value?.status]).toEqual([true, 'cancelled'])
  look.mockResolvedValueOnce(run)
  expect(await start('run')).toBe(false)
})

it('resumes a paused import, and recognises text in the chosen years', async () => {
  const status = {
    paused: true,
    nightly: true,
    ai: { done: 5, pending: 2, submitted: 1 },
    budgetEur: null,
    spentEur: 0,
  }
  vi.spyOn(massImportApi, 'status').mockResolvedValue(status)
  vi.spyOn(massImportApi, 'resume').mockResolvedValue({ ...status, paused: false })
  const years = [2019, 2020, null].map((year) => ({ year, documents: 2 }))
  vi.spyOn(massImportApi, 'ocr').mockResolvedValue({
    years,
    folders: [],
    documents: 2,
    pages: 9,
    estEur: null,
  })
  const startOcr = vi.spyOn(massImportApi, 'startOcr').mockResolvedValue({ queued: 2 })
  const panel = mount(MassImportPanel, { props: { run, mapping: {}, skipDuplicates: true, mode: 'status' } })
  // The 3 that wait are the 2 pending and the 1 submitted.
  await vi.waitFor(() => expect(panel.text()).toContain('Pausiert. 5 gelesen, 3 warten.'))

  await press(panel, 'Fortsetzen')
  expect(panel.text()).toContain('Die KI liest nachts weiter.')
  await press(panel, '2020')
  expect(panel.text()).toContain('2 Scans mit 9 Seiten in Deiner Auswahl.')
  await press(panel, 'Text erkennen')
  // Only the pressed year is sent, and the empty folderIds show that no folder was chosen.
  expect(startOcr.mock.calls).toEqual([['run', { years: [2020], folderIds: [] }]])
  panel.unmount()
})

it('creates no child of a proposed folder that was unselected', async () => {
  const children = ['Vogt', 'Lang'].map((name) => ({ name, count: 2 }))
  const folders = ['Rechnungen', 'Angebote'].map((name) => ({
    name,
    docType: null,
    count: 4,
    exists: false,
    children,
  }))
  vi.spyOn(filingApi, 'folderProposal').mockResolvedValue({ sampled: 8, folders })
  // This promise never settles, so the test ends at the request and nothing that follows an answer
  // can run.
  const create = vi.spyOn(filingApi, 'createProposedFolders').mockReturnValue(new Promise(() => {}))
  const block = mount(FolderProposalBlock, { props: { runId: 'run' } })
  await press(block, 'Ordner vorschlagen')
  // The boxes stand in reading order: Rechnungen, Vogt, Lang, Angebote, Vogt, Lang. Positions 2
  // and 3 are thus Lang below Rechnungen and the folder Angebote itself. The children of Angebote
  // are not touched, yet must not be sent without their parent.
  for (const box of block.findAll('input').slice(2, 4)) await box.setValue(false)
  await press(block, 'Ja, Ordner anlegen')
  expect(create.mock.calls).toEqual([['run', [{ name: 'Rechnungen', docType: null, children: ['Vogt'] }]]])
})
