/*
 * Checks the card with the filing details of a document: its fields, tags and folder, with undo
 * and with answers that come late or fail. Most tests mount the card through one helper, open a
 * field by its button, type and press Enter, then look at the calls that went out or at the latest
 * toast. The API spies are made once for the file and get their default answers back before each
 * test. Several tests hold an answer back on purpose, to act while a save or a load is still under
 * way.
 */
import type { DocumentDetail } from '@vandrel/shared/wire/documents'
import type { FolderTreeResponse } from '@vandrel/shared/wire/folders'
import { enableAutoUnmount, flushPromises, mount, RouterLinkStub } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { ApiError } from '@/api/errors'
import { ablageApi } from '@/api/tables/ablageApi'
import { packsApi } from '@/api/tables/packsApi'
import { useFoldersStore } from '@/stores/folders'
import { useToast } from '@/stores/toasts'
import { folderField } from '@/testing/folders'
import { lateAnswer } from '@/testing/lateAnswer'
import DocAblageCard from './DocAblageCard.vue'
import { unitNames } from '../filing/rentalUnits'

// The cards are attached to the document body, so one left mounted would be found by later
// searches there.
enableAutoUnmount(afterEach)

const router = createRouter({ history: createMemoryHistory(), routes: [] })
const loadCard = vi.spyOn(ablageApi.documents, 'ablage')
const saveFields = vi.spyOn(ablageApi.documents, 'fields')
const changeTags = vi.spyOn(ablageApi.documents, 'tags')
vi.spyOn(packsApi, 'list').mockResolvedValue({ applied: [] } as never)

/**
 * A filed document with one tag, which the card lets users change. The cast allows the fields that
 * these tests don't need to be left out.
 */
const doc = (given?: Partial<DocumentDetail>) =>
  ({
    id: '1',
    status: 'filed',
    facts: [],
    history: [],
    tags: ['büro'],
    folder: null,
    case: null,
    ...given,
  }) as DocumentDetail

/**
 * Each card gets its own pinia, so what the folders store has cached for document 1 doesn't carry
 * over into the next test.
 */
async function shown(props: Partial<InstanceType<typeof DocAblageCard>['$props']> = {}) {
  const card = mount(DocAblageCard, {
    props: { doc: doc(), editable: true, ...props },
    global: { plugins: [createPinia(), router], stubs: { RouterLink: RouterLinkStub } },
    attachTo: document.body,
  })
  await flushPromises()
  // Opens a field, types and presses Enter. The hook whileOpen runs between opening and typing,
  // which is when a colleague's change can slip in.
  async function type(opener: string, text: string, whileOpen?: () => Promise<unknown>) {
    await card.get(opener).trigger('click')
    // What the button opens may be loaded on demand, so the input can't be looked for before the
    // import has settled.
    await vi.dynamicImportSettled()
    await whileOpen?.()
    await card.get('input').setValue(text)
    await card.get('input').trigger('keydown', { key: 'Enter' })
    await flushPromises()
  }
  return { card, type }
}

/**
 * Takes the action of the latest toast. Without one nothing happens, and the expectation on the
 * calls fails instead.
 */
async function undo() {
  useToast().toasts.at(-1)?.action?.onClick()
  await flushPromises()
}

beforeEach(() => {
  // Nine fields, a to i, of which the first and the last are required and none has a value.
  const columns = [...'abcdefghi'].map((key) => folderField(key, { required: 'ai'.includes(key) }))
  loadCard
    .mockReset()
    .mockImplementation(async () => ({ folder: null, columns, values: {}, organizedSummary: null }))
  saveFields.mockReset().mockResolvedValue({ values: {} })
  changeTags.mockReset().mockResolvedValue({ items: [] })
})

it('shows six fields in the small form, and misses only those', async () => {
  const { card } = await shown({ compact: true })
  // Nine fields less six shown leave three. Both required ones are empty, but i is the ninth and
  // not on show, so only a is counted as missing.
  expect(card.text()).toMatch(/\+ 3 weitere Felder im Dokument\s*1 Pflichtfeld fehlt/)
})

it.each(['voided', 'processing'] as const)('offers nothing to change on a %s document', async (status) => {
  expect((await shown({ doc: doc({ status }) })).card.findAll('button')).toEqual([])
})

