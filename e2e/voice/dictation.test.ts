/*
 * Plays dictation through its three ways of hearing, the server, the browser's recognizer and a
 * model on the device, from the chat, voice notes, forms, letters and a building site's day.
 * watchDevices and the routes come before signIn, because init scripts act only on pages loaded
 * afterwards. A test then starts and ends a recording, and server.hear answers the oldest one
 * still held. Until that call the page is left waiting, which lets a test leave, press something
 * else or look at the state in between.
 */
import type { Page, Route } from '@playwright/test'
import { addLetter, letterOn } from '../editor/openLetter'
import { siteId } from '../construction/sitePage'
import { expect, test } from '../testing/fixtures'
import { playRuntime, playServerEars, RUNTIME_FILES, watchDevices, WITH_MICROPHONE } from './devices'

test.use(WITH_MICROPHONE)

/**
 * Locators search only when used, so this can be called before any page is loaded.
 */
function chatOf(page: Page) {
  // Without exact, a part of the name is enough and case is ignored: "Sprechen" would also fit a
  // button called "Freisprechen".
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  const composer = page.locator('[data-guide=composer]')
  return {
    button,
    composer,
    field: composer.getByRole('textbox'),
    speak: () => button('Sprechen').click(),
    finish: () => button('Aufnahme beenden').click(),
    question: page.getByRole('dialog', { name: 'Diktat auf dem Gerät einrichten?' }),
  }
}

