/*
 * Takes workflows through the browser from first draft to finished run: built from a sentence or a
 * template, tried, switched on, edited while a colleague edits too, and set off by a document that
 * comes in. The first two tests answer `/api/workflows/generate` themselves, while the saved
 * workflows are kept by the server. Where a test makes a workflow and switches it on, a trial run
 * comes first. `apiAs` gives a second way to the same data, past the open page, which is how the
 * page gets out of date on purpose.
 */
import { sampleInvoice } from '@vandrel/local-server/testing/sampleInvoice'
import type { WorkflowDraft } from '@vandrel/shared/wire/workflows'
import type { Page, Route } from '@playwright/test'
import { expect, test } from '../testing/fixtures'
import { loseAnswer } from '../testing/loseAnswer'

const SENTENCE = 'Rechnungen über 5.000 € gehen erst an mich'

/**
 * `as const` keeps 'amountGross' and 'gt' as literal types, which would otherwise widen to
 * `string`.
 */
const over = (value: number) => [{ field: 'amountGross', op: 'gt', value }] as const

/** What the local server can't make of the sentence, for want of a language model. */
const draft: WorkflowDraft = {
  name: 'Große Rechnungen zuerst zu mir',
  explanation: 'Rechnungen über 5.000 € gebe ich Dir zur Freigabe, die anderen lege ich gleich ab.',
  definition: {
    trigger: { event: 'document.filed', docType: 'rechnung' },
    steps: [{ kind: 'approval', label: 'Miriam', role: 'owner', when: over(5000) }],
  },
}

/**
 * `exact` applies to string names alone: 'Neu' doesn't find 'Neu bauen'. A pattern is matched as
 * it stands, so callers anchor it with `^` where the start of the name counts.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true })

// One draft goes through stages that build on each other: made with 5000, rebuilt with 300 while
// saving fails, relabelled in an open step, switched on. The saved workflow must show 300 at the
// end, so the change that was refused has to reach the server with a later save.
test('a sentence becomes a diagram, which is refined, tried and switched on', async ({ page, signIn }) => {
  await page.route('**/api/workflows/generate', async (route) => {
    const { prompt } = route.request().postDataJSON()
    // The page sends a wish for a change inside the prompt, after 'Änderung: '. The bare sentence
    // lacks that text and gives 5000; once 'Grenze bei 300 €' is typed in, the same handler gives
    // 300.
    const limit = prompt.includes('Änderung: Grenze bei 300 €') ? 300 : 5000
    // A copy with a new `when`, so that `draft` itself stays at 5000 and the label 'Miriam' is the
    // same in both answers.
    const steps = [{ ...draft.definition.steps[0], when: over(limit) }]
    await route.fulfill({ json: { ...draft, definition: { ...draft.definition, steps } } })
  })
  await signIn('owner', '/ablaeufe')
  await button(page, 'Neu').click()
  const request = page.getByRole('textbox', { name: 'Beschreibung des Ablaufs' })
  await expect(request).toBeFocused()
  await request.fill(SENTENCE)
  await button(page, 'Ablauf bauen').click()

  const card = page.getByRole('region', { name: 'Neuer Ablauf (Entwurf)' })
  // An array makes `toHaveText` check the number and the order of the items too: one trigger, then
  // one step.
  await expect(card.getByRole('list', { name: 'Ablauf in Schritten' }).getByRole('listitem')).toHaveText([
    /Wenn: Rechnung wird abgelegt/,
    /> 5\.000 €\s*Freigabe: Miriam/,
  ])
  // `first()` because a click on a name that fits several buttons would be an error.
  await button(page, 'Probelauf').first().click()
  await expect(card.getByRole('status')).toContainText('Probelauf mit den letzten 20 Rechnungen')

  // The refused save must not cost the new limit: what is shown is what gets switched on.
  await button(page, 'Anpassen').click()
  await page.getByRole('textbox', { name: 'Was soll anders sein?' }).fill('Grenze bei 300 €')
  const refuseSave = (route: Route) =>
    route.request().method() === 'PATCH' ? route.abort() : route.fallback()
  await page.route('**/api/workflows/*', refuseSave)
  await button(page, 'Neu bauen').click()
  // The rebuilt draft is shown although it couldn't be saved, and the alert says so. Both have to
  // hold at once.
  await expect(card).toContainText('> 300 €')
  await expect(page.getByRole('alert')).toBeVisible()
  // Takes away just this handler. From here on a PATCH gets through, which the trial run and the
  // switching on below depend on.
  await page.unroute('**/api/workflows/*', refuseSave)
  // What stands in an open step counts, too.
  await card.getByRole('button', { name: 'Schritt bearbeiten: Freigabe: Miriam' }).click()
  await card.getByRole('textbox', { name: 'Beschriftung' }).fill('Miriam persönlich')
  await card.getByRole('button', { name: 'Probelauf' }).click()
  // An earlier result with plain 'Miriam' may still be there. Filtering by the new label waits for
  // the run that used the unsaved text.
  await expect(card.getByRole('status').filter({ hasText: 'Miriam persönlich' })).toBeVisible()
  await button(page, 'Aktivieren').click()

  // Once active, the workflow is no draft any more: the card goes, and the entry in the list takes
  // its place.
  await expect(card).toBeHidden()
  await expect(page.getByRole('switch', { name: `Ablauf ${draft.name} aktiv` })).toBeChecked()
  await button(page, new RegExp(`^${draft.name}`)).click()
  await expect(page.getByRole('list', { name: 'Ablauf in Schritten' })).toContainText('> 300 €')
})

