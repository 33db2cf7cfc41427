/*
 * Saves diary days and defects through the real app while things go wrong, then asks the server
 * what has arrived. Each round writes one text by writeDay or reportDefect and either loads the
 * app anew in the middle or lets outcomeOf read from the toasts how the save ended. That decides
 * whether the text must arrive. Once enough texts must, the line is mended, the outbox gets time
 * to empty, and each text is counted on the server to find those lost, doubled or on the wrong
 * day.
 */
import type { Page } from '@playwright/test'
import { addDays, todayIso } from '@vandrel/shared'
import type { CaseRecord } from '@vandrel/shared/wire/cases'
import type { BauDefect, BauDiaryEntry } from '@vandrel/shared/wire/construction'
import { setTimeout as sleep } from 'node:timers/promises'
import { badLine, handOver, runFaults, SEED } from './faults.ts'
import { signIn } from './pages.ts'

/**
 * How many texts must arrive, not how many are tried: a refused save does not count, and the loop
 * goes on for another. A colleague's line counts too.
 */
const SAVES = Number(process.env.SAVES ?? 200)
const MOST_DAYS_BACK = 6

interface Save {
  text: string
  /** The diary day; none for a defect. */
  date?: string
  /** Said to be saved, or closed with the app while that was under way. */
  mustArrive: boolean
}

/**
 * 200 diary days and defects saved on a building site: the line breaks, the app is closed in the middle of a save, a
 * colleague saves the same day at the same moment, the device's storage runs full.
 */
export default () =>
  runFaults(async ({ url, random, ask, openDevice }) => {
    const line = badLine(random)
    const counts = { reloads: 0, filled: 0, queued: 0, colleague: 0 }
    const saves: Save[] = []

    const session = await signIn(url)
    const site = (await ask<CaseRecord[]>('/api/cases')).find(({ name }) => name === 'Praxis Lindner')!
    const device = await openDevice()
    const page = await device.newPage()
    page.on('dialog', (leaving) => leaving.accept()) // the app asks before edits are lost
    const address = `/projekte/${site.id}?tab=bau`
    const open = () => page.goto(address)
    await handOver(page, session, address)
    // Only this device's calls to the construction API go over the bad line. The app's own files
    // load normally, and the colleague's requests come from Node and do not pass here.
    await device.route('**/api/bau/**', line.pass)

    while (saves.filter(({ mustArrive }) => mustArrive).length < SAVES) {
      if (random() < 0.1) {
        counts.filled += 1
        await fillWithCache(page)
      }
      // The number makes each text unique, and the semicolon keeps "Eintrag 1;" from being found
      // inside "Eintrag 12;". A colleague's line takes a place in the list too, so numbers can be
      // skipped: after 5 may come 7.
      const text = `Eintrag ${saves.length + 1};`
      const save: Save = { text, mustArrive: false }
      // Gives 0 to 6, so today and the six days before it, which are the days read back at the
      // end.
      const daysBack = Math.floor(random() * (MOST_DAYS_BACK + 1))
      if (random() < 0.5) {
        save.date = addDays(todayIso(), -daysBack)
        // Not awaited yet, so that the colleague can save the same day while this one is still
        // being written.
        const written = writeDay(page, text, daysBack)
        if (random() < 0.5) {
          counts.colleague += 1
          const line = `Kollege ${counts.colleague};`
          await sleep(random() * 400)
          await addToDay(`${url}/api/bau/projects/${site.id}/diary/${save.date}`, session.token, line)
          saves.push({ text: line, date: save.date, mustArrive: true })
        }
        await written
      } else await reportDefect(page, text)
      saves.push(save)

      if (random() < 0.15) {
        counts.reloads += 1
        // Nobody saw how this save ended, but the text was handed to the app, so it has to arrive.
        // The toasts go with the old page, which is why outcomeOf is left out.
        save.mustArrive = true
        await sleep(random() * 300)
        await open()
        continue
      }
      const answer = await outcomeOf(page)
      save.mustArrive = answer !== 'refused'
      if (answer === 'queued') counts.queued += 1
      // A refused text is still in the form. Loading the app anew drops it, so that it does not
      // get into the next save.
      if (answer === 'refused') await open()
    }

    line.isBad = false
    // Waits about two minutes at most for the outbox to empty, and opens the app anew every 15
    // rounds. What is still waiting after that counts as lost.
    for (let tries = 0; tries < 120 && (await waitingOn(page)) > 0; tries++) {
      if (tries % 15 === 0) await open()
      await sleep(1000)
    }

    const path = `/api/bau/projects/${site.id}`
    const defects = (await ask<{ items: BauDefect[] }>(`${path}/defects`)).items
    const days = new Map<string, string>()
    for (let back = 0; back <= MOST_DAYS_BACK; back++) {
      const date = addDays(todayIso(), -back)
      days.set(date, (await ask<{ entry: BauDiaryEntry }>(`${path}/diary/${date}`)).entry.workDone)
    }
    // A diary text must be a whole line of its day, and a defect's text the whole title. 1 is
    // right, 0 is lost, and 2 or more is doubled; a text that has run together with another line
    // counts as 0.
    const arrivals = ({ text, date }: Save) =>
      date
        ? days
            .get(date)!
            .split('\n')
            .filter((line) => line === text).length
        : defects.filter(({ title }) => title === text).length
    const isLost = (save: Save) => arrivals(save) === 0
    const confirmed = saves.filter(({ mustArrive }) => mustArrive)
    // Looks at the other days only. A text that is on its own day and on another one is wrong as
    // well.
    const isElsewhere = ({ text, date }: Save) =>
      date !== undefined && [...days].some(([day, written]) => day !== date && written.includes(text))

    return [
      { what: `Texts that must arrive (seed ${SEED})`, value: confirmed.length, unit: 'entries' },
      { what: 'Of these kept on the device at first', value: counts.queued, unit: 'entries' },
      { what: 'Written by a colleague at the same moment', value: counts.colleague, unit: 'entries' },
      ...line.measured(),
      { what: 'App loaded anew while saving', value: counts.reloads, unit: 'times' },
      { what: 'Storage filled up by the cache', value: counts.filled, unit: 'times' },
      { what: 'Lost', value: confirmed.filter(isLost).length, unit: 'entries', limit: 0 },
      {
        what: 'Doubled',
        value: saves.filter((save) => arrivals(save) > 1).length,
        unit: 'entries',
        limit: 0,
      },
      {
        what: 'Written to the wrong day',
        value: saves.filter(isElsewhere).length,
        unit: 'entries',
        limit: 0,
      },
    ]
  })