test('a question is dictated through the server, and every way out turns the microphone off', async ({
  page,
  signIn,
  apiAs,
}) => {
  const { button, composer, field, speak, finish } = chatOf(page)
  const devices = await watchDevices(page)
  const server = await playServerEars(page)
  // Collects each request for the model's runtime in the whole context. It has to stay empty to
  // the end, since with a server that hears nothing needs to be downloaded.
  const runtimeRequests: string[] = []
  page
    .context()
    .on('request', (request) => RUNTIME_FILES.test(request.url()) && runtimeRequests.push(request.url()))
  // Time goes on running by itself after this, but later steps can jump ahead in it.
  await page.clock.install()
  await signIn('member')

  await test.step('the text is appended', async () => {
    await field.fill('Finde')
    await speak()
    await devices.expectMicrophone('on')
    await finish()
    // Sure to be seen, because the recording is held until hear answers it.
    await expect(composer.getByText('Ich schreibe mit …')).toBeVisible()
    await server.hear('Rechnungen')
    await expect(field).toHaveValue('Finde Rechnungen')
    await devices.expectMicrophone('off')
  })

  await test.step('dropped, and recorded anew', async () => {
    await speak()
    // hear answers the oldest recording, so "von" reaches the second one only if the dropped one
    // was never sent.
    await button('Aufnahme verwerfen').click()
    await devices.expectMicrophone('off')
    await speak()
    await finish()
    await server.hear('von')
    await expect(field).toHaveValue('Finde Rechnungen von')
  })

  await test.step('the limit ends the recording', async () => {
    await speak()
    // The recording has to be running before the clock jumps, or its limit would not be counting
    // yet.
    await expect(button('Aufnahme beenden')).toBeVisible()
    await page.clock.fastForward('02:00')
    // Nobody pressed stop, so a recording that arrives here was ended by the limit.
    await server.hear('Holz')
    await expect(field).toHaveValue('Finde Rechnungen von Holz')
    await devices.expectMicrophone('off')
  })

  await test.step('the answer to a dictated question is read aloud', async () => {
    await button('Senden').click()
    await expect.poll(devices.spoken).toContain('Ich habe in der Ablage')
    await devices.expectMicrophone('off')
  })

  await test.step('without permission', async () => {
    await devices.refuseMicrophone(true)
    await speak()
    await expect(page.getByText('Kein Zugriff aufs Mikrofon.')).toBeVisible()
    // The flag lives in the page and would otherwise last into the following steps.
    await devices.refuseMicrophone(false)
  })

  await test.step('the screen is left', async () => {
    await speak()
    await devices.expectMicrophone('on')
    // Gives the recording three seconds on the page's clock before the link is clicked, and the
    // page then asks before it lets go.
    await page.clock.runFor(3000)
    await page.getByRole('link', { name: 'Erfassen', exact: true }).click()
    await page.getByRole('dialog').getByRole('button', { name: 'Trotzdem verlassen' }).click()
    await devices.expectMicrophone('off')
  })

  await test.step('a voice note is captured', async () => {
    await button('Sprachnotiz').click()
    // Pressed narrows it to the button in its recording state. The pattern takes any time under
    // ten minutes, such as "Fertig (0:00)", so there is no need to wait for a certain second.
    await page.getByRole('button', { name: /^Fertig \(0:\d\d\)$/, pressed: true }).click()
    await server.hear('Die Zarge im Bad sitzt schief.')
    await expect(page.getByText(/Sprachnotiz .*\d\d\.\d\d\.\d{4}/).first()).toBeVisible()
    await devices.expectMicrophone('off')
  })

  await test.step('a finished one is filed when the screen is left before it is written down', async () => {
    await button('Sprachnotiz').click()
    await page.getByRole('button', { name: /^Fertig \(0:\d\d\)$/, pressed: true }).click()
    await page.getByRole('link', { name: 'Notizen', exact: true }).click()
    // Makes sure that the screen has been left before the words arrive.
    await expect(page).toHaveURL(/notizen/)
    await server.hear('Die Klinke fehlt.')
    const api = await apiAs('member')
    const found = async () => (await (await api.get('/api/documents?q=Klinke')).json()).items.length
    // Polled, as filing follows the answer with some delay. Exactly 1 also rules out that the note
    // was filed twice.
    await expect.poll(found).toBe(1)
  })

  // Must come before page.goto: each load runs the init script again and sets the count back to 0.
  expect(await devices.recognitions()).toBe(0)

  await test.step('a letter is continued', async () => {
    await page.goto((await addLetter(await apiAs('member'), 'Guten Tag')).path)
    const letter = letterOn(page)
    await letter.writeBehind('Guten Tag', ',')
    await page.getByRole('button', { name: /^Diktieren/ }).click()
    await devices.expectMicrophone('on')
    await page.getByRole('button', { name: /^Diktat beenden/ }).click()
    await server.hear('Frau Hofer')
    // Neither the comma nor the heard words bring a blank, so the page has to put it between them.
    await expect(letter.text).toContainText('Guten Tag, Frau Hofer')
    await devices.expectMicrophone('off')

    await page.getByRole('button', { name: /^Diktieren/ }).click()
    await devices.expectMicrophone('on')
    // Pressed in the middle of a dictation. This click also has to end the recording, because
    // nothing else here does so before hear expects it.
    await page.getByRole('button', { name: 'Als PDF ablegen' }).click()
    await expect(page.getByText('Ich schreibe erst Dein Diktat auf')).toBeVisible()
    await server.hear('und Herr Hofer')
    await expect(letter.text).toContainText('Frau Hofer und Herr Hofer')
    await page.getByRole('button', { name: 'Als PDF ablegen' }).click()
    await expect(page.getByText('Als PDF abgelegt.')).toBeVisible()
  })

  expect(runtimeRequests).toEqual([])
  // The service worker is blocked in these tests, so its text is read directly. A path such as
  // model-runtime/x1/ in it would mean that it knows the runtime's files by name.
  expect(await (await page.request.get('/sw.js')).text()).not.toMatch(/model-runtime\/\w+\//)
})

test('a form dictated field by field, without a stop between them, has in each field only its own words', async ({
  page,
  signIn,
}) => {
  const { button } = chatOf(page)
  const field = (name: string) => page.getByRole('textbox', { name })
  const devices = await watchDevices(page)
  const server = await playServerEars(page)
  await signIn('member', '/formulare')
  await page.getByRole('link', { name: 'Mängelanzeige' }).click()
  await button('Projekt / Baustelle diktieren').click()
  await devices.expectMicrophone('on')
  // Ends the first recording and starts the second in one click. The first words arrive only
  // afterwards and must still go to the field they were spoken for.
  await button('Ort / Bauteil diktieren').click()
  await server.hear('Praxis Lindner')
  await expect(page.getByRole('combobox', { name: 'Projekt / Baustelle' })).toHaveValue('Praxis Lindner')
  // "on" means exactly one live track, so a first microphone left open would fail here.
  await devices.expectMicrophone('on')
  await page.getByRole('button', { name: /^Diktat beenden/ }).click()
  await server.hear('Büro 2')
  await expect(field('Ort / Bauteil')).toHaveValue('Büro 2')
  await devices.expectMicrophone('off')
})

test('whoever leaves the screen while they dictate is asked first', async ({ page, signIn }) => {
  const server = await playServerEars(page)
  await signIn('member', '/erfassen')
  await page.getByRole('button', { name: 'Sprachnotiz' }).click()
  // Waits in real time until at least two seconds are recorded.
  await expect(page.getByRole('button', { name: /^Fertig \(0:0[2-9]\)$/ })).toBeVisible()
  await page.getByRole('link', { name: /^Heute/ }).click()
  await page.getByRole('button', { name: 'Hierbleiben' }).click()
  // The button is still there only if staying has kept the recording alive.
  await page.getByRole('button', { name: /^Fertig/ }).click()
  await server.hear('Die Zarge im Bad sitzt schief.')
  await expect(page.getByText(/Sprachnotiz .*\d\d\.\d\d\.\d{4}/).first()).toBeVisible()
})

test('after a model that could not be loaded, the server hears; the yes to it can be taken back', async ({
  page,
  signIn,
}) => {
  const { field, speak, finish } = chatOf(page)
  await watchDevices(page)
  const server = await playServerEars(page)
  // Breaks off the runtime's files, so the download fails after the yes has been given.
  await page.context().route(RUNTIME_FILES, (route) => route.abort())
  await signIn('member', '/einstellungen/sprache')
  await page.getByRole('button', { name: 'Herunterladen' }).first().click()
  await page.getByRole('button', { name: 'Ja, herunterladen' }).click()
  await expect(page.getByText(/^Das Modell ließ sich nicht laden/)).toBeVisible()

  await page.goto('/')
  await speak()
  await finish()
  await server.hear('Leim bestellen')
  await expect(field).toHaveValue('Leim bestellen')

  await page.goto('/einstellungen/sprache')
  // The yes outlives the failed download and the page loads, which is why there is still something
  // to take back.
  const takeBack = page.getByRole('button', { name: 'Erlaubnis zurücknehmen' })
  await takeBack.click()
  await expect(takeBack).toBeHidden()
})

test('hands-free reads the answer aloud and listens again, until "Stopp"', async ({ page, signIn }) => {
  const { button, speak, finish } = chatOf(page)
  const devices = await watchDevices(page)
  const server = await playServerEars(page)
  await signIn('member', '/einstellungen/sprache')
  await page.getByRole('switch', { name: 'Freisprechen als Standard' }).click()
  await expect(page.getByRole('switch', { name: 'Freisprechen als Standard' })).toBeChecked()
  await page.getByText('Neuer Pendro').click()

  await speak()
  await finish()
  await server.hear('Was ist diese Woche fällig?')
  await expect.poll(devices.spoken).toContain('Ich habe Deine Fristen durchgesehen')

  // No speak before it: the button to end a recording exists only because the page began to listen
  // again after reading aloud.
  await finish()
  await server.hear('Stopp.')
  await expect(page.getByText('Freisprechen ist aus.')).toBeVisible()
  await devices.expectMicrophone('off')

  const heardSoFar = await devices.spoken()
  await button('Vorlesen').click()
  // What was spoken is joined with blanks, so reading "A" once more gives "A A". Anything else
  // said in between, such as an answer to "Stopp.", would break the match.
  await expect.poll(devices.spoken).toBe(`${heardSoFar} ${heardSoFar}`)
  await expect(button('Sprechen')).toBeEnabled()
})

test('without a server that hears, the model is offered once; who declines dictates through the browser', async ({
  page,
  signIn,
}) => {
  const { button, composer, field, speak, finish, question } = chatOf(page)
  const devices = await watchDevices(page)
  await signIn('member')

  await speak()
  await expect(question).toBeVisible()
  await page.keyboard.press('Escape') // says neither yes nor no: nothing listens, and the question comes again
  await expect(question).toBeHidden()

  await speak()
  await expect(question).toContainText('Dabei geht der Ton an den Browser-Anbieter')
  // Looks once without waiting: closing the question must not have left an error behind.
  expect(await page.getByText('Das hat nicht geklappt').count()).toBe(0)
  await button('Ohne Download diktieren').click()
  await expect(composer.getByText('vom Browser gehört')).toBeVisible()
  await finish()
  await expect(field).toHaveValue('vom Browser gehört')

  await page.getByRole('link', { name: /^Heute/ }).click()
  await expect(page).toHaveURL(/heute/)
  await expect(composer).toBeHidden()
  // The choice was remembered, so this time no question comes in between.
  await speak()
  await expect(page.getByText('vom Browser gehört')).toBeVisible()
  await finish()
  await expect(page).not.toHaveURL(/heute/)
  // One start for each of the two dictations; the two presses that only led to the question
  // started nothing.
  expect(await devices.recognitions()).toBe(2)
})

test('in a surgery the sound stays on the device, whatever was chosen before', async ({ page, signIn }) => {
  const { button, composer, field, speak, finish, question } = chatOf(page)
  const devices = await watchDevices(page)
  await playRuntime(page)
  // Runs at every load, so ??= sets the earlier choice only when nothing is stored and keeps what
  // the page has saved since.
  await page.addInitScript(() => (localStorage['zandro.voice'] ??= '{"dictation":"browser"}'))
  let tellPacks = () => {}
  const told = new Promise<void>((resolve) => (tellPacks = resolve))
  // Holds the answer back until tellPacks is called. While the page cannot know yet that this is a
  // surgery, it has to wait instead of listening.
  await page.route('**/api/packs', async (route) => {
    await told
    await route.fulfill({ json: { items: [], applied: ['praxis'] } })
  })
  await signIn('member')

  await speak()
  await expect(composer.getByText('Mikrofon geht an …')).toBeVisible()
  tellPacks()
  await expect(question).not.toContainText('Ohne Download')
  await button('Ja, herunterladen').click()
  // The pretended runtime wants more than 16,000 samples. At 16,000 a second, two seconds give
  // about 32,000; with too few it would answer "zu kurz".
  await expect(composer.getByText('0:02')).toBeVisible()
  await finish()
  await expect(field).toHaveValue('auf dem Gerät gehört')
  await devices.expectMicrophone('off')

  await page.getByRole('link', { name: /^Heute/ }).click()
  await expect(composer).toBeHidden()
  await speak()
  await expect(page.getByText('Spracheingabe geht hier leider nicht.')).toBeVisible()
  // Even where dictation is impossible, the browser's recognizer was not used as a way out. Asked
  // before page.goto, which would reset the count.
  expect(await devices.recognitions()).toBe(0)

  await page.goto('/einstellungen/sprache')
  await expect(page.getByText('diktierst Du nie über die Erkennung des Browsers')).toBeVisible()
  await expect(button('Erkennung des Browsers')).toBeHidden()
  await expect(page.getByText('ca. 80 MB · auf dem Gerät')).toBeVisible()
})

test('what was dictated without a line gets lost neither on the way out nor into another day', async ({
  page,
  signIn,
  apiAs,
}) => {
  await watchDevices(page)
  const server = await playServerEars(page)
  const fails = (route: Route) => route.abort()
  // The route added last is asked first, so this one goes before playServerEars. Its handler has a
  // name so that unroute can remove just this one.
  await page.route('**/api/transcribe', fails)
  await signIn('member', `/projekte/${await siteId(await apiAs())}?tab=bau`)
  const { button } = chatOf(page)
  const question = page.getByRole('dialog', { name: 'Nicht gespeichert' })

  await button('Tag diktieren').click()
  await button('Diktat beenden').click()
  await button('Lieber nicht').click()
  await expect(button('Nochmal versuchen')).toBeVisible()
  // Another day and another screen are both ways to lose the recording. Each has to ask, and
  // staying must leave it ready for the next try.
  for (const way of [button('Tag davor'), page.getByRole('link', { name: 'Erfassen', exact: true })]) {
    await way.click()
    await question.getByRole('button', { name: 'Hierbleiben' }).click()
  }
  await page.unroute('**/api/transcribe', fails)
  await button('Nochmal versuchen').click()
  // The aborted tries never got to the held recordings, so this answers the repeated one.
  await server.hear('Estrich gegossen')
  await expect(page.getByLabel('Ausgeführte Leistungen')).toHaveValue(/Estrich gegossen/)

  await page.route('**/api/transcribe', fails)
  await button('Tag diktieren').click()
  await button('Diktat beenden').click()
  await expect(button('Nochmal versuchen')).toBeVisible()
  await button('Tag davor').click()
  await question.getByRole('button', { name: 'Trotzdem verlassen' }).click()
  // Leaving after the warning does give the recording up: on the other day there is nothing left
  // to try again.
  await expect(button('Nochmal versuchen')).toBeHidden()
})
