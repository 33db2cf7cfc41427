import { demoPassword, demoPeople, startServer } from '@vandrel/local-server'
import { chromium, type Page, type Route } from '@playwright/test'
import { addDays, todayIso } from '@vandrel/shared'
import type { CaseRecord } from '@vandrel/shared/wire/cases'
import type { BauDefect, BauDiaryEntry } from '@vandrel/shared/wire/construction'
import type { AuthSession } from '@vandrel/shared/wire/session'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { findChromium } from '../scripts/chromium.mjs'
import { seededRandom, type Measurement } from './measurement'

const SAVES = Number(process.env.SAVES ?? 100)
const MOST_DAYS_BACK = 6
const SEED = Number(process.env.SEED ?? 20260504)

interface Save {
  text: string
  /** The diary day; none for a defect. */
  date?: string
  isConfirmed: boolean
}

/** 100 diary days and defects saved on a building site: the line breaks, the app is closed, its storage runs full. */
export default async function (): Promise<Measurement[]> {
  const random = seededRandom(SEED)
  const data = await mkdtemp(join(tmpdir(), 'vandrel-site-'))
  const server = await startServer({ data, port: 0 })
  const browser = await chromium.launch({ executablePath: findChromium() })
  const counts = { cut: 0, lostAnswers: 0, failed: 0, reloads: 0, filled: 0, queued: 0 }
  const saves: Save[] = []
  let isBad = true

  /** A lost answer is the nasty one: the server has the entry, and the app doesn't know. */
  async function badLine(route: Route) {
    const fate = isBad ? random() : 1
    if (fate < 0.2) {
      counts.cut += 1
      return route.abort()
    }
    if (fate < 0.4) {
      counts.lostAnswers += 1
      await route.fetch()
      return route.abort()
    }
    if (fate >= 0.45 || route.request().method() === 'GET') return route.fallback()
    counts.failed += 1
    return route.fulfill({ status: 503, json: {} })
  }

  try {
    const login = await fetch(`${server.url}/api/auth/login`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ email: demoPeople.owner.login, password: demoPassword }),
    })
    const { token, user, tenant } = (await login.json()) as AuthSession
    const headers = { Authorization: `Bearer ${token}` }
    const ask = async <T>(path: string) => (await (await fetch(server.url + path, { headers })).json()) as T
    const site = (await ask<CaseRecord[]>('/api/cases')).find(({ name }) => name === 'Praxis Lindner')!

    const context = await browser.newContext({
      baseURL: server.url,
      locale: 'de-DE',
      serviceWorkers: 'block',
    })
    const page = await context.newPage()
    await page.goto('/api/health')
    await page.evaluate(
      ([key, session]) => {
        localStorage.setItem('zandro.token', key!)
        localStorage.setItem('zandro.session', session!)
      },
      [token, JSON.stringify({ user, tenant })],
    )
    page.on('dialog', (leaving) => leaving.accept()) // the app asks before edits are lost
    const open = () => page.goto(`/projekte/${site.id}?tab=bau`)
    await open()
    await context.route('**/api/bau/**', badLine)

    while (saves.filter(({ isConfirmed }) => isConfirmed).length < SAVES) {
      if (random() < 0.1) {
        counts.filled += 1
        await fillWithCache(page)
      }
      const text = `Eintrag ${saves.length + 1};`
      const save: Save = { text, isConfirmed: false }
      const daysBack = Math.floor(random() * (MOST_DAYS_BACK + 1))
      if (random() < 0.5) {
        save.date = addDays(todayIso(), -daysBack)
        await writeDay(page, text, daysBack)
      } else await reportDefect(page, text)
      saves.push(save)

      if (random() < 0.15) {
        counts.reloads += 1
        await open()
        continue
      }
      const answer = await outcomeOf(page)
      save.isConfirmed = answer !== 'refused'
      if (answer === 'queued') counts.queued += 1
      if (answer === 'refused') await open()
    }

    isBad = false
    for (let tries = 0; tries < 60 && (await waitingOn(page)) > 0; tries++) {
      await open()
      await sleep(1000)
    }

    const path = `/api/bau/projects/${site.id}`
    const defects = (await ask<{ items: BauDefect[] }>(`${path}/defects`)).items
    const days = new Map<string, string>()
    for (let back = 0; back <= MOST_DAYS_BACK; back++) {
      const date = addDays(todayIso(), -back)
      days.set(date, (await ask<{ entry: BauDiaryEntry }>(`${path}/diary/${date}`)).entry.workDone)
    }
    const arrivals = ({ text }: Save) => defects.filter(({ title }) => title === text).length
    /** Newer text of a day takes the place of older text; also that of a save cut off by closing the app. */
    const isLost = (save: Save) =>
      save.date
        ? !saves
            .slice(saves.indexOf(save))
            .some((one) => one.date === save.date && one.text === days.get(save.date!))
        : arrivals(save) === 0
    const confirmed = saves.filter(({ isConfirmed }) => isConfirmed)
    const isElsewhere = ({ text, date }: Save) =>
      date !== undefined && [...days].some(([day, written]) => day !== date && written.includes(text))

    return [
      { what: `Confirmed on the screen (seed ${SEED})`, value: confirmed.length, unit: 'entries' },
      { what: 'Of these kept on the device at first', value: counts.queued, unit: 'entries' },
      { what: 'Connections cut before the server got it', value: counts.cut, unit: 'times' },
      { what: 'Answers lost on the way back', value: counts.lostAnswers, unit: 'times' },
      { what: 'Answered with an error', value: counts.failed, unit: 'times' },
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
  } finally {
    await browser.close()
    await server.stop()
    await rm(data, { recursive: true, force: true })
  }
}

async function writeDay(page: Page, text: string, daysBack: number) {
  await page.getByRole('tab', { name: 'Mängel' }).click() // the diary begins anew with today
  await page.getByRole('tab', { name: 'Bautagebuch' }).click()
  for (let back = 0; back < daysBack; back++) await page.getByRole('button', { name: 'Tag davor' }).click()
  await page.getByLabel('Ausgeführte Leistungen').fill(text)
  await forgetToasts(page)
  await page.getByRole('button', { name: /^(Eintrag|Änderungen) speichern$/ }).click()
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
    for (let size = 2 ** 22; size >= 1; size /= 2) {
      try {
        localStorage.setItem(`zandro.bau.cache.v1:diary:old:${number++}`, 'x'.repeat(size))
      } catch {
        // full for this size
      }
    }
  })

const waitingOn = (page: Page) =>
  page.evaluate(() => (JSON.parse(localStorage.getItem('zandro.bau.outbox.v1') ?? '[]') as unknown[]).length)
