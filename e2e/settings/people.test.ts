/*
 * Tests who belongs to the firm and what they may do: invitations, roles, groups, the end of an
 * access, handing over, emergency access. Page helpers find cards, rows and sheets by their names,
 * while API clients play the colleague who changes something behind the page's back. Many steps
 * depend on timing, so requests are delayed, dropped or refused for a moment, and the page must
 * afterwards agree with the server. Names and roles come from demoPeople, and a change made early
 * in a test is what its later steps start from.
 */
import { demoPassword, demoPeople } from '@vandrel/local-server'
import type { FirmMember, PeopleGroup } from '@vandrel/shared/wire/people'
import type { Page } from '@playwright/test'
import { comeBack } from '../testing/comeBack'
import { expect, test } from '../testing/fixtures'
import { loseAnswer } from '../testing/loseAnswer'

const TEAM = '/einstellungen/team'
const { admin, guest, member, owner } = demoPeople

const toast = (page: Page, text: string) => page.getByRole('status').filter({ hasText: text })
const card = (page: Page, name: string | RegExp) => page.getByRole('region', { name })
/**
 * Looks inside the team card alone, as the same person can also turn up in other lists on the
 * page, such as the members of a group.
 */
const rowOf = (page: Page, name: string) =>
  card(page, /^Im Team/)
    .getByRole('listitem')
    .filter({ hasText: name })
const sheet = (page: Page, name: string) => page.getByRole('dialog', { name })

/**
 * Waits for the number of folders before handing the sheet back, so that callers don't work on one
 * whose content is still on its way.
 */
async function openPerson(page: Page, name: string) {
  await page.getByRole('button', { name: `Details zu ${name}` }).click()
  await expect(sheet(page, name)).toContainText(/Sieht \d+ Ordner/)
  return sheet(page, name)
}

test('someone is invited by link, accepts, and gets another role', async ({ page, signIn, browser }) => {
  await signIn('owner', TEAM)
  const invite = card(page, 'Jemanden einladen')
  // The domain has no dot, so the address is refused before an invitation comes into being.
  await invite.getByLabel('E-Mail-Adresse').fill('nora@example')
  await invite.getByRole('button', { name: 'Einladung erstellen' }).click()
  await expect(invite).toContainText('Das sieht nicht wie eine E-Mail-Adresse aus.')
  await invite.getByLabel('E-Mail-Adresse').fill('nora@maler.example')
  // A day that can't be read must not become an access for ever.
  await invite.getByLabel('Zugang bis').fill('31.02.2030')
  await invite.getByRole('button', { name: 'Einladung erstellen' }).click()
  await expect(invite.getByLabel('Zugang bis')).toHaveAttribute('aria-invalid', 'true')
  await expect(invite.getByLabel('Einladungs-Link')).toHaveCount(0)
  await invite.getByLabel('Zugang bis').fill('')
  await invite.getByRole('button', { name: 'Einladung erstellen' }).click()
  await expect(toast(page, 'ein Mailserver ist noch nicht eingerichtet')).toBeVisible()
  const link = await invite.getByLabel('Einladungs-Link').inputValue()
  await expect(card(page, 'Offene Einladungen')).toContainText('nora@maler.example')

  // A context without the owner's session, since the link has to work for somebody who isn't
  // signed in.
  const device = await browser.newContext()
  const nora = await device.newPage()
  await nora.goto(link)
  await nora.getByLabel('Dein Name').fill('Nora Lang')
  await nora.getByLabel('Neues Passwort').fill('Rauhfaser-1984')
  await nora.getByRole('button', { name: 'Einladung annehmen' }).click()
  await expect(nora.locator('#main')).toBeVisible()
  await device.close()

  await page.reload()
  await expect(card(page, 'Offene Einladungen')).not.toContainText('nora@maler.example')
  await expect(card(page, 'Postausgang')).toContainText('Einladung an nora@maler.example')
  const role = rowOf(page, 'Nora Lang').getByRole('combobox')
  const choose = async (name: string) => {
    await role.click()
    await page.getByRole('option', { name }).click()
  }
  // Fails the first change and lets later ones through. The role has to fall back to the stored
  // one, or the page would show an administrator whom the server doesn't know; the second choice
  // then succeeds.
  await page.route('**/api/members/*', (route) => route.fulfill({ status: 500 }), { times: 1 })
  await choose('Admin')
  await expect(page.getByText('Auf dem Server ist etwas schiefgelaufen.')).toBeVisible()
  await expect(role).toHaveText('Mitarbeiter')
  await choose('Admin')
  await expect(
    toast(page, 'Nora Lang ist jetzt Admin. Sieht auch Personal, Lohn und Vertrauliches.'),
  ).toBeVisible()
  await expect(role).toHaveText('Admin')

  // Withdrawn by a call whose answer got lost, a link must not be handed on any more.
  await invite.getByLabel('E-Mail-Adresse').fill('tom@maler.example')
  await invite.getByRole('button', { name: 'Einladung erstellen' }).click()
  await expect(invite.getByLabel('Einladungs-Link')).toBeVisible()
  // fetch lets the server carry out the withdrawal and abort then drops its answer. The page sees
  // a failure, yet the link must go, because it no longer works.
  await page.route('**/api/invites/*', (route) => route.fetch().then(() => route.abort()), { times: 1 })
  const toms = card(page, 'Offene Einladungen').getByRole('listitem').filter({ hasText: 'tom@maler' })
  await toms.getByRole('button', { name: 'Zurückziehen' }).click()
  await expect(invite.getByLabel('Einladungs-Link')).toHaveCount(0)
})

