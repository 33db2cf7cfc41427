/*
 * Runs real server processes on a temporary data folder and checks what survives a full disk, a
 * SIGKILL, a second server and an unusable folder. `start` launches a process and gives its
 * address, or null if it ended without naming one; `callerOf` signs in there and gives a function
 * for further calls. Each test gets a fresh folder, and processes still alive at its end are
 * killed before the folder is deleted.
 */
import { spawn, type ChildProcess } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { createServer, type AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { demoPassword, demoPeople } from '../accounts/demoPeople'
import type { Answer } from '../testing/startTestServer'

const MAIN = fileURLToPath(new URL('../main.ts', import.meta.url))
/**
 * The unit in which a POSIX `sh` counts `ulimit -f`. The number of blocks is rounded up: 100,000
 * bytes give 195.3, so 196 blocks or 100,352 bytes.
 */
const BLOCK_BYTES = 512

let data: string
const started = new Set<ChildProcess>()

beforeEach(() => {
  data = mkdtempSync(join(tmpdir(), 'vandrel-mishaps-'))
})
afterEach(() => {
  // Also ends servers that a failed test left behind. The kill isn't awaited, so a dying process
  // may still disturb the deletion; the retries below allow for that.
  for (const child of started) child.kill('SIGKILL')
  rmSync(data, { recursive: true, force: true, maxRetries: 3 })
})

/** A server as people start it, in a process of its own. None of its files may grow beyond `maxBytes`. */
async function start({ folder = data, maxBytes = Infinity, options = [] as string[] } = {}) {
  const limit = maxBytes === Infinity ? 'unlimited' : Math.ceil(maxBytes / BLOCK_BYTES)
  const command = [process.execPath, '--import', 'tsx', MAIN, '--port', '0', '--quiet', '--data', folder]
  // `exec` puts Node in the place of the shell, so that signals sent to `child` reach the server
  // itself. The second `sh` only fills `$0`; the command and its options arrive as `$@`.
  const child = spawn('sh', ['-c', `ulimit -f ${limit} && exec "$@"`, 'sh', ...command, ...options])
  started.add(child)
  let said = ''
  child.stdout.on('data', (text) => (said += text))
  child.stderr.on('data', (text) => (said += text))
  // `close` comes after both output streams have ended, so `said` is complete once this resolves.
  // Tests that expect a refusal rely on that when they read the message.
  const ended = once(child, 'close')
  const url = await Promise.race([
    ended.then(() => null),
    new Promise<string>((found) =>
      child.stdout.on('data', () => {
        // `said` already holds the current chunk, because listeners run in the order in which they
        // were added.
        const address = /http:\S+/.exec(said)?.[0]
        if (address) found(address)
      }),
    ),
  ])
  return {
    url,
    said: () => said,
    isRunning: () => child.exitCode === null && child.signalCode === null,
    async kill() {
      child.kill('SIGKILL')
      await ended
    },
  }
}

/**
 * For a `FormData` body the content type is left to `fetch`, which has to add the boundary of the
 * parts. Without a body, `JSON.stringify` gives undefined and nothing is sent.
 */
async function callerOf(url: string | null) {
  const call = (method: string, path: string, body?: unknown, token = '') =>
    fetch(`${url}/api${path}`, {
      method,
      headers: {
        Authorization: `Bearer ${token}`,
        ...(!(body instanceof FormData) && { 'Content-Type': 'application/json' }),
      },
      body: body instanceof FormData ? body : JSON.stringify(body),
    })
  const login = await call('POST', '/auth/login', { email: demoPeople.owner.login, password: demoPassword })
  const { token } = (await login.json()) as { token: string }
  return (method: string, path: string, body?: unknown) => call(method, path, body, token)
}

it('loses nothing that it confirmed when the disk is full and it is killed at any moment', async () => {
  // Leaves a journal behind, whose size the first round needs, and the lock of a killed server.
  await (await start()).kill()
  const confirmed = { todos: new Set<string>(), papers: new Map<string, string>() }
  let refused = 0

  for (let round = 0; round < 8; round++) {
    // Even rounds leave 50,000 to 200,000 bytes beyond the journal's present size, odd rounds have
    // no limit. So the kill hits both a full and a roomy disk.
    const room = round % 2 === 0 ? 50_000 + Math.random() * 150_000 : Infinity
    const server = await start({ maxBytes: statSync(join(data, 'journal.ndjson')).size + room })
    const call = await callerOf(server.url)
    let isOver = false
    const work = async (worker: number) => {
      for (let at = 0; !isOver; at++) {
        const text = `Probe ${round}.${worker}.${at}`
        const isPaper = at % 4 === 0
        const paper = new FormData()
        paper.append('file', new File([text], `${text}.txt`, { type: 'text/plain' }))
        const answer = isPaper
          ? await call('POST', '/documents', paper)
          : await call('POST', '/todos', { title: text })
        const body = (await answer.json()) as Answer['body']
        if (answer.status === 507) {
          refused += 1
          expect(body.error.message).toContain('Der Speicher ist voll')
        } else {
          expect(answer.status).toBe(201)
          // Noted only after the 201 has arrived. A record whose answer was cut off may be there
          // or not, and the test demands neither.
          if (isPaper) confirmed.papers.set(body.document.id, text)
          else confirmed.todos.add(body.id)
        }
      }
    }
    const refusedBefore = refused
    // Not awaited here, since the workers go on until `isOver` is set or the kill breaks off their
    // calls. `allSettled` collects those rejections instead of failing at the first.
    const works = Promise.allSettled(Array.from({ length: 8 }, (_, worker) => work(worker)))
    if (room < Infinity) {
      // `refused` counts over all rounds, so it must rise above its value at the start of this
      // one.
      await vi.waitFor(() => expect(refused, server.said()).toBeGreaterThan(refusedBefore), 120_000)
    }
    await wait(300 + Math.random() * 1500)
    expect(server.isRunning(), server.said()).toBe(true)
    isOver = true
    await server.kill()
    const faults = (await works).flatMap((one) => (one.status === 'rejected' ? [one.reason] : []))
    // `fetch` rejects with a `TypeError` when the connection breaks. A failed `expect` in a worker
    // is no `TypeError`, so it still comes to light here.
    expect(faults.filter((fault) => !(fault instanceof TypeError))).toEqual([]) // its calls broke off
  }

  const { url } = await start()
  const call = await callerOf(url)
  const kept = readFileSync(join(data, 'journal.ndjson'), 'utf8')
  const lost = [...confirmed.todos].filter((id) => !kept.includes(id))
  for (const [id, text] of confirmed.papers) {
    if ((await (await call('GET', `/documents/${id}/file`)).text()) !== text) lost.push(id)
  }
  expect(lost).toEqual([])
}, 400_000)

it('leaves a folder alone that another server works with', async () => {
  const first = await start()
  // Even with `--fresh` the second server must give up before it touches anything: the first still
  // answers and `files` is still there.
  const second = await start({ options: ['--fresh'] })
  expect(second).toMatchObject({ url: null })
  expect(second.said()).toMatch(
    /^Mit dem Datenordner .* arbeitet schon ein anderer Server\. Beende ihn zuerst\.\n$/,
  )
  expect((await (await callerOf(first.url))('GET', '/documents')).status).toBe(200)
  expect(existsSync(join(data, 'files'))).toBe(true)
})

it('takes over the folder of a killed server, although another program has got its port since', async () => {
  await (await start()).kill()
  const silent = createServer().listen(0, '127.0.0.1')
  await once(silent, 'listening')
  const lock = join(data, 'server.lock')
  const [, pid] = readFileSync(lock, 'utf8').split(' ')
  // Keeps the dead process's id but names a port where someone listens and never speaks. The lock
  // check then runs into its timeout, asks for the process, finds none and lets the lock give way.
  writeFileSync(lock, `${(silent.address() as AddressInfo).port} ${pid}`)
  const { url, said } = await start()
  silent.close()
  expect(url, said()).not.toBeNull()
})

it('says in a sentence that it can use no such folder, and ends', async () => {
  const file = join(data, 'datei')
  writeFileSync(file, '')
  // One path is a file itself, the other lies below a file. The pattern allows a single line, so a
  // stack trace would fail the test.
  for (const folder of [file, join(file, 'darunter')]) {
    const server = await start({ folder })
    expect(server).toMatchObject({ url: null })
    expect(server.said()).toMatch(/^Der Datenordner .* lässt sich nicht benutzen: [^\n]*\n$/)
  }
})
