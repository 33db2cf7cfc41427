/*
 * Mounts the camera dialog in the document body, where it gets no camera preview, and works it by
 * the names of its buttons and the texts it shows. Each call of startApp loads the app's modules
 * afresh while the test's database stays, so a second call shows which pages and choices outlive a
 * reload, and for whom. Photos come in through the mocked file picker, and what the dialog hands
 * over is gathered from onDone. Some work runs on after a click, so tests wait for its visible
 * result before they go on or start again.
 */
import 'fake-indexeddb/auto'
import { Blob, File } from 'node:buffer'
import { DOMWrapper, flushPromises, mount, type VueWrapper } from '@vue/test-utils'
import { IDBFactory } from 'fake-indexeddb'
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { computed } from 'vue'
import { jpegBytes } from '@/testing/pictures'
// Compiled before the first test: on a busy machine that takes longer than a test may.
import './CameraDialog.vue'
import type { ScanResult } from './captureTarget'
import type { ScanSession } from './pages/scanPages'

/**
 * Vitest lifts the vi.mock calls above the imports, so what their factories use has to exist that
 * early. The store mock hands out knownCases itself: fill and empty this array in place, for a new
 * one would not reach the store.
 */
const { chooseFiles, loadCases, loadFolders, knownCases } = vi.hoisted(() => ({
  chooseFiles: vi.fn(),
  loadCases: vi.fn(),
  loadFolders: vi.fn(),
  knownCases: [] as object[],
}))
vi.mock('@/platform/files', () => ({ pickFiles: chooseFiles }))
vi.mock('@/api/tables/chatApi', () => ({ chatApi: { cases: loadCases, folders: loadFolders } }))
vi.mock('@/stores/cases', () => ({
  useCasesStore: () => ({ active: knownCases, list: knownCases, fetchList: () => {} }),
}))
vi.mock('@/stores/offline', () => ({ useOfflineStore: () => ({ online: true }) }))
// The id is read at each call of the store, so a test changes the user by setting userId before
// startApp.
vi.mock('@/stores/auth', () => ({ useAuthStore: () => ({ user: { id: userId } }) }))
vi.mock('@/work/presence/guestReaders', () => ({
  useProjectGuestReaders: (id: () => string | null) => computed(() => id() && `Gäste in ${id()}`),
  useGuestReaders: () => null,
}))
// Nothing draws here: every page is its own photo.
vi.mock('./image/conversions', async (original) => ({
  ...(await original<object>()),
  canProcessImages: () => false,
}))
vi.setConfig({ testTimeout: 30_000 }) // the dialog is loaded anew for every start of the app

let userId: string
let dialog: VueWrapper | undefined
const screen = new DOMWrapper(document.body)

/**
 * The width serves as the mark of a page: it can be found again in the finished PDF.
 */
const jpeg = (width: number) => new File([jpegBytes(width, 1600)], 'Foto.jpg', { type: 'image/jpeg' })
/**
 * An aria-label wins over the text, and the name must match in full. Gives undefined if there is
 * no such control, which tests also use to wait for one.
 */
const control = (name: string) =>
  screen.findAll('button, [role=option]').find((one) => (one.attributes('aria-label') ?? one.text()) === name)
const title = () => screen.get('h2').text()
const pressEscape = () => screen.trigger('keydown', { key: 'Escape' })

/**
 * Fails if the control is missing. Flushing covers what is pending right after the click; slower
 * work needs vi.waitFor in the test.
 */
async function press(name: string) {
  await control(name)!.trigger('click')
  await flushPromises()
}

/** Like a reload, this forgets everything but the device's database. */
async function startApp({
  onDone,
  ...props
}: {
  mode?: 'pick'
  most?: number
  place?: string
  caseId?: string
  onDone?: (result: ScanResult) => void
} = {}) {
  dialog?.unmount()
  // From here on every import yields new module instances. Toasts and session are therefore
  // imported below, after the reset: a static import would give the test another toast list than
  // the one the dialog writes to.
  vi.resetModules()
  const { default: CameraDialog } = await import('./CameraDialog.vue')
  const { useToast } = await import('@/stores/toasts')
  const { setSessionOwner } = await import('@/api/session')
  // Set before the mount, so that the dialog starts out with the right owner for its drafts.
  setSessionOwner({ userId, tenantId: 'kessler' })
  const done: ScanResult[] = []
  const onClose = vi.fn()
  // With an onDone of its own, a test gets nothing in `done`.
  dialog = mount(CameraDialog, {
    props: { ...props, onDone: onDone ?? ((result) => done.push(result)), onClose },
    attachTo: document.body,
  })
  await vi.waitFor(() => expect(screen.text()).toContain('Kamera-Vorschau geht hier nicht'), 5000)
  return { done, onClose, toasts: useToast().toasts }
}