test('an invitation that was accepted while the line was gone does not pass for withdrawn', async ({
  page,
  signIn,
  apiAs,
  request,
}) => {
  const data = { email: 'fremd@maler.example', role: 'admin' }
  const { path } = await (await (await apiAs()).post('/api/invites', { data })).json()
  await signIn('owner', TEAM)
  const row = card(page, 'Offene Einladungen').getByRole('listitem').filter({ hasText: data.email })
  const withdraw = row.getByRole('button', { name: 'Zurückziehen' })
  // Unlike a lost answer, this request never reaches the server, so the invitation stays open and
  // can be accepted before the second press.
  await page.route('**/api/invites/*', (route) => route.abort(), { times: 1 })
  await page.route('**/api/health', (route) => route.abort()) // the list is not loaded anew by itself
  await withdraw.click()
  await expect(page.getByText('Keine Verbindung zum Server.')).toBeVisible()

  const person = { name: 'Tom Fremd', password: 'Ganz-Geheim-2026' }
  // The page address becomes the one of the API: /einladung/abc turns into /api/auth/invites/abc,
  // to which /accept is added.
  const address = path.replace('/einladung/', '/api/auth/invites/')
  await expect(await request.post(`${address}/accept`, { data: person })).toBeOK()
  await withdraw.click()
  // The second press finds the invitation used up. Reporting it as withdrawn would hide that an
  // administrator has joined, so the message says it no longer exists, and the row goes.
  await expect(page.getByText('Diese Einladung gibt es nicht mehr')).toBeVisible()
  await expect(row).toHaveCount(0)
})

