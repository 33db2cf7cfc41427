/*
 * Submits one form a hundred times from one browser, while submissions are cut, lose their answers
 * or fail, and then counts what the server holds. `report` fills in one form and names how that
 * ended; the main loop notes in `shown` each text the screen accepted, with the person signed in
 * then. Once the line is good again, both people are signed in in turn and get time for their
 * waiting entries to go out. Only then are the server's papers matched to the texts.
 */
import type { Page } from '@playwright/test'
import { demoPeople } from '@vandrel/local-server'
import type { DocumentDetail, DocumentSummary } from '@vandrel/shared/wire/documents'
import type { FormRecord } from '@vandrel/shared/wire/forms'
import { setTimeout as sleep } from 'node:timers/promises'
import { arrivalsMeasured, badLine, handOver, runFaults, SEED } from './faults.ts'
import { signIn } from './pages.ts'

const SUBMISSIONS = 100
const FORM = 'Mängelanzeige'

/** 100 defects reported by two colleagues who share a phone, over a line that breaks, between reloads. */
export default () =>
  runFaults(async ({ url, random, ask, openDevice }) => {
    const line = badLine(random)
    const counts = { reloads: 0, changes: 0, queued: 0 }
    /** What the screen called submitted or saved, and by whom. */
    const shown = new Map<string, string>()

    const people = await Promise.all(
      [demoPeople.owner, demoPeople.member].map((one) => signIn(url, one.login)),
    )
    const form = (await ask<FormRecord[]>('/api/forms')).find(({ name }) => name === FORM)!
    const device = await openDevice()
    // Only submissions go over the bad line; sign-in, page loads and lists stay whole.
    await device.route('**/api/forms/*/submissions', line.pass)
    const page = await device.newPage()

    let person = people[0]!
    const open = () => handOver(page, person, `/formulare/${form.id}`)
    await open()
    // The number rises only once the screen has accepted the form. After `reloaded` or `refused`
    // the same text is filled in again, so none is skipped, and if the first try did arrive, the
    // text shows up as doubled.
    for (let number = 1; number <= SUBMISSIONS;) {
      // The semicolon closes the number: without it, `Mangel 1` would also be found in the paper
      // of `Mangel 10`.
      const outcome = await report(page, `Mangel ${number};`, random() < 0.15)
      if (/reload/.test(outcome)) counts.reloads += 1
      if (outcome === 'queued') counts.queued += 1
      if (outcome === 'reloaded' || outcome === 'refused') continue
      shown.set(`Mangel ${number};`, person.user.name)
      number += 1
      if (random() < 0.2) {
        counts.changes += 1
        person = people.find((other) => other !== person)!
        await open()
      } else if (!/reload/.test(outcome)) {
        // After a reload the form is already open again, so there the button isn't needed.
        await page.getByRole('button', { name: 'Noch eins ausfüllen' }).click()
      }
    }

    line.isBad = false
    for (const one of people) {
      await handOver(page, one, '/heute')
      // Up to 120 looks, half a second apart, make about a minute for each person. The address is
      // opened as that person first, and only their own entries are counted.
      for (let tries = 0; tries < 120 && (await waitingFor(page, one.user.id)) > 0; tries++) await sleep(500)
    }

    const { items } = await ask<{ items: DocumentSummary[] }>('/api/documents?limit=500')
    const papers = await Promise.all(
      items
        .filter(({ title }) => title === FORM)
        .map(({ id }) => ask<DocumentDetail>(`/api/documents/${id}`)),
    )
    const papersOf = (text: string) => papers.filter(({ textPreview }) => textPreview?.includes(text))
    const all = [...shown]
    return [
      { what: `Shown as submitted or saved (seed ${SEED})`, value: all.length, unit: 'forms' },
      { what: 'Of these kept on the device at first', value: counts.queued, unit: 'forms' },
      ...line.measured(),
      { what: 'App loaded anew while submitting', value: counts.reloads, unit: 'times' },
      { what: 'Phone handed to the other colleague', value: counts.changes, unit: 'times' },
      ...arrivalsMeasured(
        all.map(([text]) => papersOf(text).length),
        'forms',
      ),
      {
        what: 'Sent as someone else',
        value: all.filter(([text, name]) => papersOf(text).some(({ history }) => history[0]?.actor !== name))
          .length,
        unit: 'forms',
        limit: 0,
      },
    ]
  })

/** Fills the open form in and submits it, or loads the app anew in the middle of that. */
async function report(page: Page, text: string, isReloading: boolean) {
  await page.getByRole('combobox', { name: 'Projekt / Baustelle' }).fill('Küche Hofer')
  await page.getByRole('textbox', { name: 'Mangel', exact: true }).fill(text)
  const day = page.getByRole('textbox', { name: 'Gemeldet am' })
  await day.fill('02.03.2026')
  await day.press('Tab')
  await page.getByRole('button', { name: 'Mangel melden' }).click()
  if (isReloading) {
    await page.reload()
    await page.getByRole('button', { name: 'Mangel melden' }).waitFor()
    // Without an offer to go on, the screen has called it submitted or saved just before.
    const isUnfinished = await page.getByText('Du hattest schon angefangen.').isVisible()
    return isUnfinished ? 'reloaded' : 'over before the reload'
  }
  const isOver = () =>
    page.evaluate(() => {
      // A heading that doesn't begin with `Eingereicht` counts as kept on the device. Without a
      // heading, a disabled submit button is taken as still sending, and `null` keeps the loop
      // below asking.
      const heading = document.querySelector('.outcome h2')?.textContent
      if (heading) return heading.startsWith('Eingereicht') ? 'submitted' : 'queued'
      return document.querySelector('button[type=submit]:disabled') ? null : 'refused'
    })
  for (;;) {
    const outcome = await isOver()
    if (outcome) return outcome
    await sleep(20)
  }
}

const waitingFor = (page: Page, userId: string) =>
  page.evaluate(
    (id) =>
      (JSON.parse(localStorage.getItem('zandro.forms.outbox.v1') ?? '[]') as { userId?: string }[]).filter(
        (entry) => entry.userId === id,
      ).length,
    userId,
  )
