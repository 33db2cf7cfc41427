/*
 * Checks that no sentence gets lost when two people write one letter while saving is unreliable. A
 * colleague writes straight to the server, while the user types in a real page whose saves pass
 * over a bad line; reloads, merges and restores are mixed in at random. In the end each sentence
 * must be on the server or in a draft on the device, unless a restore dropped it after a warning.
 */
import { makeText, paragraph, type RichTextNode } from '@vandrel/shared'
import type { EditorDoc } from '@vandrel/shared/wire/editor'
import { badLine, runFaults } from './faults.ts'
import { newDevice, signIn } from './pages.ts'

const EDITS = 200
const TEXT = '.ed-prose'

/**
 * Works on any structure by searching its JSON. The full stop belongs to the match, so "Satz 12."
 * is not taken for "Satz 1.".
 */
const sentencesIn = (anything: unknown): string[] => JSON.stringify(anything).match(/Satz \d+\./g) ?? []

/** A colleague on a good line, who opens the letter anew for every sentence. */
async function colleagueAt(url: string, token: string) {
  const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' }
  const call = (method: string, path: string, body?: object) =>
    fetch(`${url}/api/editor-docs${path}`, { method, headers, body: JSON.stringify(body) })
  const content = { type: 'doc', content: [paragraph(makeText('Sehr geehrte Frau Hofer,'))] }
  const created = await call('POST', '', { title: 'Brief', kind: 'letter', content, meta: {}, version: 0 })
  const { id } = (await created.json()) as EditorDoc
  const read = async () => (await (await call('GET', `/${id}`)).json()) as EditorDoc

  async function write(sentence: string) {
    const { content, meta, version } = await read()
    // The colleague writes at the top and the user at the end, so their sentences fall into
    // different blocks.
    const blocks = [paragraph(makeText(sentence)), ...(content as RichTextNode).content!]
    const answer = await call('PUT', `/${id}`, { content: { type: 'doc', content: blocks }, meta, version })
    // The version sent is the one just read. A 409 says that someone saved in between, so the
    // letter is read again and the sentence put into its newer state.
    if (answer.status === 409) await write(sentence)
  }
  return { id, read, write }
}

export default () =>
  runFaults(async ({ url, browser, random }) => {
    const happens = (likelihood: number) => random() < likelihood
    const line = badLine(random, () => 500)
    const session = await signIn(url)
    const colleague = await colleagueAt(url, session.token)
    const page = await newDevice(browser, session)
    // Accepts dialogs, such as a question about unsaved changes, so that opening the letter anew
    // is not held up.
    page.on('dialog', (dialog) => dialog.accept())
    // Only the page's saves meet the bad line. Its reads fall through, and the colleague's calls
    // come from outside the page and never pass this route.
    await page.route('**/api/editor-docs/*', (route) =>
      route.request().method() === 'PUT' ? line.pass(route) : route.fallback(),
    )

    const button = (name: string) => page.getByRole('button', { name })
    const onPage = async () => sentencesIn(await page.locator(TEXT).textContent())
    const counts = { reloads: 0, merges: 0 }
    const written: string[] = []
    const overwritten = new Set<string>()

    async function open() {
      await page.goto(`${url}/dokumente/${colleague.id}`)
      await page.locator(`${TEXT}[contenteditable=true]`).waitFor()
    }

    async function type(sentence: string) {
      await page.locator(`${TEXT} > :last-child`).click()
      await page.keyboard.press('End')
      await page.keyboard.press('Enter')
      await page.keyboard.insertText(sentence)
      await page.locator(TEXT).getByText(sentence).waitFor()
      // About three in ten sentences are not saved by hand, so a reload may meet text that the
      // server does not have yet.
      if (happens(0.7)) await page.keyboard.press('Control+s')
    }

    async function merge() {
      if (!(await button('Zusammenführen').isVisible())) return
      counts.merges += 1
      await button('Zusammenführen').click()
      // Waits until the merge has ended, so that the next sentence is not typed into a letter
      // about to change.
      await page.locator('.banners [aria-busy=true]').waitFor({ state: 'detached' })
    }

    async function restore() {
      if (!(await button('Wiederherstellen').isVisible())) return
      const isWarned = await page.getByText('Wiederherstellen überschreibt sie.').isVisible()
      const before = await onPage()
      await button('Wiederherstellen').click()
      const after = await onPage()
      // A sentence that a restore removes is excused only if the page had warned of it. Without
      // the warning it stays out of this set and can count as lost.
      if (isWarned) before.filter((one) => !after.includes(one)).forEach((one) => overwritten.add(one))
      await page.locator('.banner-leave-active').waitFor({ state: 'detached' })
    }

    await open()
    for (let edit = 1; edit <= EDITS; edit++) {
      const sentence = `Satz ${edit}.`
      await (happens(0.15) ? colleague.write(sentence) : type(sentence))
      written.push(sentence)
      if (happens(0.7)) await merge()
      if (happens(0.1)) {
        counts.reloads += 1
        await open()
        if (happens(0.7)) await restore()
      } else if (happens(0.15)) await restore()
    }

    // Opening leaves on the device only what it offers.
    await open()
    // Drafts lie under a common prefix in the page's storage. Their values are JSON text, in which
    // the sentences are found just as in the server's letter.
    const offered = await page.evaluate(() =>
      Object.entries(localStorage).filter(([key]) => key.startsWith('zandro.editor.draft.')),
    )
    const kept = new Set(sentencesIn([await colleague.read(), offered]))
    const gone = written.filter((sentence) => !kept.has(sentence))
    // If 3 of 200 sentences are neither on the server nor in a draft, and 2 of those went in a
    // restore with a warning, 1 is lost, which is over the limit of 0.
    const lost = gone.filter((sentence) => !overwritten.has(sentence))
    return [
      { what: 'Sentences written by two people', value: written.length, unit: '' },
      ...line.measured(),
      { what: 'Reloads', value: counts.reloads, unit: '' },
      { what: 'Conflicts merged', value: counts.merges, unit: '' },
      { what: 'Overwritten by a restore, after its warning', value: gone.length - lost.length, unit: '' },
      { what: 'Neither on the server nor offered for restoring', value: lost.length, unit: '', limit: 0 },
    ]
  })
