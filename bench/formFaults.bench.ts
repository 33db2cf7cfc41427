import { demoPassword, demoPeople, startServer } from '@vandrel/local-server'
import { chromium, type Page, type Route } from '@playwright/test'
import type { DocumentDetail, DocumentSummary } from '@vandrel/shared/wire/documents'
import type { FormRecord } from '@vandrel/shared/wire/forms'
import type { AuthSession } from '@vandrel/shared/wire/session'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { findChromium } from '../scripts/chromium.mjs'
import { seededRandom, type Measurement } from './measurement'

const SUBMISSIONS = 100
const SEED = Number(process.env.SEED ?? 20260504)
const FORM = 'Mängelanzeige'

/** 100 defects reported by two colleagues who share a phone, over a line that breaks, between reloads. */
export default async function (): Promise<Measurement[]> {
  const random = seededRandom(SEED)
  const data = await mkdtemp(join(tmpdir(), 'vandrel-forms-'))
  const server = await startServer({ data, port: 0 })
  const browser = await chromium.launch({ executablePath: findChromium() })
  const counts = { cut: 0, lostAnswers: 0, failed: 0, reloads: 0, changes: 0, queued: 0 }
  /** What the screen called submitted or saved, and by whom. */
  const shown = new Map<string, string>()
  let isBad = true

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
    if (fate >= 0.45) return route.fallback()
    counts.failed += 1
    return route.fulfill({ status: 503, json: {} })
  }

  const signIn = async (login: string): Promise<AuthSession> =>
    (
      await fetch(`${server.url}/api/auth/login`, {
        method: 'POST',
        headers: { 'Content-Type': 'application/json' },
        body: JSON.stringify({ email: login, password: demoPassword }),
      })
    ).json() as Promise<AuthSession>

  try {
    const people = await Promise.all([demoPeople.owner, demoPeople.member].map(({ login }) => signIn(login)))
    const headers = { Authorization: `Bearer ${people[0]!.token}` }
    const ask = async <T>(path: string) => (await (await fetch(server.url + path, { headers })).json()) as T
    const form = (await ask<FormRecord[]>('/api/forms')).find(({ name }) => name === FORM)!

    const context = await browser.newContext({
      baseURL: server.url,
      locale: 'de-DE',
      serviceWorkers: 'block',
    })
    const page = await context.newPage()
    await context.route('**/api/forms/*/submissions', badLine)

    async function handOver({ token, user, tenant }: AuthSession, path: string) {
      await page.goto('/api/health') // nothing of the app runs while the session changes
      await page.evaluate(
        ([key, session]) => {
          localStorage.setItem('zandro.token', key!)
          localStorage.setItem('zandro.session', session!)
        },
        [token, JSON.stringify({ user, tenant })],
      )
      await page.goto(path)
    }

    let person = people[0]!
    const open = () => handOver(person, `/formulare/${form.id}`)
    await open()
    for (let number = 1; number <= SUBMISSIONS;) {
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
        await page.getByRole('button', { name: 'Noch eins ausfüllen' }).click()
      }
    }

    isBad = false
    for (const one of people) {
      await handOver(one, '/heute')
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
      { what: 'Connections cut before the server got it', value: counts.cut, unit: 'times' },
      { what: 'Answers lost on the way back', value: counts.lostAnswers, unit: 'times' },
      { what: 'Answered with an error', value: counts.failed, unit: 'times' },
      { what: 'App loaded anew while submitting', value: counts.reloads, unit: 'times' },
      { what: 'Phone handed to the other colleague', value: counts.changes, unit: 'times' },
      {
        what: 'Lost',
        value: all.filter(([text]) => papersOf(text).length === 0).length,
        unit: 'forms',
        limit: 0,
      },
      {
        what: 'Doubled',
        value: all.filter(([text]) => papersOf(text).length > 1).length,
        unit: 'forms',
        limit: 0,
      },
      {
        what: 'Sent as someone else',
        value: all.filter(([text, name]) => papersOf(text).some(({ history }) => history[0]?.actor !== name))
          .length,
        unit: 'forms',
        limit: 0,
      },
    ]
  } finally {
    await browser.close()
    await server.stop()
    await rm(data, { recursive: true, force: true })
  }
}

/** Fills the open form in and submits it, or loads the app anew in the middle of that. */
async function report(page: Page, text: string, isReloading: boolean) {
  await page.getByRole('textbox', { name: 'Projekt / Baustelle' }).fill('Küche Hofer')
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
