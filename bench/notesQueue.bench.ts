import { demoPassword, demoPeople, startServer } from '@vandrel/local-server'
import { chromium, type Page, type Route } from '@playwright/test'
import type { FullNote, Note } from '@vandrel/shared/wire/notes'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { notesOn } from '../e2e/notes/notesPage'
import { signInByForm } from '../e2e/testing/signInForm'
import { findChromium } from '../scripts/chromium.mjs'
import { seededRandom, type Measurement } from './measurement'

const CHANGES_PER_WINDOW = 100
const CHANGES_PER_PAGE = 10
const SEED = Number(process.env.SEED ?? 20260504)

/** 200 changes to notes, typed in two windows over a line that breaks, before a server that fails, between reloads. */
export default async function (): Promise<Measurement[]> {
  const random = seededRandom(SEED)
  const data = await mkdtemp(join(tmpdir(), 'vandrel-notes-'))
  const server = await startServer({ data, port: 0 })
  const browser = await chromium.launch({ executablePath: findChromium() })
  const counts = { cut: 0, failed: 0, reloads: 0 }
  const made: string[] = []
  const typed: { noteId: string; word: string }[] = []
  const rescued = new Set<string>()
  let isBad = true

  /** A lost answer is the nasty one: the server has the change, and the app doesn't know. */
  async function badLine(route: Route) {
    const method = route.request().method()
    const chance = isBad ? random() : 1
    if (chance < 0.3) {
      counts.cut += 1
      if (chance < 0.15) await route.fetch()
      return route.abort()
    }
    if (method !== 'PUT' || chance >= 0.45) return route.fallback()
    counts.failed += 1
    return route.fulfill({ status: chance < 0.43 ? 503 : 422, json: {} })
  }

  async function noteRescued(page: Page) {
    for (const copy of (await onDevice(page)).rescued) rescued.add(copy)
  }

  async function write(page: Page, windowName: string) {
    const notes = notesOn(page)
    let noteId = ''
    for (let change = 0; change < CHANGES_PER_WINDOW; change++) {
      if (change % CHANGES_PER_PAGE === 0) {
        if (noteId) await notes.back()
        made.push((noteId = await notes.newPage()))
        continue
      }
      const word = `${windowName}${change};`
      await notes.text.press('Control+End')
      await page.keyboard.insertText(word)
      // Like somebody who leaves as soon as the app lets them.
      await page.waitForFunction(() => dispatchEvent(new Event('beforeunload', { cancelable: true })), null, {
        polling: 20,
      })
      typed.push({ noteId, word })
      await noteRescued(page)
      if (random() < 0.12) {
        counts.reloads += 1
        await page.reload()
      }
    }
  }

  try {
    const context = await browser.newContext({
      baseURL: server.url,
      locale: 'de-DE',
      serviceWorkers: 'block',
    })
    const [first, second] = [await context.newPage(), await context.newPage()]
    await signInByForm(first)
    for (const page of [first, second]) {
      await page.goto('/notizen')
      await notesOn(page).titles.first().waitFor()
    }
    const ask = await askerOf(server.url)
    const pageCount = async () => (await ask<{ items: Note[] }>('/api/notes')).items.length
    const pagesBefore = await pageCount()

    await context.route(/\/api\/note/, badLine)
    await Promise.all([write(first, 'links'), write(second, 'rechts')])

    isBad = false
    await first.goto('/heute')
    for (let tries = 0; tries < 60 && (await onDevice(first)).waiting > 0; tries++) await sleep(500)
    await noteRescued(first)

    const texts = new Map<string, string>()
    for (const id of made)
      texts.set(id, JSON.stringify((await ask<Partial<FullNote>>(`/api/notes/${id}`)).content ?? null))
    const missing = typed.filter(({ noteId, word }) => !texts.get(noteId)?.includes(word))
    const lost = missing.filter(({ word }) => ![...rescued].some((copy) => copy.includes(word)))
    const lostPages = [...texts.values()].filter((text) => text === 'null').length

    return [
      { what: `Changes made (seed ${SEED})`, value: made.length + typed.length, unit: 'changes' },
      { what: 'Connections cut', value: counts.cut, unit: 'times' },
      { what: 'Saves answered with an error', value: counts.failed, unit: 'times' },
      { what: 'App loaded anew', value: counts.reloads, unit: 'times' },
      { what: 'Dropped, with a rescue copy', value: missing.length - lost.length, unit: 'changes' },
      { what: 'Still on the device', value: (await onDevice(first)).waiting, unit: 'changes', limit: 0 },
      {
        what: 'Neither on the server nor reported as dropped',
        value: lost.length + lostPages,
        unit: 'changes',
        limit: 0,
      },
      {
        what: 'Doubled',
        value: (await pageCount()) - pagesBefore - made.length + lostPages,
        unit: 'pages',
        limit: 0,
      },
    ]
  } finally {
    await browser.close()
    await server.stop()
    await rm(data, { recursive: true, force: true })
  }
}

/** How many changes wait in the device's database, and the rescue copies there as text. */
const onDevice = (page: Page) =>
  page.evaluate(async () => {
    const opening = indexedDB.open('zandro-notes')
    await new Promise((opened) => opening.addEventListener('success', opened))
    const reading = opening.result.transaction(['ops', 'cache'])
    const [ops, cached] = [reading.objectStore('ops').count(), reading.objectStore('cache').getAll()]
    await new Promise((read) => reading.addEventListener('complete', read))
    opening.result.close()
    const copies = cached.result.filter((value) => value?.at)
    return { waiting: ops.result, rescued: copies.map((copy) => JSON.stringify(copy)) }
  })

/** Looks at what the server really has, past the bad line. */
async function askerOf(url: string) {
  const body = JSON.stringify({ email: demoPeople.owner.login, password: demoPassword })
  const login = await fetch(`${url}/api/auth/login`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body,
  })
  const headers = { Authorization: `Bearer ${((await login.json()) as { token: string }).token}` }
  return async <T>(path: string) => (await (await fetch(url + path, { headers })).json()) as T
}