test('one that starts by the clock stands under "Zeitplan" as soon as it is made', async ({
  page,
  signIn,
}) => {
  const name = 'Montags die Absaugung leeren'
  const trigger = { event: 'schedule', cadence: { kind: 'weekly', weekday: 1, time: '08:00' } }
  const steps = [{ kind: 'notify', label: 'Werkstatt', role: 'everyone' }]
  // Has to be in place before 'Ablauf bauen' is clicked, or the request would go to the server.
  await page.route('**/api/workflows/generate', (route) =>
    route.fulfill({ json: { name, explanation: '', definition: { trigger, steps } } }),
  )
  await signIn('owner', '/automationen')
  await page.getByRole('radio', { name: 'Abläufe' }).click()
  await page.getByRole('textbox', { name: 'Beschreibung des Ablaufs' }).fill(name)
  await button(page, 'Ablauf bauen').click()
  await button(page, 'Probelauf').first().click() // it is kept for that, switched off
  await expect(page.getByRole('switch', { name: `Ablauf ${name} aktiv` })).toBeVisible()
  await page.getByRole('radio', { name: 'Zeitplan' }).click()
  // `exact` matters: the switch under 'Abläufe' is called 'Ablauf … aktiv' and contains the same
  // name, so a loose match could find that one. The page isn't loaded anew in between, so the
  // schedule has to learn of the workflow by itself.
  await expect(page.getByRole('switch', { name, exact: true })).toBeVisible()
})

