/*
 * Mounts the form renderer with small schemas and checks what it shows and what it emits. The draw
 * helper hands the values over as a fixed prop, and changes() lists the emitted ones, so a test in
 * which an edit has to stay must set modelValue itself. Where the result depends on the day, the
 * clock is faked.
 */
import { makeFormField, type FormField, type FormValues } from '@vandrel/shared'
import { mount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { iconPlugin } from '@/design/icons/iconPlugin'
import FormRenderer from './FormRenderer.vue'

const row = makeFormField('was', 'Was', 'text')
const rowsField = (maxRows?: number) => makeFormField('zeilen', 'Zeilen', 'rows', { columns: [row], maxRows })

function draw(fields: FormField[], modelValue: FormValues, props: object = {}) {
  const wrapper = mount(FormRenderer, {
    props: { schema: { title: 'Probe', fields }, modelValue, ...props },
    global: { plugins: [createPinia(), iconPlugin], directives: { press: {} } },
  })
  // Finds a button by a part of its text or aria-label, so "Zeile" alone matches adding a row as
  // well as removing one.
  const button = (name: string) =>
    wrapper.findAll('button').find((one) => `${one.text()} ${one.attributes('aria-label')}`.includes(name))
  return { wrapper, button, changes: () => wrapper.emitted('update:modelValue')?.map(([values]) => values) }
}

// A form that allows 80 rows still gets no more at 50, so the renderer has a ceiling of its own;
// without a limit, 49 rows leave room for another.
it.each([
  [20, 20, false],
  [20, 19, true],
  [80, 50, false],
  [undefined, 49, true],
])('with at most %s rows and %i there, offers another: %s', (maxRows, count, isOffered) => {
  const zeilen = Array.from({ length: count }, () => ({ was: 'x' }))
  expect(!!draw([rowsField(maxRows)], { zeilen }).button('Zeile hinzufügen')).toBe(isOffered)
})

it('leaves an empty row in place of the last one, and changes nothing it was given', async () => {
  const given = { zeilen: [{ was: 'Leim' }], rest: 1 }
  const { button, changes } = draw([rowsField()], given)
  await button('Zeile 1 entfernen')!.trigger('click')
  expect(changes()).toEqual([{ zeilen: [{ was: '' }], rest: 1 }])
  expect(given.zeilen).toEqual([{ was: 'Leim' }])
})

it('says at once that a total counts none of what was typed in a row: the customer signs it', async () => {
  const hours = makeFormField('dauer', 'Stunden', 'number', { required: true })
  const rows = makeFormField('stunden', 'Stunden', 'rows', { columns: [hours] })
  // "7,5 h" passes as a number, and the empty entry has no message yet although it is required.
  // The one alert belongs to "7:30" in the third input, and it hides while that input has the
  // focus.
  const { wrapper } = draw([rows], { stunden: [{ dauer: '7,5 h' }, { dauer: '' }, { dauer: '7:30' }] })
  expect(wrapper.findAll('[role=alert]').map((one) => one.text())).toEqual(['Das ist keine gültige Zahl.'])
  await wrapper.findAll('input')[2]!.trigger('focus') // still typing
  expect(wrapper.find('[role=alert]').exists()).toBe(false)
})

it('keeps each field that a browser fills in at once', () => {
  const fields = ['name', 'strasse', 'ort'].map((key) => makeFormField(key, key, 'text'))
  const { wrapper, changes } = draw(fields, { rest: 1 })
  // The inputs are set without waiting and modelValue never follows, so each change has to build
  // on the one before it; built on the prop, the last event would hold only "ort" and rest.
  for (const input of wrapper.findAll('input')) void input.setValue('x')
  expect(changes()?.at(-1)).toEqual({ name: 'x', strasse: 'x', ort: 'x', rest: 1 })
})

it('counts the working days of a range that no other field counts, as the server does if it has', async () => {
  const range = makeFormField('zeitraum', 'Zeitraum', 'daterange')
  // Three weeks from a Monday have 15 weekdays. Christmas Day and New Year's Day both fall on a
  // Friday, which leaves 13; the server's count for Bavaria also drops 6 January.
  const values = { zeitraum: { from: '2026-12-21', to: '2027-01-08' } }
  const { wrapper } = draw([range], values)
  expect(wrapper.text()).toContain('13 Arbeitstage (Feiertage geprüft)')
  await wrapper.setProps({
    serverWorkdays: { '2026-12-21|2027-01-08': { workdays: 12, stateName: 'Bayern' } },
  })
  expect(wrapper.text()).toContain('12 Arbeitstage (Feiertage Bayern)')

  // Once a computed field shows the count, the range must not show it a second time.
  const days = makeFormField('tage', 'Tage', 'number', { computed: 'workdays(zeitraum)' })
  expect(
    draw([range, days], values)
      .wrapper.text()
      .match(/Arbeitstage/g),
  ).toHaveLength(1)
})

// Today is 29 December 2026. Beside a check done the day before, "28.12." means a year later;
// "15.3." is the next 15 March from today, whether the other date lies in 2021 or in 2030.
it.each([
  ['Geprüft am', '2026-12-28', '28.12.', '2027-12-28'],
  ['Gekauft am', '2021-05-04', '15.3.', '2027-03-15'],
  ['Garantie bis', '2030-05-01', '15.3.', '2027-03-15'],
])('beside "%s" %s, takes a next check on %s for %s', async (label, am, typed, neu) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-29T10:00') })
  const fields = [makeFormField('am', label, 'date'), makeFormField('neu', 'Nächste Prüfung', 'date')]
  const { wrapper, changes } = draw(fields, { am })
  const next = wrapper.findAll('input')[1]!
  await next.setValue(typed)
  await next.trigger('change')
  await next.trigger('blur')
  vi.useRealTimers()
  expect(changes()?.at(-1)).toEqual({ am, neu })
})

