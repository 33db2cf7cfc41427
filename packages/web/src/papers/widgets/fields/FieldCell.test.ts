/*
 * Drives one folder-field cell as a user would and checks which values reach its `save` mock,
 * whether the editor is open and where the focus lies. `show` mounts a cell and `pressed` builds
 * on it: it clicks, may type before the lazily loaded editor has come, then waits for that editor.
 * What a cell keeps of an unsaved text, the session owner, the toasts and the document body
 * outlive a single mount, so some tests mount two cells or set the owner first.
 */
import 'fake-indexeddb/auto'
import type { DocumentSummary } from '@vandrel/shared/wire/documents'
import type { FieldValue, FolderField } from '@vandrel/shared/wire/folders'
import { enableAutoUnmount, flushPromises, mount, RouterLinkStub } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { afterEach, expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { ApiError } from '@/api/errors'
import { beginNextSession, setSessionOwner } from '@/api/session'
import { api } from '@/api/tables/api'
import { fieldColumn } from '@/stores/folders/folderColumns'
import { restoreUnfinished } from '@/offline/useUnfinished'
import { useToast } from '@/stores/toasts'
import { folderField } from '@/testing/folders'
import { lateAnswer } from '@/testing/lateAnswer'
import FieldCell from './FieldCell.vue'

// Cells are attached to the real document, so one left mounted would leave its options and inputs
// there for the document-wide lookups of the next test.
enableAutoUnmount(afterEach)

const router = createRouter({ history: createMemoryHistory(), routes: [] })

/**
 * Attached to the body, because an element outside the document can't take the focus. The value is
 * always stored under `k`, so a test that passes another `key` in `more` starts with no value for
 * its field.
 */
function show(type: FolderField['type'], value: FieldValue['value'], more: Partial<FolderField> = {}) {
  const save = vi.fn(async (_value: FieldValue['value']) => {})
  const cell = mount(FieldCell, {
    props: {
      col: fieldColumn(folderField('k', { type, options: ['Holz', 'Glas'], ...more })),
      doc: { id: '1', documentDate: '2024-12-16' } as DocumentSummary,
      values: { k: { value, text: '' } as FieldValue },
      editable: true,
      save,
    },
    global: { plugins: [router, createPinia()], stubs: { RouterLink: RouterLinkStub } },
    attachTo: document.body,
  })
  return { cell, save }
}

/**
 * `typedAtOnce` goes to whatever holds the focus one tick after the click, before the wait for the
 * editor. When it is empty, the cell is just opened.
 */
async function pressed(
  type: FolderField['type'],
  value: FieldValue['value'],
  typedAtOnce = '',
  more: Partial<FolderField> = {},
) {
  const { cell, save } = show(type, value, more)
  const button = cell.get('button')
  button.element.click()
  await nextTick()
  const focused = document.activeElement as HTMLInputElement
  // Setting `value` fires no event by itself, so each letter sends its own bubbling `input`, as
  // typing does.
  for (const letter of typedAtOnce) {
    focused.value += letter
    focused.dispatchEvent(new Event('input', { bubbles: true }))
  }
  // The editor comes by a dynamic import; without this wait, `cell.get('input')` could run before
  // it is there.
  await vi.dynamicImportSettled()
  await flushPromises()

  // Looks the input up at each step and replaces its whole text. To keep what was typed earlier, a
  // test has to trigger Enter by itself.
  async function enter(text: string) {
    await cell.get('input').setValue(text)
    await cell.get('input').trigger('keydown', { key: 'Enter' })
    await flushPromises()
  }
  return {
    cell,
    button,
    save,
    enter,
    // Holds the first argument of every call, also of calls that were rejected or never answered.
    saved: () => save.mock.calls.map(([saved]) => saved),
    isOpen: () => cell.find('[data-inline-edit]').exists(),
  }
}

// The last column lists every saved value: "1250" on 1250 is no change and gives an empty list,
// while blanks on "Eiche" clear the field with null. Afterwards the focus must be back on the
// button.
it.each<[FolderField['type'], FieldValue['value'], string, unknown[]]>([
  ['money', null, '1.250,50', [1250.5]],
  ['money', 1250, '1250', []],
  ['text', 'Eiche', '  ', [null]],
  ['date', '2026-03-10', '16.10.2026', ['2026-10-16']],
])('a %s cell with %j takes "%s" and saves %j', async (type, value, text, values) => {
  const { button, enter, saved, isOpen } = await pressed(type, value)
  await enter(text)
  expect([saved(), isOpen()]).toEqual([values, false])
  expect(document.activeElement).toBe(button.element)
})

// Of these rows, euros are refused where the column has a `sourceKey` and the value doesn't come
// from the user. A column without a source, or a value with source `user`, takes 328.5 despite the
// row's DKK.
it.each([
  ['document', 'total_gross', []],
  [null, 'total_gross', []],
  [null, null, [328.5]],
  ['user', 'total_gross', [328.5]],
])(
  'a sum of source %s in a column of %s, in a row in DKK, takes "328,50 €" as %j',
  async (source, sourceKey, values) => {
    const { cell, enter, saved } = await pressed('money', 2450, '', { sourceKey })
    // Currency and source change while the editor is already open, so the commit has to go by the
    // props of that moment, not by those at opening.
    await cell.setProps({
      doc: { id: '1', currency: 'DKK' } as DocumentSummary,
      values: { k: { value: 2450, text: '', source } },
    })
    await enter('328,50 €')
    expect(saved()).toEqual(values)
  },
)

// The paper is dated 2024-12-16, so "30.12." as a due date means 2024-12-30. For `valid_until`
// only the year 2024 is ruled out, which keeps the row independent of the day on which the test
// runs.
it.each([
  ['due_date|payment_due', '2024-12-30'],
  ['valid_until', expect.not.stringContaining('2024')],
])('finds the year of a day without one, read from %s, on a paper of 2024', async (sourceKey, day) => {
  const { enter, saved } = await pressed('date', null, '', { sourceKey })
  await enter('30.12.')
  expect(saved()).toEqual([day])
})

it('takes a day to cancel by, typed without a year, for one to come', async () => {
  // Without fake timers this changes only the date, so promises and timeouts still run. On
  // 2026-12-31 the 30th of November has passed, hence 2027. The clock is reset before the check,
  // so that a failure can't pass it on to later tests.
  vi.setSystemTime('2026-12-31')
  const { enter, saved } = await pressed('date', null, '', { label: 'Kündigen bis' })
  await enter('30.11.')
  vi.useRealTimers()
  expect(saved()).toEqual(['2027-11-30'])
})

it.each([
  ['being typed', false],
  ['sent and not answered', true],
])('shows what was %s when the page was closed, and opens with it', async (_what, isSent) => {
  const text = `Brandner, ${_what}`
  // What a page held in memory ends with the session, as it does with the page.
  const openPage = () => {
    beginNextSession()
    setSessionOwner({ userId: 'miriam', tenantId: 'firm' })
  }
  openPage()
  const before = await pressed('text', 'Brandner')
  // This promise never settles, like a request that was still open when the page went.
  before.save.mockReturnValue(new Promise(() => {}))
  if (isSent) await before.enter(text)
  else await before.cell.get('input').setValue(text)
  // A sent text closes the editor without waiting for the answer; one that is only typed leaves it
  // open.
  expect(before.isOpen()).toBe(!isSent)
  openPage()
  const { cell } = show('text', 'Brandner')
  // A fresh cell shows the stored value until `restoreUnfinished` has brought back what was typed.
  expect(cell.text()).toBe('Brandner')
  await restoreUnfinished()
  expect(cell.text()).toBe(text)
  expect(cell.get('button').attributes('aria-label')).toContain('nicht gespeichert')
  cell.get('button').element.click()
  await vi.waitUntil(() => cell.element.querySelector('input')?.value === text)
})

// The first save of "Glas" fails after the cell has closed. Opening the cell again and leaving it
// untouched must not send "Glas" a second time, so `saved` has to hold it just once.
it.each(['text', 'select'] as const)(
  'saves no %s again that failed, when one only looks at what a colleague chose since',
  async (type) => {
    setSessionOwner({ userId: 'miriam', tenantId: 'firm' })
    const { cell, button, save, enter, saved } = await pressed(type, 'Holz')
    const answer = lateAnswer<never>()
    save.mockReturnValueOnce(answer.promise)
    if (type === 'text') await enter('Glas')
    else [...document.querySelectorAll<HTMLElement>('[role=option]')].at(-1)!.click()
    await flushPromises()
    answer.refuse(new ApiError(0, 'network', 'Keine Verbindung zum Server.'))
    await flushPromises()
    if (type === 'text') await cell.setProps({ values: { k: { value: 'Stein', text: '' } as FieldValue } })
    button.element.click()
    // Real time has to pass here, because the cell is opened by a bare click and not through
    // `pressed`.
    await new Promise((looked) => setTimeout(looked, 100))
    // The element is kept in a variable because `blur` moves the focus away, and Escape still has
    // to reach the same field. Both ways of leaving are tried, and neither may save.
    const focused = document.activeElement as HTMLElement
    focused.blur()
    focused.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
    await flushPromises()
    expect(saved()).toEqual(['Glas'])
  },
)

// Two cells show the same field of the same document, and both show the failed "1421,5". When 99
// takes its place, one offer appears for both; when 1421.5 does, the typed sum has arrived after
// all and there is nothing to offer.
it.each([
  ['Betrag', 'a colleague’s value', 99, 1],
  ['Netto', 'its own value, after a lost answer', 1421.5, 0],
])(
  'offers a sum for copying once that found no line in “%s”, unless what takes its place is the same: %s',
  async (label, _whose, value, offers) => {
    setSessionOwner({ userId: 'miriam', tenantId: 'firm' })
    const { cell: inTable } = show('money', 412.6, { label })
    const { cell, button, save, enter } = await pressed('money', 412.6, '', { label })
    const answer = lateAnswer<never>()
    save.mockReturnValueOnce(answer.promise)
    await enter('1421,5')
    answer.refuse(new ApiError(0, 'network', 'Keine Verbindung zum Server.'))
    await flushPromises()
    const change = (to: number) =>
      Promise.all(
        [inTable, cell].map((one) => one.setProps({ values: { k: { value: to, text: '' } as FieldValue } })),
      )
    expect([inTable.text(), cell.text()]).toEqual(['1421,5', '1421,5'])
    await change(value)
    // Each row has its own label, so toasts from other tests aren't counted.
    expect(useToast().toasts.filter(({ text }) => text.includes(`„${label}“`))).toHaveLength(offers)
    // Even when the old value returns, the lost text must not: the editor opens with "412,60".
    await change(412.6)
    expect(inTable.text()).not.toBe('1421,5')
    button.element.click()
    await flushPromises()
    expect(cell.get('input').element.value).toBe('412,60')
  },
)

it.each([
  ['text', 'Eiche', 'R 12', 'R 12'],
  ['date', '2026-03-10', '16.10.2026', '2026-10-16'],
] as const)(
  'saves a %s typed by one who went on before the editor came',
  async (type, value, text, stored) => {
    // Not awaited yet: `pressed` waits for the same tick first and types its letters, then this
    // test moves the focus on while the editor is still loading.
    const opening = pressed(type, value, text)
    await nextTick()
    const next = document.body.appendChild(document.createElement('button'))
    next.focus()
    const { saved, isOpen } = await opening
    expect([saved(), isOpen(), document.activeElement]).toEqual([[stored], false, next])
    next.remove()
  },
)

// The name entered equals the value shown and is saved all the same, unlike the unchanged sum in
// the first table. The list of projects must have been asked for on opening.
it('takes the project that the paper names, once it is chosen from those there are now', async () => {
  const projects = vi.spyOn(api.cases, 'list').mockResolvedValue([])
  const { enter, saved } = await pressed('link', 'Küche Lehmann', '', { sourceKey: '@case|project' })
  expect(projects).toHaveBeenCalled()
  await enter('Küche Lehmann')
  expect(saved()).toEqual(['Küche Lehmann'])
})

it.each([
  ['text', 'Eiche', 'Ahorn'],
  ['date', '2026-03-10', '15.1.27'],
] as const)(
  'asks before the page closes on a %s that was typed and not saved yet',
  async (type, value, text) => {
    const { cell, enter } = await pressed(type, value)
    // `dispatchEvent` returns false when a listener has prevented a cancelable event, which is how
    // a page asks before it closes. The answers run: opened no, typed yes, saved no.
    const isAsked = () => !window.dispatchEvent(new Event('beforeunload', { cancelable: true }))
    const asked = [isAsked()]
    await cell.get('input').setValue(text)
    asked.push(isAsked())
    await enter(text)
    expect([...asked, isAsked()]).toEqual([false, true, false])
  },
)

// "abc" is neither a sum nor a day, so nothing is saved and one alert is shown. The open editor
// must not pull the focus back from the field that took it.
it.each(['money', 'date'] as const)(
  'stays open and tells why a %s cannot be read, but lets go of the keys',
  async (type) => {
    const { cell, enter, saved, isOpen } = await pressed(type, null)
    await enter('abc')
    const search = document.body.appendChild(document.createElement('input'))
    search.focus()
    await flushPromises()
    expect([saved(), isOpen(), cell.findAll('[role=alert]').length]).toEqual([[], true, 1])
    expect(document.activeElement).toBe(search)
    search.remove()
  },
)

// What is typed early replaces the old value: "Ahorn massiv" on "Eiche" is saved without "Eiche".
// Enter is triggered alone, since `enter` would set the text anew and hide a loss.
it.each([
  ['text', 'Eiche', 'Ahorn massiv', 'Ahorn massiv'],
  ['date', '2026-03-10', '16.10.2026', '2026-10-16'],
] as const)(
  'takes what is typed into a %s cell before its editor has come',
  async (type, value, text, taken) => {
    const { cell, saved } = await pressed(type, value, text)
    await cell.get('input').trigger('keydown', { key: 'Enter' })
    await flushPromises()
    expect(saved()).toEqual([taken])
  },
)

it.each([
  ['text', 'Ahorn massiv', 'Ahorn massiv'],
  ['money', '1.250,50', 1250.5],
  ['date', '16.10.2026', '2026-10-16'],
] as const)('a %s that could not be saved is there again at the next press', async (type, text, value) => {
  const { cell, button, save, enter, saved } = await pressed(type, null)
  // Only the first save fails. Nothing is typed at the second press, so the second equal value can
  // only come from the text that was kept.
  save.mockRejectedValueOnce(new ApiError(0, 'network', 'Keine Verbindung zum Server.'))
  await enter(text)
  button.element.click()
  await flushPromises()
  await cell.get('input').trigger('keydown', { key: 'Enter' })
  await flushPromises()
  expect(saved()).toEqual([value, value])
})

it.each([
  ['was refused', new ApiError(422, 'invalid', 'Gibt es hier nicht.'), false],
  ['found no line while its field went', new ApiError(0, 'network', 'Keine Verbindung.'), true],
])('offers a text for copying that %s', async (_case, failure, goes) => {
  const { cell, save, enter } = await pressed('text', null)
  // Unmounting inside the save makes the failure arrive when no cell is left to show it, so the
  // toast holds the only copy.
  save.mockImplementationOnce(async () => {
    if (goes) cell.unmount()
    throw failure
  })
  await enter('Zwei Platten verkratzt')
  expect(useToast().toasts.at(-1)).toMatchObject({ isOnlyCopy: true, action: { label: 'Kopieren' } })
})

// Text with a line break is saved as one string with the break intact. A single-line input would
// strip it, so these rows also need an editor with several lines.
it.each([
  ['k', null, 'Eiche'],
  ['k', '3,5 m Paneel\n2 Stk Tür', '4,5 m Paneel\n2 Stk Tür'],
  ['positions', null, '3,5 m Paneel\n2 Stk Tür'],
])('saves %s when the focus leaves, each line for itself', async (key, value, text) => {
  const { saved } = await pressed('text', value, '', { key })
  const field = document.activeElement as HTMLInputElement
  field.value = text
  field.dispatchEvent(new Event('input', { bubbles: true }))
  field.blur()
  await flushPromises()
  expect(saved()).toEqual([text])
})

it.each([
  ['text', 'Ahorn massiv', 'Ahorn massiv'],
  ['date', '16.10.2026', '2026-10-16'],
] as const)('saves a %s that is still being typed when the editor goes', async (type, text, value) => {
  const { cell, saved } = await pressed(type, null)
  await cell.get('input').setValue(text)
  // Taking away `editable` removes the editor without Enter or a blur by the user; the typed text
  // must still be saved.
  await cell.setProps({ editable: false })
  await flushPromises()
  expect(saved()).toEqual([value])
})

it.each([
  ['text', 'R 20', 'at a desk', []],
  ['date', '1.2.2026', 'at a desk', []],
  ['text', 'R 20', 'on a phone, which may end the app', ['R 20']],
  ['date', '1.2.2026', 'on a phone, which may end the app', ['2026-02-01']],
] as const)(
  'with the %s "%s" typed, a look at another window %s saves %j',
  async (type, text, where, values) => {
    const isPhone = where !== 'at a desk'
    // Every media query gets the same answer, which is what makes the cell take the device for a
    // phone or a desk.
    vi.spyOn(window, 'matchMedia').mockReturnValue({ matches: isPhone } as MediaQueryList)
    const { cell, saved, isOpen } = await pressed(type, null)
    await cell.get('input').setValue(text)
    // The field is still the active element then.
    for (const [event, bubbles] of [
      ['blur', false],
      ['focusout', true],
    ] as const)
      document.activeElement!.dispatchEvent(new FocusEvent(event, { bubbles }))
    await flushPromises()
    vi.restoreAllMocks()
    expect([saved(), isOpen()]).toEqual([values, !isPhone])
  },
)

// The empty choice saves null, and choosing "Holz" again only closes. Options are sought in the
// whole document, since the list need not lie inside the cell.
it.each([
  ['– leer –', [null]],
  ['Glas', ['Glas']],
  ['Holz', []],
])('closes on the choice "%s" and saves %j', async (label, values) => {
  const { saved, isOpen } = await pressed('select', 'Holz')
  const options = [...document.querySelectorAll<HTMLElement>('[role=option]')]
  options.find(({ textContent }) => textContent.includes(label))?.click()
  await flushPromises()
  expect([saved(), isOpen()]).toEqual([values, false])
})

// The press itself saves, with no editor between; null counts as not ticked and becomes true.
it.each([
  [true, false],
  [null, true],
])('turns a checkbox from %s to %s', async (value, next) => {
  expect((await pressed('checkbox', value)).saved()).toEqual([next])
})