it('offers another try when the card could not be loaded', async () => {
  // Fails once only; the next call gets the default answer again.
  loadCard.mockRejectedValueOnce(new ApiError(0, 'network', 'Kein Netz.'))
  const { card } = await shown({ editable: false })
  expect(card.text()).toContain('Kein Netz.')
  // Editing is off, so the first button found is the one for another try.
  await card.get('button').trigger('click')
  await flushPromises()
  expect(card.findAll('dt')).toHaveLength(9)
})

it('takes a saved value back on its own document, also when another is shown by then', async () => {
  const { card, type } = await shown()
  await type('[aria-label="a: fehlt – ändern"]', 'Eiche')
  // Another document takes the place of the first before the undo is pressed.
  await card.setProps({ doc: doc({ id: '2' }) })
  await undo()
  // The undo goes to document 1, where the value was saved, and writes null because the field was
  // empty before.
  expect(saveFields.mock.calls).toEqual([
    ['1', { a: 'Eiche' }],
    ['1', { a: null }],
  ])
})

// In the second row the fresh value arrives in the store while the field is open. The comparison
// must still be with what stood there on opening, or the colleague's "Buche" would be overwritten
// without a word.
it.each([
  ['', undefined],
  [
    ', also when the card has loaded anew beneath it',
    () => useFoldersStore().loadDocAblage('1', { force: true }),
  ],
])('tells which value a colleague had written since the field was opened%s', async (_case, whileOpen) => {
  const { type } = await shown()
  // Set after the card has loaded, so the card shows an empty field while the server already holds
  // "Buche".
  loadCard.mockImplementation(async () => {
    const values = { a: { value: 'Buche', text: 'Buche' } }
    return { folder: null, columns: [folderField('a')], values, organizedSummary: null } as never
  })
  await type('[aria-label="a: fehlt – ändern"]', 'Eiche', whileOpen)
  expect(useToast().toasts.at(-1)?.text).toBe('a gespeichert. Inzwischen stand hier „Buche“.')
})

it('sends a second correction of a value after the first, which is no colleague’s', async () => {
  const { type } = await shown()
  let stored = { value: 'Buche', text: 'Buche' }
  loadCard.mockImplementation(
    async () => ({ folder: null, columns: [], values: { a: stored }, organizedSummary: null }) as never,
  )
  let arrive = () => {}
  saveFields.mockImplementation(async (_id, fields) => {
    const [a] = Object.values(fields)
    // Only the misspelt value waits. It is stored after the wait, so a second save sent in
    // parallel would be overwritten by the first.
    if (a === 'Eihce') await new Promise<void>((resolve) => (arrive = resolve))
    stored = { value: String(a), text: String(a) }
    return { values: { a: stored } } as never
  })
  await type('[aria-label="a: fehlt – ändern"]', 'Eihce')
  // The label already shows "Eihce" although its save is still open, so the card displays a typed
  // value before the answer.
  await type('[aria-label="a: Eihce – ändern"]', 'Eiche')
  arrive()
  await flushPromises()
  // The second save waited its turn, so the correction is the value that stays.
  expect(stored.value).toBe('Eiche')
  // The value found before the second save is the user's own first one, so no colleague's is
  // reported.
  expect(useToast().toasts.at(-1)?.text).toBe('a gespeichert.')
})

it('adds only new tags, and brings a removed one back', async () => {
  const { card, type } = await shown()
  // The hash is dropped, "bau" repeats "Bau" in another case, and "Büro" is on the document
  // already as "büro". One new tag is left.
  await type('.tags > button', '#Bau, bau; Büro')
  await card.get('[aria-label="Schlagwort büro entfernen"]').trigger('click')
  await flushPromises()
  await undo()
  // toMatchObject passes over documentIds, so only the order and kind of the changes count.
  expect(changeTags.mock.calls.flat()).toMatchObject([
    { add: ['Bau'] },
    { remove: ['büro'] },
    { add: ['büro'] },
  ])
})