async function addFromGallery(...files: File[]) {
  chooseFiles.mockResolvedValue(files)
  await press('Aus der Galerie')
}

beforeEach(() => {
  userId = 'anna'
  // A new factory is an empty database: nothing passes from one test to the next, while all starts
  // within a test share it.
  vi.stubGlobal('indexedDB', new IDBFactory())
  // The test page's own files don't survive being copied into a database.
  vi.stubGlobal('Blob', Blob)
  vi.stubGlobal('File', File)
  vi.spyOn(URL, 'createObjectURL').mockReturnValue('blob:page')
})
afterEach(() => {
  dialog?.unmount()
  // Otherwise the next startApp would unmount the same dialog a second time.
  dialog = undefined
})

it('keeps pages over a reload, for their owner alone, and sends them as one PDF', async () => {
  await startApp()
  await addFromGallery(jpeg(1001), jpeg(1002), jpeg(1003))
  // Moves the third page before the second, so 1001, 1002, 1003 becomes 1001, 1003, 1002. The PDF
  // has to show this order after two restarts.
  await press('Seite 3 bearbeiten')
  await press('Nach links schieben')

  userId = 'ben'
  await startApp()
  expect(title()).toBe('Kamera')

  userId = 'anna'
  const { done, toasts } = await startApp()
  expect(toasts).toMatchObject([{ text: '3 Seiten von vorhin sind noch da.' }])
  await screen.get('[aria-label="Nachricht zu den Fotos"]').setValue(' Bitte prüfen ')
  await press('3 Seiten senden')
  // The button has lost its number and is disabled: the pages are gone, and the result can be
  // looked at.
  await vi.waitFor(() => expect(control('Senden')?.classes()).toContain('is-disabled'), 5000)

  expect(done).toMatchObject([
    { files: [{ type: 'application/pdf' }], pageCount: 3, target: { kind: 'chat' }, note: 'Bitte prüfen' },
  ])
  expect((await done[0]!.files[0]!.text()).match(/\/Width \d+/g)).toEqual([
    '/Width 1001',
    '/Width 1003',
    '/Width 1002',
  ])
  // What was sent must not come back as a draft.
  await startApp()
  expect(title()).toBe('Kamera')
})

// Both cases end in two files. In the second the user does ask for one document, but the PNG
// prevents it, and the dialog has to say so; in the first the hint would be out of place.
it.each([
  ['when the user wants it so', jpeg(900), false],
  ['when one of them is no JPEG', new File(['png'], 'Bild.png', { type: 'image/png' }), true],
])('files pages one by one in a project %s', async (_case, second, asOne) => {
  loadCases.mockResolvedValue([{ id: 'c1', name: 'Küche Vogt', number: '26-014' }])
  const { done } = await startApp()
  await addFromGallery(jpeg(800), second)
  await screen.get('[type=checkbox]').setValue(asOne)
  expect(screen.text().includes('jede wird ein eigenes Dokument')).toBe(asOne)
  await press('Projekt')
  // The entry in the list bears the number of the project as well; once chosen, it goes by its
  // name alone.
  await press('Küche Vogt · 26-014')
  expect(control('Küche Vogt')?.attributes('aria-checked')).toBe('true')
  await press('2 Seiten ablegen')

  expect(done).toMatchObject([{ files: [{}, {}], target: { kind: 'project', id: 'c1', name: 'Küche Vogt' } }])
})

it('names the project that one talks about with Pendro, and who reads there: what he gets is filed there', async () => {
  knownCases.push({ id: 'hofer', name: 'Küche Hofer' })
  // Emptied in place, since the store mock holds this very array.
  onTestFinished(() => void knownCases.splice(0))
  await startApp({ caseId: 'hofer' })
  await addFromGallery(jpeg(800))
  expect(control('Pendro')?.attributes('aria-checked')).toBe('true')
  expect(screen.text()).toMatch(/Projekt Küche Hofer\s+– Gäste in hofer/)
})

