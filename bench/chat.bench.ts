/*
 * Measures the chat: its cold start, what a streamed word costs below a short and a long thread,
 * and how quickly a key reacts while an answer streams. Thread and answer are both made up: a
 * route supplies the messages, and a replaced `fetch` in the page supplies the stream. The test
 * sends a question, waits until `streamWords` exists, and then decides itself when words come and
 * how many.
 */
import { chromium, type Browser, type Page } from '@playwright/test'
import type { AuthSession } from '@vandrel/shared/wire/session'
import { findChromium } from '../scripts/chromium.mjs'
import { measureColdStart } from './coldStart.ts'
import { median, type Measurement } from './measurement.ts'
import { keepSignedIn, newDevice, signIn } from './pages.ts'
import { serveClient } from './serveClient.ts'
import { slowDown, slowUser } from './slowUser.ts'

const TOKENS = 150
const TOKEN_PAUSE_MS = 30
const FIELD = '.composer textarea'

declare global {
  interface Window {
    /** Streams so many words of the running answer. */
    streamWords(count: number): Promise<void>
  }
}

function conversationOf(length: number) {
  const at = new Date().toISOString()
  // Questions and answers alternate, starting with a question, so an even length ends with an
  // answer. The answers hold bold text, so that there is Markdown to render.
  const messages = Array.from({ length }, (_, n) => ({
    id: `m${n}`,
    role: n % 2 ? 'assistant' : 'user',
    content: n % 2 ? 'Bis Freitag sparst Du **92,15 €** Skonto. '.repeat(6) : 'Was lohnt sich diese Woche?',
    status: 'done',
    createdAt: at,
  }))
  return { conversation: { id: 'bench', title: 'Skonto', kind: 'chat', updatedAt: at }, messages }
}

/** Runs in the page. The answer comes from here, so that the line costs nothing and its pace is ours. */
function playAnswers(pause: number) {
  const realFetch = window.fetch
  window.fetch = async (url, request) => {
    if (!String(url).endsWith('/api/ask')) return realFetch(url, request)
    // Turns each event written into a server-sent event, a `data:` line with JSON and an empty
    // line after it, encoded as bytes because a response body needs them.
    const { readable: body, writable } = new TransformStream<object, Uint8Array>({
      transform(event, line) {
        line.enqueue(new TextEncoder().encode(`data: ${JSON.stringify(event)}\n\n`))
      },
    })
    const events = writable.getWriter()
    // Not awaited: the write can settle only when someone reads the stream, and nobody can before
    // the response below is returned.
    void events.write({ type: 'start', runId: 'run', conversationId: 'bench' })
    // Set only once the app has asked its question, so its presence tells the test that the stream
    // is open.
    window.streamWords = async (count) => {
      for (let word = 1; word <= count; word++) {
        // Each 40th word ends a paragraph, so 150 words bring three breaks, at 40, 80 and 120.
        await events.write({ type: 'token', text: word % 40 ? 'Rechnung ' : 'bezahlt.\n\n' })
        await new Promise((resolve) => setTimeout(resolve, pause))
      }
    }
    return new Response(body, { headers: { 'Content-Type': 'text/event-stream' } })
  }
}

/** What a word of an answer, and a key typed meanwhile, cost the page below a thread of this length. */
async function streamBelow(browser: Browser, url: string, session: AuthSession, length: number) {
  const page = await newDevice(browser, session)
  await page.addInitScript(playAnswers, TOKEN_PAUSE_MS)
  await page.route('**/api/conversations/bench', (route) => route.fulfill({ json: conversationOf(length) }))
  await page.goto(`${url}/c/bench`)
  await page
    .locator('article')
    .nth(length - 1)
    .waitFor()
  await page.locator(FIELD).fill('Und nächste Woche?')
  await page.keyboard.press('Enter')
  await page.waitForFunction(() => 'streamWords' in window)
  // The first words go uncounted, so that setting up the new answer does not weigh on the cost of
  // a word.
  await page.evaluate(() => window.streamWords(20))

  const devTools = await slowDown(page)
  // Counts the time the thread really computes, not the time that passes, so the 30 ms pauses
  // between words stay out.
  await devTools.send('Performance.enable', { timeDomain: 'threadTicks' })
  // The metric is in seconds and adds up from the start, so the cost is the difference of two
  // readings: 600 ms more after 150 words are 4 ms a word.
  const busyMs = async () =>
    (await devTools.send('Performance.getMetrics')).metrics.find(({ name }) => name === 'TaskDuration')!
      .value * 1000
  const before = await busyMs()
  await page.evaluate((count) => window.streamWords(count), TOKENS)
  const token = ((await busyMs()) - before) / TOKENS

  const user = await slowUser(page, {})
  // `void` keeps the promise from being returned, so the call does not wait for the stream's end.
  // 1000 words take at least 30 seconds, during which the keys are typed.
  await page.evaluate(() => void window.streamWords(1000))
  const keys: number[] = []
  for (const key of 'skonto') keys.push(await user.key(key))
  await page.close()
  return { token, key: median(keys) }
}

export default async function measureChat(): Promise<Measurement[]> {
  const server = await serveClient()
  const browser = await chromium.launch({ executablePath: findChromium() })
  try {
    const session = await signIn(server.url)
    // The cold start opens contexts of its own, so the session has to be handed to each of their
    // pages through `prepare`.
    const chat = { url: server.url, control: FIELD, prepare: (page: Page) => keepSignedIn(page, session) }
    const short = await streamBelow(browser, server.url, session, 2)
    const long = await streamBelow(browser, server.url, session, 200)
    return [
      ...(await measureColdStart(browser, 'Chat', chat, { time: 1500, files: 40, kilobytes: 280 })),
      { what: 'A token below 2 messages', value: short.token, unit: 'ms' },
      {
        what: 'A token below 200 messages, against that',
        value: long.token / short.token,
        unit: 'times',
        limit: 2,
      },
      {
        what: 'A key typed while an answer streams below 200 messages',
        value: long.key,
        unit: 'ms',
        limit: 16,
      },
    ]
  } finally {
    await browser.close()
    await server.stop()
  }
}