test('a template is changed, tried, switched on, and does its work when a paper comes', async ({
  page,
  signIn,
}) => {
  await signIn('owner', '/automationen?filter=ablaeufe')
  const name = 'Rechnungen über 5.000 € freigeben'
  await button(page, `${name} übernehmen`).click()
  // Found by the switch it holds, not by its text, because the label of its step changes during
  // the test. The dot in '5.000' stands for any character in the pattern, which includes the dot.
  const workflow = page
    .getByRole('listitem')
    .filter({ has: page.getByRole('switch', { name: new RegExp(name) }) })
  const isOn = workflow.getByRole('switch')

  // `check()` would fail here, since it demands that the switch is on afterwards, and it has to
  // stay off. `force` skips the checks on whether the element can be clicked.
  await isOn.click({ force: true })
  await expect(page.getByText('Mach erst einen Probelauf, dann schalte den Ablauf ein.')).toBeVisible()
  await expect(isOn).not.toBeChecked()

  await button(page, /^Schritt bearbeiten: Freigabe/).click()
  const editor = page.getByRole('form', { name: 'Schritt bearbeiten: Freigabe' })
  // An empty label must be turned down with the form still open, because the next `fill` goes into
  // the same form.
  await editor.getByRole('textbox', { name: 'Beschriftung' }).fill('')
  await button(page, 'Übernehmen').click()
  await expect(editor.getByRole('alert')).toHaveText('Bitte gib dem Schritt eine Beschriftung.')
  await editor.getByRole('textbox', { name: 'Beschriftung' }).fill('Miriam schaut drauf')
  await button(page, /^Rechnungsfreigabe/).click() // opening another workflow would close the step
  await button(page, 'Hierbleiben').click()
  // The text isn't typed again, so what Enter saves is what outlived the question about leaving.
  await editor.getByRole('textbox', { name: 'Beschriftung' }).press('Enter')
  await expect(workflow).toContainText('Freigabe: Miriam schaut drauf')
  // After saving, the focus goes back to the step's button, which by then bears the new label.
  await expect(button(page, 'Schritt bearbeiten: Freigabe: Miriam schaut drauf')).toBeFocused()

  await button(page, 'Probelauf').click()
  // The firm's own bills are above the limit, too, but nobody has to approve those.
  await expect(workflow.getByRole('status')).toContainText('keines passt zu diesem Ablauf')
  // The same click as before now works. A trial run that found no fitting document is enough.
  await isOn.click({ force: true })
  await expect(page.getByText(`„${name}“ ist jetzt aktiv.`)).toBeVisible()

  await page.goto('/erfassen')
  // The wait starts before the click; the other way round, the event could be over before anyone
  // listens.
  const [chooser] = await Promise.all([
    page.waitForEvent('filechooser'),
    button(page, 'Datei wählen').click(),
  ])
  // Lifts the sum from 119 to 8900, above the 5000 of the template, so that an approval is due.
  // With a string, `replace` changes the first occurrence only.
  const invoice = sampleInvoice.replace('119.00', '8900.00')
  await chooser.setFiles({ name: 'r17.xml', mimeType: 'application/xml', buffer: Buffer.from(invoice) })
  // Waits until the paper is filed, for the next `goto` leaves the page.
  await expect(page.getByRole('article', { name: 'r17.xml' })).toContainText('Abgelegt')

  await page.goto('/heute')
  await button(page, /^Alle anzeigen/).click()
  const task = page.getByRole('listitem').filter({ hasText: `Ablauf „${name}“` })
  await expect(task).toContainText('Glas Mayr R-17 freigeben')
  await task.getByRole('button', { name: 'Freigeben', exact: true }).click()
  await expect(page.getByText('Freigegeben.')).toBeVisible() // a new page ends what is under way

  await page.goto('/automationen?filter=ablaeufe')
  await button(page, new RegExp(`^${name}`)).click()
  await button(page, /^Glas Mayr R-17/).click()
  // Two different things stand side by side: the label typed in above, and the name of the person
  // who approved.
  await expect(page.getByRole('list', { name: 'Schritte des Laufs' })).toContainText(
    'Freigabe Miriam schaut drauf: freigegeben von Miriam Kessler',
  )
})