it('tells folders of one name apart: a bill went into the other year’s invoices', async () => {
  loadFolders.mockResolvedValue([
    { id: 'in', name: 'Eingang' },
    { id: 'out', name: 'Ausgang' },
    { id: 'in26', name: '2026', parentId: 'in' },
    { id: 'out26', name: '2026', parentId: 'out' },
  ])
  const { done } = await startApp()
  await addFromGallery(jpeg(800))
  await press('Ordner')
  // Both folders are called 2026, so each is offered with its parent before it. The same path goes
  // into the result as the name, next to the id that decides.
  await press('Ausgang › 2026')
  await press('1 Seite ablegen')
  expect(done).toMatchObject([{ target: { kind: 'folder', id: 'out26', name: 'Ausgang › 2026' } }])
})

it('brings back where the pages were to go, and that each is a paper of its own, with them alone', async () => {
  loadCases.mockResolvedValue([{ id: 'c1', name: 'Küche Vogt', number: null }])
  await startApp()
  await addFromGallery(jpeg(800), jpeg(801))
  await screen.get('[type=checkbox]').setValue(false)
  await press('Projekt')
  await press('Küche Vogt')

  const { done } = await startApp()
  // The restored target shows in the label: "ablegen" for a project, where the chat would have
  // "senden".
  await vi.waitFor(() => expect(control('2 Seiten ablegen')).toBeDefined(), 5000)
  await press('2 Seiten ablegen')
  await vi.waitFor(() => expect(title()).toBe('Kamera'), 5000)
  expect(done).toMatchObject([{ target: { kind: 'project', id: 'c1' }, files: [{}, {}] }])

  await startApp()
  await addFromGallery(jpeg(900))
  // Leaves a target that was wrongly kept the time to appear before the label is checked.
  await flushPromises()
  expect(control('1 Seite senden')).toBeDefined()
})

it('sends no new page where those were to go that the capture screen has taken over', async () => {
  loadCases.mockResolvedValue([{ id: 'c1', name: 'Küche Vogt', number: null }])
  await startApp()
  await addFromGallery(jpeg(800))
  await press('Projekt')
  await press('Küche Vogt')
  // Pick mode without a place takes over the page left by the start before, though that one had a
  // project as its target.
  await startApp({ mode: 'pick' })
  await new Promise((resolve) => setTimeout(resolve, 1000)) // nobody is quicker than what the page before has left
  await press('Übernehmen')
  await vi.waitFor(() => expect(title()).toBe('Kamera'), 5000)

  await startApp()
  await addFromGallery(jpeg(900))
  // Passes by timing out: for 1.5 seconds the new page must not be offered for filing in the old
  // project.
  const isFiled = vi.waitFor(() => expect(control('1 Seite ablegen')).toBeDefined(), 1500)
  await expect(isFiled).rejects.toThrow()
})

it('offers the projects that the device knows when the server is out of reach, and calls no unknown list empty', async () => {
  const { ApiError } = await import('@/api/errors')
  loadCases.mockRejectedValue(new ApiError(0, 'network', 'Keine Verbindung.'))
  await startApp()
  await addFromGallery(jpeg(800))
  await press('Projekt')
  expect(screen.text()).toContain('Keine Verbindung.')
  await press('Projekt')
  // A push to a plain array renders nothing by itself; the press that follows brings the new look
  // at the list.
  knownCases.push({ id: 'c1', name: 'Küche Vogt', number: null })
  await press('Projekt')
  expect(control('Küche Vogt')).toBeDefined()
})

it('brings a page that a slip has deleted back to its place, until the scanner closes', async () => {
  const { toasts } = await startApp()
  await addFromGallery(jpeg(1001), jpeg(1002), jpeg(1003))
  // All pages share one mocked image address, so their order is read from the dialog's session
  // instead of the screen.
  const { session } = dialog!.vm as unknown as { session: ScanSession }
  const photos = () => session.pages.value.map(({ original }) => original)
  const before = photos()
  await press('Seite 2 bearbeiten')
  await press('Seite löschen')
  expect(title()).toBe('2 Seiten')
  await toasts.at(-1)!.action!.onClick()
  expect(photos()).toEqual(before)

  await press('Seite 2 bearbeiten')
  await press('Seite löschen')
  expect(toasts.at(-1)!.text).toContain('Eine neue kommt ans Ende')
  // The offer to bring a page back must go with the dialog, and so must its toast.
  dialog!.unmount()
  expect(toasts).toEqual([])
})