async function writeDay(page: Page, text: string, daysBack: number) {
  await page.getByRole('tab', { name: 'Mängel' }).click() // the diary begins anew with today
  await page.getByRole('tab', { name: 'Bautagebuch' }).click()
  for (let back = 0; back < daysBack; back++) await page.getByRole('button', { name: 'Tag davor' }).click()
  // Goes to the end first and starts a new line, so that what the day already says is kept and the
  // text can be counted as a line.
  await page.getByLabel('Ausgeführte Leistungen').press('Control+End')
  await page.keyboard.insertText(`\n${text}`)
  // Must come right before the click: earlier toasts are marked by then, and the one of this save
  // is not.
  await forgetToasts(page)
  await page.getByRole('button', { name: /^(Eintrag|Änderungen) speichern$/ }).click()
}

/** Another foreman adds a line, on a good line. */
async function addToDay(address: string, token: string, text: string) {
  const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' }
  // 409 means that somebody else has saved the day in between. The entry is then read again and
  // the line added to the newer text, so that no other line is overwritten. Starting with 409
  // brings about the first round.
  for (let status = 409; status === 409;) {
    const { entry } = (await (await fetch(address, { headers })).json()) as { entry: BauDiaryEntry }
    const body = JSON.stringify({ ...entry, workDone: `${entry.workDone}\n${text}`.trim() })
    status = (await fetch(address, { method: 'PUT', headers, body })).status
  }
}

async function reportDefect(page: Page, text: string) {
  await page.getByRole('tab', { name: 'Mängel' }).click()
  await page.getByRole('region', { name: 'Mängel' }).getByRole('button', { name: 'Mangel erfassen' }).click()
  const sheet = page.getByRole('dialog', { name: 'Mangel erfassen' })
  await sheet.getByRole('textbox', { name: 'Mangel', exact: true }).fill(text)
  await forgetToasts(page)
  await sheet.getByRole('button', { name: 'Mangel erfassen' }).click()
}

/** Marks the toasts of earlier saves, so that none of them confirms the next one. */
const forgetToasts = (page: Page) =>
  page.evaluate(() => {
    for (const toast of document.querySelectorAll<HTMLElement>('.e-toast')) toast.dataset.old = ''
  })

/**
 * Looks every 20 ms for a toast that is not marked as old, and has no time limit of its own.
 * Toasts that fit none of the three patterns are passed over.
 */
async function outcomeOf(page: Page) {
  for (;;) {
    const told = await page.locator('.e-toast:not([data-old])').allTextContents()
    if (told.some((text) => text.includes('Ohne Netz gespeichert'))) return 'queued'
    if (told.some((text) => /Bautagebuch (gespeichert|aktualisiert)|Mangel Nr\. \d+ erfasst/.test(text)))
      return 'saved'
    if (told.some((text) => /nicht erreichbar|kein Platz|ohne Platz/.test(text))) return 'refused'
    await sleep(20)
  }
}

/** What the cache would come to after years of building sites. */
const fillWithCache = (page: Page) =>
  page.evaluate(() => {
    let number = 0
    // Tries each size once, from 4,194,304 characters down to 1, and so fills the gap ever more
    // finely. With 5,000,000 free, the first fits, the next two do not, and 524,288 fits again.
    for (let size = 2 ** 22; size >= 1; size /= 2) {
      try {
        localStorage.setItem(`zandro.bau.cache.v1:diary:old:${number++}`, 'x'.repeat(size))
      } catch {
        // full for this size
      }
    }
  })

/**
 * Saves that the device still keeps for sending; without an outbox there are none.
 */
const waitingOn = (page: Page) =>
  page.evaluate(() => (JSON.parse(localStorage.getItem('zandro.bau.outbox.v1') ?? '[]') as unknown[]).length)