test('a folder for one group is closed to others, just as the view of them says', async ({
  page,
  signIn,
  openAs,
  apiAs,
}) => {
  await signIn('owner', TEAM)
  const groups = card(page, 'Gruppen')
  await groups.getByLabel('Neue Gruppe').fill('Buchhaltung')
  await groups.getByRole('group', { name: 'Mitglieder der neuen Gruppe' }).getByText(admin.name).click()
  // Half a second is time enough to type the next name while the first group is being saved. The
  // success must not empty the field again, which the value Montage proves.
  await page.route('**/api/groups', (route) => setTimeout(() => route.continue(), 500), { times: 1 })
  await groups.getByRole('button', { name: 'Gruppe anlegen' }).click()
  await groups.getByLabel('Neue Gruppe').fill('Montage') // while the first is saved
  await expect(toast(page, 'Gruppe „Buchhaltung“ ist angelegt.')).toBeVisible()
  await expect(groups.getByLabel('Neue Gruppe')).toHaveValue('Montage')
  await groups.getByLabel('Neue Gruppe').fill('')

  // Two quick presses: the second must not undo the first.
  const accounting = groups.getByRole('group', { name: 'Mitglieder von Buchhaltung' })
  // Each change of a group now takes at least 300 ms, so the second press falls into the time of
  // the first. Three pressed names are the administrator from the start and the two just added.
  await page.route('**/api/groups/*', async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 300))
    await route.continue()
  })
  await accounting.getByRole('button', { name: owner.name }).click()
  await accounting.getByRole('button', { name: demoPeople.secondFactor.name }).click()
  await expect(accounting.getByRole('button', { pressed: true })).toHaveCount(3)

  // A colleague has taken somebody out meanwhile: the next press must not put them back.
  const api = await apiAs('admin')
  const { items }: { items: PeopleGroup[] } = await (await api.get('/api/groups')).json()
  const { id: groupId, members } = items.find(({ name }) => name === 'Buchhaltung')!
  const userIds = members.filter(({ name }) => name === admin.name).map(({ userId }) => userId)
  // Leaves the administrator alone in the group while the page still shows three. Sending the
  // page's own list with the next name would bring the other two back, so the result must be
  // exactly two.
  await api.patch(`/api/groups/${groupId}`, { data: { userIds } })
  await accounting.getByRole('button', { name: 'Emma Roth' }).click()
  await expect(accounting.getByRole('button', { pressed: true })).toHaveText([admin.name, 'Emma Roth'])

  // A guest leaves the groups, and the former role alone doesn't bring them back: one slip must not be enough.
  const role = rowOf(page, 'Emma Roth').getByRole('combobox')
  // The first round cancels, and the check at the top of the second round proves that the role has
  // stayed as it was. The second round then confirms.
  for (const answer of ['Abbrechen', 'Ja, zum Gast machen']) {
    await expect(role).toContainText('Mitarbeiter')
    await role.click()
    await page.getByRole('option', { name: 'Gast/Extern' }).click()
    await page.getByRole('button', { name: answer }).click()
  }
  await expect(toast(page, 'Emma Roth ist jetzt Gast/Extern.')).toBeVisible()
  // Nor does one slip open the firm to a guest.
  for (const answer of ['Abbrechen', 'Ja, zum Mitarbeiter machen']) {
    await expect(role).toContainText('Gast/Extern')
    await role.click()
    await page.getByRole('option', { name: 'Mitarbeiter' }).click()
    await page.getByRole('button', { name: answer }).click()
  }
  await expect(toast(page, 'Emma Roth ist jetzt Mitarbeiter.')).toBeVisible()
  // Being a member again doesn't restore the group, so the administrator is the one left.
  await expect(accounting.getByRole('button', { pressed: true })).toHaveText([admin.name])

  const folders = await (await (await apiAs()).get('/api/folders')).json()
  const { id } = folders.find(({ name }: { name: string }) => name === 'Baustellen')
  // The folder's id comes from the API, as the address needs it and the test knows just the name.
  await page.goto(`/ablage?folder=${id}`)
  await page.getByRole('button', { name: /^Wer darf das sehen\?/ }).click()
  const rights = sheet(page, 'Wer darf das sehen?')
  await rights.getByRole('radio', { name: 'Bestimmte Personen' }).check()
  await rights.getByRole('checkbox', { name: 'Buchhaltung' }).check()
  await rights.getByRole('button', { name: 'Speichern' }).click()
  await expect(toast(page, 'Gespeichert: Gruppe Buchhaltung, Miriam Kessler.')).toBeVisible()

  // The query is the encoded form of Fensterbrüstung. The member isn't in the group, so the search
  // must find nothing, and the owner's view of that member has to come to the same 0 documents
  // below.
  const jonas = await openAs('member', '/suche?q=Fensterbr%C3%BCstung')
  await expect(jonas.getByText('Dazu habe ich nichts gefunden')).toBeVisible()

  await page.goto(TEAM)
  const person = await openPerson(page, member.name)
  await expect(
    person
      .getByRole('list', { name: 'Eingeschränkte Ordner' })
      .getByRole('listitem')
      .filter({ hasText: 'Baustellen' }),
  ).toContainText('Baustellen')
  const view = person.getByRole('region', { name: 'Ansicht nur lesen' })
  await person.getByLabel('Suchen (optional)').fill('Fensterbrüstung')
  await person.getByRole('button', { name: 'Ansehen' }).click()
  await expect(view).toContainText('0 Dokumente sichtbar zu „Fensterbrüstung“')
})

test('the end of an access that another administrator has set stays, unless it is changed here', async ({
  page,
  signIn,
  apiAs,
}) => {
  await signIn('owner', TEAM)
  // Waited for from before the sheet opens, because its address holds the person's id, which the
  // test doesn't know otherwise.
  const rightsLoaded = page.waitForResponse('**/rights')
  const person = await openPerson(page, member.name)
  const address = new URL((await rightsLoaded).url()).pathname
  const api = await apiAs('admin')
  // Asks the server anew at each call, so it can be compared before and after a save and also be
  // polled.
  const stored = async () => (await (await api.get(address)).json()).accessUntil
  // Swapping the last part of the path gives the address for the end date. It is set after the
  // sheet has loaded, so the sheet still believes there is no end.
  await api.put(address.replace('rights', 'access-until'), { data: { until: '2030-12-31' } })

  const save = person.getByRole('button', { name: 'Speichern' })
  // Nothing was typed, so the outdated empty field must not be sent as a wish to remove the date.
  // The field takes over 31.12.2030 instead.
  await save.click()
  await expect(toast(page, 'Zugang gilt bis 31.12.2030')).toBeVisible()
  const field = person.getByLabel('Zugang bis')
  await expect(field).toHaveValue('31.12.2030')
  expect(await stored()).toBe('2030-12-31')

  // Without an answer nobody knows how it stands, so the first date is sent again.
  await loseAnswer(page, '**/access-until', 'PUT')
  await field.fill('')
  await save.click()
  await expect(page.getByText(/^Keine Verbindung zum Server/)).toBeVisible()
  // The server has already stored the empty date, null meaning no end, although the page was told
  // of a lost connection.
  expect(await stored()).toBeNull()
  await field.fill('31.12.2030')
  await save.click()
  // Polled, because the click returns before the save is through, and null would still be read for
  // a moment.
  await expect.poll(stored).toBe('2030-12-31')
})