it('keeps the pages when they make no PDF, and says so', async () => {
  const { done, toasts } = await startApp()
  // It claims to be a JPEG and is taken in as a page; its content only fails when the PDF is made.
  await addFromGallery(jpeg(800), new File(['broken'], 'Foto.jpg', { type: 'image/jpeg' }))
  await press('2 Seiten senden')
  await vi.waitFor(() => expect(toasts).toMatchObject([{ text: expect.stringContaining('einzeln') }]))
  expect(control('2 Seiten senden')?.attributes()).not.toHaveProperty('disabled')
  expect(done).toEqual([])
})

it('takes no more than thirty pages, and tells which photos it left out and why', async () => {
  const { toasts } = await startApp()
  // Three more than fit: the first 30 become pages, and the toast counts the other 3.
  await addFromGallery(...Array.from({ length: 33 }, () => jpeg(800)))
  await vi.waitFor(() => expect(toasts).toMatchObject([{ text: expect.stringContaining('3 Fotos') }]))
  expect(title()).toBe('30 Seiten')
  expect(screen.get('[role=status]').text()).toContain('Mehr als 30 Seiten gehen nicht auf einmal')
  expect(control('Foto aufnehmen')!.attributes()).toHaveProperty('disabled')
})

it('takes no page in while it sends, and keeps the drafts when it is removed meanwhile', async () => {
  await startApp()
  await addFromGallery(jpeg(800), jpeg(900))
  let read!: (bytes: ArrayBuffer) => void
  // Holds the sending at the point where it reads the photos, until the test calls `read`. The
  // promise runs its callback at once, so `read` is set before anything is pressed.
  const reading = vi
    .spyOn(File.prototype, 'arrayBuffer')
    .mockReturnValue(new Promise((resolve) => (read = resolve)))
  await press('2 Seiten senden')
  await addFromGallery(jpeg(1000))
  expect(title()).toBe('2 Seiten')

  // The dialog goes away first and the bytes arrive after it. The sending that then goes on must
  // not clear the drafts, which the next start shows.
  dialog!.unmount()
  dialog = undefined
  read(jpegBytes(800, 1600).buffer)
  reading.mockRestore()
  await startApp()
  expect(title()).toBe('2 Seiten')
})

it('steps back with Escape: out of the editor, to the question, and out of that', async () => {
  const { onClose } = await startApp()
  await addFromGallery(jpeg(800))
  await press('Seite 1 bearbeiten')
  expect(title()).toBe('Seite 1')
  await pressEscape()
  expect(title()).toBe('1 Seite')
  await pressEscape()
  expect(screen.get('[role=alertdialog]').text()).toContain('Die Seite behalten?')
  // Escape at the question means neither keeping nor discarding: it leads back to the pages.
  await pressEscape()
  expect(screen.find('[role=alertdialog]').exists()).toBe(false)

  await press('Schließen')
  await press('Verwerfen')
  // Called once in all, so none of the Escapes before has closed the scanner.
  await vi.waitFor(() => expect(onClose).toHaveBeenCalledOnce(), 5000)
  await startApp()
  expect(title()).toBe('Kamera')
})

it('promises to keep no page that the device has no room for', async () => {
  await startApp()
  // Fails every write while the first photo is added. The second one is added with storage working
  // again, yet the question must still warn, since one page lies in memory alone.
  const put = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('Full', 'QuotaExceededError')
  })
  await addFromGallery(jpeg(800))
  put.mockRestore()
  await addFromGallery(jpeg(900))
  await press('Schließen')
  const question = screen.get('[role=alertdialog]')
  await vi.waitFor(() => expect(question.text()).toContain('nur solange die App offen bleibt'))
  expect(question.text()).not.toContain('Ich bewahre sie')
})

