/*
 * Lets two people write to the same thing, one on the page and one through the API after the page
 * has loaded. Long texts must end up holding both changes, even when the answer to the first save
 * is lost. Short fields and settings take the later value, but the page must tell what stood there
 * before. The helpers writeBoth and the two saveOver functions each run one such collision, and
 * the tests lead them to different screens.
 */
import { expect, test } from '../testing/fixtures'

test('a text that was changed elsewhere since it was opened holds both, also after a lost answer', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs()
  const input = { kind: 'text', key: 'ort', label: 'Ort', required: true }
  const action = {
    title: 'Leimvorrat',
    description: 'Vorrat',
    icon: 'box',
    category: 'eigene',
    offline: false,
  }
  // Starts without inputs, so that the input which the other side adds later can be told apart
  // from the page's own state.
  const made = await api.post('/api/actions', {
    data: { ...action, schedulable: false, shared: false, prompt: 'Zähl den Leim.', inputs: [] },
  })
  const detail = await made.json()
  const folders: { id: string; name: string }[] = await (await api.get('/api/folders')).json()
  const folder = folders.find(({ name }) => name === 'Lieferscheine')!

  // The page must already show the text when this is called. It saves the other side's line first,
  // then the page's own from its older state, and returns what the server holds in the end.
  async function writeBoth(path: string, field: string, label: string, theirs: object) {
    const box = page.getByRole('textbox', { name: label })
    const before = await box.inputValue()
    // An action is replaced as a whole by PUT, which is why its caller passes the full detail as
    // theirs. A folder is patched, so there the one field is enough.
    const method = field === 'prompt' ? 'PUT' : 'PATCH'
    const answer = await api.fetch(path, {
      method,
      data: { ...theirs, [field]: `${before}\nAuch in {ort}.` },
    })
    expect(answer.ok()).toBe(true)

    let isLost = false
    await page.route(`**${path}`, async (route) => {
      // Only the first save is caught; reads and later saves go on as usual. fetch lets the
      // request reach the server, and abort then keeps the answer from the page.
      if (isLost || route.request().method() !== method) return route.fallback()
      isLost = true
      await route.fetch()
      await route.abort()
    })
    await box.fill(`${before}\nNur Holzleim.`)
    await page.getByRole('button', { name: 'Speichern' }).click()
    await expect(page.getByText('inzwischen auch geändert').first()).toBeVisible()
    await expect(page.getByText('Keine Verbindung').first()).toBeVisible()
    // Edits what the box holds now instead of a fixed text, so anything the page has merged in
    // meanwhile is kept.
    await box.fill((await box.inputValue()).replace('Holzleim', 'Weißleim'))
    await page.getByRole('button', { name: 'Speichern' }).click()
    const saved = async () => (await api.get(path)).json()
    // For the action this gives "Zähl den Leim.", "Nur Weißleim." and "Auch in {ort}.", one line
    // each. The own line comes before the other's, and neither the earlier Holzleim nor a doubled
    // line may remain.
    const both = `${before}\nNur Weißleim.\nAuch in {ort}.`
    await expect.poll(async () => (await saved())[field]).toBe(both)
    return saved()
  }

  await signIn('owner', `/aktionen/${detail.id}?bearbeiten=1`)
  const saved = await writeBoth(`/api/actions/${detail.id}`, 'prompt', 'Auftrag', {
    ...detail,
    inputs: [input],
  })
  // The input came with the other side's save. It must survive the page's save, since the merged
  // text still refers to {ort}.
  expect(saved.inputs).toMatchObject([input])

  await page.goto('/ablage')
  const tree = page.getByRole('navigation', { name: 'Ordner', exact: true })
  // The button's name may carry a number after the folder's name, so both "Lieferscheine" and
  // "Lieferscheine 3" fit. The pointer rests on it before the button for its actions is pressed.
  await tree.getByRole('button', { name: /^Lieferscheine( \d.*)?$/ }).hover()
  await tree.getByRole('button', { name: 'Ordner „Lieferscheine“: Aktionen' }).click()
  await page.getByRole('menuitem', { name: /^Bearbeiten/ }).click()
  await writeBoth(`/api/folders/${folder.id}`, 'description', 'Beschreibung (optional)', {})
})

test('who saves over what a colleague has entered meanwhile is told what it was', async ({
  page,
  signIn,
  apiAs,
}) => {
  const api = await apiAs()
  const [rule] = await (await api.get('/api/mail/rules')).json()
  const profile = { name: 'Einkauf', face: 'a', color: '#FFCC00', greeting: '', instructions: '', tools: [] }
  const knowHow = await (await api.post('/api/pendros', { data: { ...profile, isDefault: false } })).json()
  await signIn('owner', '/einstellungen/firma')

  async function saveOver(label: string, path: string, theirs: object, value: string) {
    const field = page.getByRole('textbox', { name: label })
    // Waits until the field has a value. If the other side saved before the form was loaded, the
    // page would start from the new value and there would be no collision.
    await expect(field).toHaveValue(/./)
    expect((await api.patch(path, { data: theirs })).ok()).toBe(true)
    // The same text goes into all three fields; it only has to differ from what the other side
    // entered.
    await field.fill('0221 1')
    await page.getByRole('button', { name: 'Speichern' }).click()
    await expect(page.getByText(`Inzwischen stand hier „${value}“.`).first()).toBeVisible()
  }
  await saveOver('Telefon', '/api/settings/company', { phone: '0221 999' }, '0221 999')

  await page.goto('/einstellungen/microsoft')
  await page.getByRole('listitem').filter({ hasText: rule.name }).getByLabel('Bearbeiten').click()
  const changedRule = { ...rule, subjectContains: 'Gutschrift' }
  await saveOver('Betreff enthält', `/api/mail/rules/${rule.id}`, changedRule, 'Gutschrift')

  await page.goto('/einstellungen/pendro')
  await page.getByRole('listitem').filter({ hasText: 'Einkauf' }).getByText('Anpassen').click()
  await saveOver('Fachgebiet', `/api/pendros/${knowHow.id}`, { name: 'Bestellwesen' }, 'Bestellwesen')
})

test('who saves settings over those of a second admin is told what they were', async ({
  page,
  signIn,
  apiAs,
}) => {
  const admin = await apiAs('admin')
  // Here the own value is typed first and the other admin saves while it is still unsent. The
  // expected words come with their quotation marks, as the page shows them.
  async function saveOver(label: string, value: string, path: string, theirs: object, told: string) {
    await page.getByLabel(label).fill(value)
    await expect(await admin.put(path, { data: theirs })).toBeOK()
    await page.getByRole('button', { name: 'Speichern' }).first().click()
    await expect(page.getByText(`Inzwischen stand hier ${told}.`)).toBeVisible()
  }

  await signIn('owner', '/einstellungen/steuerberater')
  const numbers = { advisorNumber: 1112223, clientNumber: 10777, chart: 'SKR03', fiscalYearStart: 1 }
  await saveOver('Beraternummer', '8888888', '/api/datev/settings', numbers, '„1112223“')

  await page.goto('/bank')
  await page.getByRole('button', { name: 'Bank-Einstellungen' }).click()
  const settings = { fourEyesAbove: 500, datevAccount: null }
  // The owner types 5.000 with a German thousands point, while the hint must name the other
  // admin's 500.
  await saveOver('Vier-Augen-Prinzip', '5.000', '/api/bank/settings', settings, '„500“')

  await page.goto('/einstellungen/ki-abo')
  await saveOver('Kontingent je Person', '9', '/api/settings/ai-plan', { defaultPersonEur: 7 }, '„7“')
})