// Three rounds on one workflow, each with the step editor opened before the colleague saves: she
// changes another step, the same step, and then the position of the step. Only the second may lead
// to a question.
test('a colleague’s steps stay, and the same one is replaced only on a yes', async ({
  page,
  signIn,
  apiAs,
}) => {
  await signIn('owner', '/automationen?filter=ablaeufe')
  const colleague = await apiAs('admin')
  // Takes the first workflow in the list. The rounds below need it to have three steps, the first
  // being 'Chefin' and the last having no label, hence the `undefined` in the expected lists.
  const [{ id, name }] = await (await colleague.get('/api/workflows')).json()
  const stored = async () => (await (await colleague.get(`/api/workflows/${id}`)).json()).definition
  const labels = async () => (await stored()).steps.map((step: { label?: string }) => step.label)
  // Reads the stored definition anew before it sends the whole of it back, so the colleague's
  // change doesn't undo what the user saved before.
  const relabel = async (at: number, label: string) => {
    const definition = await stored()
    definition.steps[at].label = label
    await expect(await colleague.patch(`/api/workflows/${id}`, { data: { definition } })).toBeOK()
  }
  const label = page.getByRole('textbox', { name: 'Beschriftung' })

  await button(page, new RegExp(`^${name}`)).click()
  await button(page, /^Schritt bearbeiten: Freigabe: Chefin/).click()
  await relabel(1, 'Buchhaltung')
  await label.fill('Miriam')
  await loseAnswer(page, `**/api/workflows/${id}`, 'PATCH')
  await label.press('Enter')
  // The save arrived although its answer didn't. 'Buchhaltung' shows that the page's older copy of
  // the second step didn't overwrite hers.
  await expect.poll(labels).toEqual(['Miriam', 'Buchhaltung', undefined])
  await expect(button(page, 'Übernehmen')).toBeEnabled()
  await label.press('Enter') // it is the user's own step that stands there now
  await expect(label).toBeHidden()
  expect(await labels()).toEqual(['Miriam', 'Buchhaltung', undefined])

  await button(page, /^Schritt bearbeiten: Freigabe: Miriam/).click()
  await relabel(0, 'Leyla')
  await label.fill('Miriam Kessler')
  // Switching the workflow is a save of its own, and its answer brings the page up to date while
  // the editor keeps the typed text.
  await page.getByRole('switch', { name: `Ablauf ${name} aktiv` }).click({ force: true })
  await expect(button(page, /^Schritt bearbeiten: Freigabe: Leyla/)).toBeVisible() // the answer brings her step
  await label.press('Enter')
  const question = page.getByRole('dialog', { name: 'Den Schritt hat schon jemand geändert' })
  // Cancelling changes neither side: the text stays in the field, and her label stays on the
  // server.
  await question.getByRole('button', { name: 'Abbrechen' }).click()
  await expect(label).toHaveValue('Miriam Kessler')
  expect(await labels()).toContain('Leyla')
  await label.press('Enter')
  await question.getByRole('button', { name: 'Ja, meine speichern' }).click()
  await expect(label).toBeHidden()
  expect(await labels()).toEqual(['Miriam Kessler', 'Buchhaltung', undefined])

  await button(page, /^Schritt bearbeiten: Freigabe: Miriam Kessler/).click()
  await label.fill('Miriam')
  const definition = await stored()
  // Moves the step being edited from place 0 to place 1. Saving by position would overwrite
  // 'Rechnung da'; the step itself is unchanged, so no question comes.
  definition.steps.unshift({ kind: 'notify', role: 'buchhaltung', label: 'Rechnung da' })
  await expect(await colleague.patch(`/api/workflows/${id}`, { data: { definition } })).toBeOK()
  await page.getByRole('switch', { name: `Ablauf ${name} aktiv` }).click({ force: true })
  await expect(button(page, /^Schritt bearbeiten: Dann: Rechnung da/)).toBeVisible()
  await label.press('Enter')
  await expect(label).toBeHidden()
  expect(await labels()).toEqual(['Rechnung da', 'Miriam', 'Buchhaltung', undefined])
})

test('a workflow that has run since the list was loaded doesn’t say that it never has', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs('owner')
  const steps = [{ kind: 'tag', tag: 'gesehen' }]
  const definition = { trigger: { event: 'document.received' }, conditions: [], steps }
  const data = { name: 'Neues markieren', description: '', enabled: false, definition }
  const { id } = await (await api.post('/api/workflows', { data })).json()
  // The trial run isn't counted as a run: `runs` is expected to be 1 after the upload.
  await expect(await api.post(`/api/workflows/${id}/test`)).toBeOK()
  await expect(await api.patch(`/api/workflows/${id}`, { data: { enabled: true } })).toBeOK()
  await signIn('owner', '/ablaeufe')
  const workflow = page.getByRole('button', { name: /^Neues markieren/ })
  // The list must be there before the document is uploaded, or it would already know of the run
  // and prove nothing.
  await expect(workflow).toBeVisible()

  const file = { name: 'brief.txt', mimeType: 'text/plain', buffer: Buffer.from('Guten Tag') }
  // Goes past the page, which therefore has no upload of its own to make it look again.
  await expect(await api.post('/api/documents', { multipart: { file } })).toBeOK()
  const runs = async () => (await (await api.get(`/api/workflows/${id}`)).json()).runs
  await expect.poll(runs).toBe(1)
  await workflow.click()
  await expect(page.getByText(/^1 Lauf · zuletzt/)).toBeVisible()
})