it('gives a page its corners only with "Übernehmen"', async () => {
  await startApp()
  await addFromGallery(jpeg(800))
  // Expects the editor of page 1 to be open and leaves it open again, so that calls can follow one
  // another.
  const cornerAfter = async (leave: () => Promise<void>) => {
    await control('Ecke oben links')!.trigger('keydown', { key: 'ArrowRight', shiftKey: true })
    await leave()
    await press('Seite 1 bearbeiten')
    return (control('Ecke oben links')!.element as HTMLElement).style.left
  }
  await press('Seite 1 bearbeiten')
  // Shift and the arrow move the corner by 5 %. Escape drops that, so the second round starts from
  // 0 % and ends at 5 %, not 10 %.
  expect(await cornerAfter(pressEscape)).toBe('0%')
  expect(await cornerAfter(() => press('Übernehmen'))).toBe('5%')
})

it('keeps the corners of a page when the next one is tapped: the foot of page 1 was missing in the PDF', async () => {
  await startApp()
  await addFromGallery(jpeg(800), jpeg(900))
  await press('Seite 1 bearbeiten')
  await control('Ecke oben links')!.trigger('keydown', { key: 'ArrowRight', shiftKey: true })
  await press('Seite 2 bearbeiten')
  await press('Übernehmen')
  const { session } = dialog!.vm as unknown as { session: ScanSession }
  // Corners are kept as fractions of the picture: 0.05 is the one step on page 1, and page 2 stays
  // at its edge.
  expect(session.pages.value.map(({ quad }) => quad?.[0].x)).toEqual([0.05, 0])
})

it('only returns pages in pick mode: no target, no PDF', async () => {
  const { done } = await startApp({ mode: 'pick' })
  await addFromGallery(jpeg(800), jpeg(900))
  // The gallery goes through the mocked picker, so no input at all may be left here, neither for a
  // note nor for one document.
  expect(screen.find('[role=radiogroup], input').exists()).toBe(false)
  await press('Übernehmen')
  expect(done).toMatchObject([{ files: [{ type: 'image/jpeg' }, { type: 'image/jpeg' }], note: '' }])
})

it('takes no page that its host has no room for: it would be lost', async () => {
  const { done } = await startApp({ mode: 'pick', most: 1 })
  await addFromGallery(jpeg(800), jpeg(900))
  expect(title()).toBe('1 Seite')
  await press('Übernehmen')
  expect(done).toMatchObject([{ files: [{ type: 'image/jpeg' }] }])
})

it('keeps picked pages on the device until their host has them safe', async () => {
  const props = { mode: 'pick' } as const
  await startApp(props)
  await addFromGallery(jpeg(800), jpeg(900))
  // A host that never finishes saving: the pages were handed over, but their drafts have to
  // outlast it.
  const neverSafe = new Promise(() => {})
  await startApp({ ...props, onDone: ({ waitUntil }) => waitUntil(neverSafe) })
  expect(title()).toBe('2 Seiten')
  await press('Übernehmen')
  await startApp(props)
  expect(title()).toBe('2 Seiten')
})

it('asks before it lets go of picked pages, and gives them back where they were picked, and nowhere else', async () => {
  const { onClose: onKept } = await startApp({ mode: 'pick', place: 'team anna-ben' })
  await addFromGallery(jpeg(800), jpeg(900))
  await press('Schließen')
  expect(onKept).not.toHaveBeenCalled()
  await press('Für später behalten')
  expect(onKept).toHaveBeenCalledOnce()
  // Another place, pick mode without a place, and the normal scanner: none of them may show these
  // pages.
  for (const elsewhere of [{ mode: 'pick', place: 'team all' }, { mode: 'pick' }, {}] as const) {
    await startApp(elsewhere)
    expect(title()).toBe('Kamera')
  }

  // Two pages are kept but the host has room for one. That one is handed over, and the start after
  // it still finds the other.
  const { done } = await startApp({ mode: 'pick', place: 'team anna-ben', most: 1 })
  expect(title()).toBe('1 Seite')
  await press('Übernehmen')
  await vi.waitFor(() => expect(done).toHaveLength(1), 5000)

  const { onClose } = await startApp({ mode: 'pick', place: 'team anna-ben' })
  expect(title()).toBe('1 Seite')
  await press('Schließen')
  await press('Verwerfen')
  await vi.waitFor(() => expect(onClose).toHaveBeenCalledOnce(), 5000)
  await startApp({ mode: 'pick', place: 'team anna-ben' })
  expect(title()).toBe('Kamera')
})