it('shows the bill as open again when its tag "bezahlt" is taken off', async () => {
  const { card } = await shown({ doc: doc({ tags: ['bezahlt'] }) })
  changeTags.mockResolvedValue({ items: [{ id: '1', tags: [] }] } as never)
  // Forgets the first load, so the one call counted below is the reload after the tag is gone.
  loadCard.mockClear()
  await card.get('[aria-label="Schlagwort bezahlt entfernen"]').trigger('click')
  await flushPromises()
  expect(loadCard).toHaveBeenCalledOnce()
})

it('keeps typed tags in the field when they could not be saved', async () => {
  const { card, type } = await shown()
  changeTags.mockRejectedValueOnce(new ApiError(0, 'network', 'Keine Verbindung zum Server.'))
  await type('.tags > button', 'Halle 3, Müller')
  // The save failed, so the text is still there to be sent again with Enter.
  expect(card.get('input').element.value).toBe('Halle 3, Müller')
  await card.get('input').trigger('keydown', { key: 'Enter' })
  expect(changeTags).toHaveBeenLastCalledWith({ documentIds: ['1'], add: ['Halle 3', 'Müller'] })
})

it('keeps the next tag that is typed while the former one is saved', async () => {
  const { card, type } = await shown()
  // Keeps the first save open until the test gives its answer.
  const late = lateAnswer<{ items: [] }>()
  changeTags.mockReturnValueOnce(late.promise)
  await type('.tags > button', 'Halle 3')
  // The field is emptied when the save starts, not when it is answered. The answer must therefore
  // leave alone what has been typed since.
  expect(card.get('input').element.value).toBe('')
  await card.get('input').setValue('Müller')
  late.give({ items: [] })
  await flushPromises()
  await card.get('input').trigger('keydown', { key: 'Enter' })
  expect(changeTags).toHaveBeenLastCalledWith({ documentIds: ['1'], add: ['Müller'] })
})

it('saves a tag that was still being typed when its field went', async () => {
  const { card } = await shown()
  await card.get('.tags > button').trigger('click')
  await card.get('input').setValue('Halle 3')
  // Turning editing off removes the input with no Enter pressed; the typed tag is saved on the way
  // out.
  await card.setProps({ editable: false })
  expect(changeTags).toHaveBeenCalledWith({ documentIds: ['1'], add: ['Halle 3'] })
})

// The name of the project is matched without regard to case or outer spaces, and the units sort by
// number, 2 before 10. A project that matches no "objekt" gets the units of all of them, with the
// "2" that occurs twice listed once.
it.each([
  [' lindenweg 4', ['2', '10']],
  ['Küche Hofer', ['2', '10', 'Laden']],
])('suggests to the project "%s" the units %j', (project, names) => {
  const units = [
    ['Lindenweg 4', '10'],
    ['Lindenweg 4', '2'],
    ['Markt 1', 'Laden'],
    ['Markt 1', '2'],
  ] as const
  expect(
    unitNames(
      units.map(([objekt, einheit]) => ({ objekt, einheit })),
      project,
    ),
  ).toEqual(names)
})

it('doesn’t say that a folder is missing while the folders are on their way', async () => {
  // Stays unanswered through the first half of the test, so the list of folders isn't known yet.
  const tree = lateAnswer<FolderTreeResponse>()
  vi.spyOn(ablageApi.folders, 'tree').mockReturnValue(tree.promise)
  const { card } = await shown()
  await card
    .findAll('button')
    .find((button) => button.text() === 'Verschieben')!
    .trigger('click')
  await vi.dynamicImportSettled()
  // Looked up in the whole document, since the folder search need not lie inside the card's own
  // element.
  const search = document.querySelector<HTMLInputElement>('[aria-label="Ordner suchen"]')!
  search.value = 'Pläne'
  // Setting the value from a script fires no event, so the input event has to be sent by hand.
  search.dispatchEvent(new Event('input'))
  await flushPromises()
  expect(document.body.textContent).toContain('Lade Ordner …')
  expect(document.body.textContent).not.toContain('Kein Ordner passt')

  // Only now is it certain that no folder fits, and the same search text gets its answer without
  // being typed again.
  tree.give({ items: [] } as never)
  await flushPromises()
  expect(document.body.textContent).toContain('Kein Ordner passt zu „Pläne“.')
})