test('what one leaves behind is handed over, and their open tab is signed out at its next request', async ({
  page,
  signIn,
  openAs,
  apiAs,
}) => {
  await signIn('owner', TEAM)
  // What is asked for one person must not show, or be sent, for the next.
  let release = () => {}
  // Filled in by the promise below, it lets the guest's request go on when the test says so. Until
  // then the answer is outstanding while another person's sheet is opened.
  const isReleased = new Promise<void>((resolve) => (release = resolve))
  await page.route(
    '**/handover',
    async (route) => {
      await isReleased
      // Closing the sheet may have cancelled the request, and continuing it would then throw; the
      // outcome doesn't matter to this test.
      await route.continue().catch(() => {})
    },
    { times: 1 },
  )
  const guestSheet = await openPerson(page, guest.name)
  await guestSheet.getByRole('button', { name: 'Zeig mir, was offen ist' }).click()
  await page.keyboard.press('Escape')
  const person = await openPerson(page, member.name)
  release()
  // The guest's answer is now free to arrive. The first button still being there shows that it
  // hasn't filled the member's sheet.
  await expect(person.getByRole('button', { name: 'Zeig mir, was offen ist' })).toBeVisible()

  await person.getByRole('button', { name: 'Zeig mir, was offen ist' }).click()
  await expect(person).toContainText(/Gruppen \(\d+\)/)
  await expect(person).toContainText('und sieht danach alles, was sie öffnen')
  const handOver = person.getByRole('button', { name: 'Ja, alles übergeben' })
  await expect(handOver).toBeDisabled()
  await person.getByLabel('Wer übernimmt?').click()
  await page.getByRole('option', { name: admin.name }).click()
  // What a colleague has changed since is seen before it passes on.
  const api = await apiAs('admin')
  const { items }: { items: FirmMember[] } = await (await api.get('/api/members')).json()
  const { userId } = items.find(({ name }) => name === member.name)!
  const group = { name: 'Leimer', userIds: [userId] }
  // The group is made after the sheet has listed what is open, so that list lacks it.
  await expect(await api.post('/api/groups', { data: group })).toBeOK()
  // This press hands nothing over: it shows the list afresh with the new group, and the owner has
  // to press again knowing it.
  await handOver.click()
  await expect(page.getByText('Hier steht, was jetzt offen ist.')).toBeVisible()
  await expect(person).toContainText(group.name)
  await loseAnswer(page, '**/handover')
  // The server may have done its work by now, so the third press has to end in success and not in
  // an error about a handover already made.
  await handOver.click()
  await expect(page.getByText('Keine Verbindung zum Server').first()).toBeVisible()
  await handOver.click()
  await expect(toast(page, `Übergeben an ${admin.name}. Es steht im Protokoll.`)).toBeVisible()
  await page.keyboard.press('Escape')

  // Opened while the member still belongs to the firm, since the test needs a session that was
  // valid before they are taken out.
  const jonas = await openAs('member', '/ablage')
  await expect(jonas.getByText('Lieferscheine').first()).toBeVisible() // open to everybody, his groups or not
  const row = rowOf(page, member.name)
  await row.getByRole('button', { name: 'Austragen' }).click()
  await expect(row).toContainText('Private Notizen und verschickte Links')
  await row.getByRole('button', { name: 'Wirklich austragen?' }).click()
  await expect(toast(page, `${member.name} ist ausgetragen`)).toBeVisible()
  await expect(row).toBeHidden()

  await jonas.reload()
  await expect(jonas).toHaveURL(/\/login/)

  await card(page, /^Schutz$/)
    .getByRole('button', { name: 'Jetzt prüfen' })
    .click()
  // Run at the end so that the check also covers the entries from the handover and the removal.
  // The count is left open, as it depends on what was logged before.
  await expect(card(page, /^Schutz$/)).toContainText(/Alles unverändert – \d+ Einträge geprüft\./)
})

