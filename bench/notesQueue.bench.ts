/*
 * Types words into notes in two windows of one device over a bad line, and checks that each word
 * ends up on the server or in a rescue copy. Both windows run `write` at once and share `made`,
 * `typed` and `rescued`. Afterwards the line turns good, the queue in IndexedDB gets time to
 * empty, and the server's texts are compared with what was typed. A word found in neither place
 * counts as lost.
 */
import type { Page } from '@playwright/test'
import type { FullNote, Note } from '@vandrel/shared/wire/notes'
import { setTimeout as sleep } from 'node:timers/promises'
import { notesOn } from '../e2e/notes/notesPage.ts'
import { badLine, handOver, runFaults, SEED } from './faults.ts'
import { signIn } from './pages.ts'

const CHANGES_PER_WINDOW = 100
/**
 * Each tenth change, from change 0 on, opens a new page: 10 pages and 90 words per window, so 20
 * and 180 in all.
 */
const CHANGES_PER_PAGE = 10

/** 200 changes to notes, typed in two windows over a line that breaks, before a server that fails, between reloads. */
export default () =>
  runFaults(async ({ url, random, ask, openDevice }) => {
    // Most failures pass; what the server refuses for good is dropped, with a rescue copy. A refused new page is no loss.
    const line = badLine(random, (method) => {
      if (method !== 'PUT') return null
      // While the line is bad, a tenth of the PUTs get this far, so about 8 in 100 are answered
      // with 503 and 2 in 100 with 422.
      return random() < 0.8 ? 503 : 422
    })
    const counts = { reloads: 0 }
    const made: string[] = []
    const typed: { noteId: string; word: string }[] = []
    const rescued = new Set<string>()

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
        // No other change has this word, and the semicolon keeps `links1` from matching `links11`,
        // so a plain text search settles whether it arrived.
        const word = `${windowName}${change};`
        await notes.text.press('Control+End')
        await page.keyboard.insertText(word)
        // Like somebody who leaves as soon as the app lets them.
        await page.waitForFunction(
          () => dispatchEvent(new Event('beforeunload', { cancelable: true })),
          null,
          {
            polling: 20,
          },
        )
        // Listed only after a `beforeunload` event went through uncancelled; until then the app
        // hasn't let the typist go.
        typed.push({ noteId, word })
        await noteRescued(page)
        if (random() < 0.12) {
          counts.reloads += 1
          await page.reload()
        }
      }
    }

    const device = await openDevice()
    const [first, second] = [await device.newPage(), await device.newPage()]
    await handOver(first, await signIn(url), '/notizen')
    await second.goto('/notizen')
    for (const page of [first, second]) await notesOn(page).titles.first().waitFor()
    const pageCount = async () => (await ask<{ items: Note[] }>('/api/notes')).items.length
    const pagesBefore = await pageCount()

    await device.route(/\/api\/note/, line.pass)
    await Promise.all([write(first, 'links'), write(second, 'rechts')])

    line.isBad = false
    await first.goto('/heute')
    for (let tries = 0; tries < 60 && (await onDevice(first)).waiting > 0; tries++) await sleep(500)
    await noteRescued(first)

    const texts = new Map<string, string>()
    for (const id of made)
      texts.set(id, JSON.stringify((await ask<Partial<FullNote>>(`/api/notes/${id}`)).content ?? null))
    const missing = typed.filter(({ noteId, word }) => !texts.get(noteId)?.includes(word))
    const lost = missing.filter(({ word }) => ![...rescued].some((copy) => copy.includes(word)))
    // A page without content on the server became the text `null` above. Doubled pages need this
    // count too: 25 pages at the end, 5 before, 20 made and 1 lost mean 1 doubled, which would
    // otherwise cancel out to 0.
    const lostPages = [...texts.values()].filter((text) => text === 'null').length

    return [
      { what: `Changes made (seed ${SEED})`, value: made.length + typed.length, unit: 'changes' },
      ...line.measured(),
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
  })

/** How many changes wait in the device's database, and the rescue copies there as text. */
const onDevice = (page: Page) =>
  page.evaluate(async () => {
    const opening = indexedDB.open('zandro-notes')
    await new Promise((opened) => opening.addEventListener('success', opened))
    // One transaction over both stores shows queue and copies at the same moment, and after its
    // `complete` event both results can be read.
    const reading = opening.result.transaction(['ops', 'cache'])
    const [ops, cached] = [reading.objectStore('ops').count(), reading.objectStore('cache').getAll()]
    await new Promise((read) => reading.addEventListener('complete', read))
    opening.result.close()
    const copies = cached.result.filter((value) => value?.at)
    return { waiting: ops.result, rescued: copies.map((copy) => JSON.stringify(copy)) }
  })
