/*
 * Drives the mounted to-do sheet through its real input fields and checks what it shows, what it
 * emits on save and when it asks for notifications. open() stubs the requests for people and
 * absences and puts the sheet into the document, where the tests find fields by position: title,
 * due day, reminder day, time. A field added between these would shift them.
 */
import type { Todo } from '@vandrel/shared/wire/notes'
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { expect, it, onTestFinished, vi } from 'vitest'
import { nextTick } from 'vue'
import { absencesApi } from '@/api/tables/absencesApi'
import { api } from '@/api/tables/api'
import { iconPlugin } from '@/design/icons/iconPlugin'
import ESelect from '@/design/selects/ESelect.vue'
import TodoSheet from './TodoSheet.vue'

function open(todo: Todo | null, people: { id: string; name: string; role: string }[] = []) {
  vi.spyOn(api.forms, 'people').mockResolvedValue(people)
  vi.spyOn(absencesApi, 'today').mockResolvedValue({ items: [] })
  const sheet = mount(TodoSheet, {
    props: { todo },
    attachTo: document.body,
    global: { plugins: [iconPlugin, createPinia()], directives: { press: {} } },
  })
  // A sheet left in the document would put its fields in front of those of the next test.
  onTestFinished(() => sheet.unmount())
  return sheet
}

it('follows a colleague who moves the to-do, until the user changes something', async () => {
  const todo = { id: 'a', title: 'Leim bestellen', dueDate: '2026-12-29' } as Todo
  const sheet = open(todo)
  // The first change arrives while the form is untouched and is taken over.
  const moved = { ...todo, dueDate: '2027-01-20' }
  await sheet.setProps({ latest: moved })
  const [title, due] = document.querySelectorAll('input')
  expect(due!.value).toBe('20.01.2027')

  // Setting the value alone tells the component nothing; the input event does.
  title!.value = 'Leim bestellen, 5 kg'
  title!.dispatchEvent(new Event('input'))
  // This change comes too late: the title was edited, so the due day stays on the 20th.
  await sheet.setProps({ latest: { ...todo, dueDate: '2027-01-25' } })
  document.querySelector('form')!.dispatchEvent(new Event('submit', { cancelable: true }))
  await flushPromises()
  const input = { title: 'Leim bestellen, 5 kg', dueDate: '2027-01-20' }
  // The last argument is the state that the form took over last, not the newest one, so it shows
  // what the user's edit was based on.
  expect(sheet.emitted('save')).toMatchObject([[input, expect.any(Function), moved]])
})

it('takes a time that has passed today for tomorrow, and moves the reminder along with the due day', async () => {
  // Only Date is faked, so promises and timers run on as usual. It is 18:00 on 9 April.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-04-09T18:00') })
  onTestFinished(() => void vi.useRealTimers())
  open(null)
  const [, due, day, time] = document.querySelectorAll('input')
  // Types and then leaves the field, one after the other as a user would.
  async function type(field: HTMLInputElement, text: string) {
    field.value = text
    field.dispatchEvent(new Event('input'))
    field.dispatchEvent(new Event('blur'))
    await nextTick()
  }
  // 6:30 is over at 18:00, so the reminder falls on the 10th.
  await type(time!, '6:30')
  expect(day!.value).toBe('10.04.2027')
  // The reminder follows from the 10th to the new due day.
  await type(due!, '12.4.')
  expect(day!.value).toBe('12.04.2027')

  // A day chosen apart from the due day and still to come stays: the due day moves to the 13th,
  // the reminder remains on the 11th.
  await type(day!, '11.4.') // the day before
  await type(due!, '13.4.')
  expect([day!.value, time!.value]).toEqual(['11.04.2027', '06:30'])

  // The 8th lies before today, so this reminder is spent and joins the new due day.
  await type(day!, '8.4.2027') // has rung
  await type(due!, '14.4.')
  expect([day!.value, time!.value]).toEqual(['14.04.2027', '06:30'])

  // An overdue day is no use for a new reminder: 7:00 goes to tomorrow, not to the 8th.
  await type(due!, '8.4.2027') // overdue
  await type(day!, '')
  await type(time!, '7:00')
  expect(day!.value).toBe('10.04.2027')
})

it('says who is reminded of a to-do that is given to a colleague, and asks for notifications only for the own', () => {
  // 'default' means that the user has neither allowed nor refused notifications yet, the state in
  // which asking makes sense.
  const asked = { permission: 'default', requestPermission: vi.fn(async () => 'default') }
  vi.stubGlobal('Notification', asked)
  onTestFinished(() => void vi.unstubAllGlobals())
  function save(todo: Todo) {
    open(todo)
    // The first sheet stays mounted until the test ends, so the second one's form is the last in
    // the document.
    const form = [...document.querySelectorAll('form')].at(-1)!
    form.dispatchEvent(new Event('submit', { cancelable: true }))
  }
  const todo = { id: 'a', title: 'Fronten abholen', remindAt: '2027-04-09T06:00:00Z' } as Todo
  save({ ...todo, assigneeId: 'leyla', assigneeName: 'Leyla Demir' })
  expect(document.body.textContent).toContain('Zur Uhrzeit bekommt Leyla Demir eine Nachricht.')
  expect(asked.requestPermission).not.toHaveBeenCalled()
  // Without an assignee the to-do is the user's own.
  save(todo)
  expect(asked.requestPermission).toHaveBeenCalledOnce()
})

it('offers nobody who only reads, and could never tick it off', async () => {
  const people = [
    { id: 'leyla', name: 'Leyla Demir', role: 'admin' },
    { id: 'sabine', name: 'Sabine Ott', role: 'guest' },
  ]
  const sheet = open(null, people)
  await flushPromises()
  const [, who] = sheet.findAllComponents(ESelect)
  // The list must match in length too, so the guest may not follow Leyla.
  expect(who!.props('options')).toMatchObject([{ value: 'leyla' }])
})