test('a private folder is opened in an emergency, once though the answer got lost, read and closed again', async ({
  page,
  signIn,
}) => {
  await signIn('owner', TEAM)
  const protection = card(page, /^Schutz$/)
  await protection.getByRole('button', { name: 'Öffnen …' }).click()
  const form = sheet(page, 'Notzugang öffnen')
  const submit = form.getByRole('button', { name: 'Notzugang öffnen' })
  // Sent empty on purpose: the reason needs at least 10 characters, and the form says so in its
  // alert.
  await submit.click()
  await expect(form.getByRole('alert')).toContainText('mindestens 10 Zeichen')
  await form.getByLabel('Warum musst Du hinein?').fill('Leyla ist krank, der Kunde wartet')
  await form.getByLabel('Dein Passwort zur Bestätigung').fill(demoPassword)
  await loseAnswer(page, '**/api/access/breakglass')
  await submit.click()
  await expect(form.getByRole('alert')).toContainText('Keine Verbindung')
  // The first press may already have opened the folder on the server. This one has to lead into it
  // without opening it a second time.
  await submit.click()
  await expect(sheet(page, 'Leyla privat')).toContainText('In diesem Ordner liegt nichts.')
  await page.keyboard.press('Escape')
  const list = protection.getByRole('list', { name: 'Notzugänge der letzten 30 Tage' })
  await list.getByRole('button', { name: 'Beenden' }).click()
  // A list with one pattern demands exactly one entry, so an opening made twice by the two presses
  // would fail here.
  await expect(list.getByRole('listitem')).toHaveText([/beendet/])
})

test('members and guests see who is there, and can change nothing', async ({ openAs, apiAs }) => {
  for (const person of ['member', 'guest'] as const) {
    const page = await openAs(person, TEAM)
    await expect(page.getByText('Einladen und Rollen ändern können Inhaber und Admins.')).toBeVisible()
    await expect(rowOf(page, owner.name)).toContainText('Inhaber')
    await expect(
      page.locator('#main').getByRole('button', { name: /Austragen|Details|Einladung/ }),
    ).toHaveCount(0)

    const api = await apiAs(person)
    const { items } = await (await api.get('/api/members')).json()
    // Picks somebody else, so that a refusal can't come from a rule about changing oneself.
    const { userId } = items.find(({ isMe }: { isMe: boolean }) => !isMe)
    // One body with the fields of several calls, so a 403 can be put down to the role and not to
    // something left out.
    const data = { role: 'guest', toUserId: userId, confirm: true, name: 'x', userIds: [], until: null }
    const refused = [
      await api.patch(`/api/members/${userId}`, { data }),
      await api.delete(`/api/members/${userId}`),
      await api.post('/api/invites', { data }),
      await api.post('/api/groups', { data }),
      await api.get(`/api/people/${userId}/view-as`),
      await api.get(`/api/people/${userId}/rights`),
      await api.post(`/api/people/${userId}/handover`, { data }),
      await api.put(`/api/people/${userId}/access-until`, { data }),
      await api.get('/api/access/breakglass/candidates'),
      await api.get('/api/audit/verify'),
      await api.get('/api/mail/outbox'),
    ]
    // Comparing whole lists shows in a failure which of the calls wasn't refused. The expected
    // side is as long as the list of calls, so a new call needs no change here.
    expect(refused.map((answer) => answer.status())).toEqual(refused.map(() => 403))
  }
})

test('who is given other rights finds the app so when they come back to it', async ({ openAs, apiAs }) => {
  // Opened before the role changes, so the page starts out with a member's rights and has to learn
  // of the new ones.
  const page = await openAs('member', '/ablage')
  const administration = page.getByRole('link', { name: 'Verwaltung' })
  const add = page.locator('#main').getByRole('button', { name: 'Neu', exact: true })
  await expect(add).toBeVisible()
  await expect(administration).toBeHidden()

  const api = await apiAs()
  const { items }: { items: FirmMember[] } = await (await api.get('/api/members')).json()
  const { userId } = items.find(({ name }) => name === member.name)!
  // The order goes up and then down: as administrator both the link and the button are offered, as
  // guest neither, so the second round also proves that rights shown before are taken away.
  for (const [role, isOffered] of [
    ['admin', true],
    ['guest', false],
  ] as const) {
    await expect(await api.patch(`/api/members/${userId}`, { data: { role } })).toBeOK()
    await comeBack(page)
    // With visible set to false this waits for the element to be hidden, which lets one line serve
    // both roles.
    await expect(administration).toBeVisible({ visible: isOffered })
    await expect(add).toBeVisible({ visible: isOffered })
  }
})