it('says that a signature stands under something else, until it is signed anew', async () => {
  const [customer, builder] = ['kunde', 'bau'].map((key) => makeFormField(key, key, 'signature'))
  const { wrapper, changes } = draw([row, customer!, builder!], { was: '2 Stunden', kunde: 'Ott', bau: '' })
  // Feeds the last emitted values back in, as v-model would. Input 0 is the work, 1 the customer's
  // signature, 2 the builder's.
  const type = async (at: number, text: string) => {
    await wrapper.findAll('input')[at]!.setValue(text)
    await wrapper.setProps({ modelValue: changes()!.at(-1) })
  }
  const warned = () => wrapper.text().match(/Nach dieser Unterschrift wurde etwas geändert/g)?.length ?? 0
  await type(1, 'Otto')
  expect(warned()).toBe(0)
  await type(0, '9 Stunden')
  // One warning and not two, for the builder hasn't signed.
  expect(warned()).toBe(1)
  await type(0, '2 Stunden') // a slip
  expect(warned()).toBe(0)
  await type(0, '9 Stunden')
  // The outdated keys have to outlive the renderer: a new one gets only "9 Stunden" and can't know
  // that "2 Stunden" was signed.
  const outdated = wrapper.emitted('update:outdated')!.at(-1)![0]
  const reopened = draw([row, customer!], { was: '9 Stunden', kunde: 'Otto' }, { outdated }).wrapper
  expect(reopened.text()).toContain('Nach dieser Unterschrift wurde etwas geändert')
  await type(1, 'Ott')
  expect(warned()).toBe(0)
})

it('can’t be changed when it is only shown, and draws nothing for an unknown kind', () => {
  const fields = [rowsField(), { ...row, type: 'hologramm' as never }]
  const { wrapper, button } = draw(fields, { zeilen: [{ was: 'x' }] }, { readonly: true })
  expect(wrapper.get('fieldset').attributes('disabled')).toBeDefined()
  expect([button('Zeile'), wrapper.findAll('input').length]).toEqual([undefined, 1])
})

it.each([
  makeFormField('projekt', 'Baustelle', 'text'),
  makeFormField('objekt', 'Objekt', 'text'), // a cleaner's proof of work
])('offers the projects by any of their words, and says when none is called what was typed', async (site) => {
  const projects = ['Dach Kita Sonnenhang', 'Dachsanierung Bergmann', 'Gartenstraße 12']
  const { wrapper } = draw([site], { [site.key]: 'kita' }, { known: { [site.key]: projects } })
  expect(wrapper.text()).toContain('So heißt kein laufendes Projekt.')
  await wrapper.get('[role=combobox]').trigger('click')
  expect([...document.querySelectorAll('[role=option]')].map((one) => one.textContent?.trim())).toEqual([
    projects[0],
  ])
  // Other capitals, a space at the end, an addition after a comma and a shortened street name
  // still count as the known project.
  for (const typed of [
    projects[0],
    'dach kita sonnenhang ',
    'Dach Kita Sonnenhang, Gauben',
    'gartenstr. 12, DG',
  ]) {
    await wrapper.setProps({ modelValue: { [site.key]: typed } })
    expect(wrapper.text()).not.toContain('So heißt')
  }
})
