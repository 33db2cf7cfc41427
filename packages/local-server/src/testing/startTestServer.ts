import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { demoPassword, demoPeople } from '../accounts/demoPeople'
import { startServer, type StartOptions } from '../index'

/** Those of the demo firms who sign in with the password alone. */
export type DemoCaller = Exclude<keyof typeof demoPeople, 'newcomer' | 'secondFactor'>

export interface Answer {
  status: number
  // eslint-disable-next-line @typescript-eslint/no-explicit-any -- what a test expects is what it checks
  body: any
}

/** A server on a free port with a data folder of its own, and a client that speaks to it. */
export async function startTestServer(options: StartOptions = {}) {
  const data = mkdtempSync(join(tmpdir(), 'vandrel-server-'))
  let server = await startServer({ data, readingDelayMs: 0, wordDelayMs: 0, ...options })

  async function call(method: string, path: string, body?: unknown, token?: string): Promise<Answer> {
    const isRaw = body instanceof FormData || body instanceof Uint8Array
    const response = await fetch(`${server.url}/api${path}`, {
      method,
      headers: {
        ...(body === undefined || isRaw ? {} : { 'Content-Type': 'application/json' }),
        ...(token ? { Authorization: `Bearer ${token}` } : {}),
      },
      body: body === undefined || isRaw ? (body as FormData | undefined) : JSON.stringify(body),
    })
    const text = await response.text()
    return { status: response.status, body: text ? JSON.parse(text) : null }
  }

  const login = async (email: string, password: string) =>
    (await call('POST', '/auth/login', { email, password })).body

  return {
    data,
    call,
    login,
    holdAnswers: () => server.holdAnswers(),
    get url() {
      return server.url
    },
    /** The token of someone of the demo firm. */
    async tokenOf(person: DemoCaller): Promise<string> {
      return (await login(demoPeople[person].login, demoPassword)).token
    },
    /** Calls in the name of someone of the demo firm. */
    async callerFor(person: DemoCaller) {
      const { token } = await login(demoPeople[person].login, demoPassword)
      return (method: string, path: string, body?: unknown) => call(method, path, body, token)
    },
    /** Opens another firm and gives its owner's token. */
    async openFirm(company: string, email: string, pack?: string): Promise<string> {
      const password = 'eine lange Probe'
      const person = {
        kind: 'firma',
        name: 'Probe Person',
        email,
        password,
        acceptTerms: true,
        company,
        pack,
      }
      await call('POST', '/auth/signup', person)
      return (await login(email, password)).token
    },
    async restart() {
      await server.stop()
      server = await startServer({ data, readingDelayMs: 0, wordDelayMs: 0, ...options })
    },
    /** Changes the stored records behind the server's back. */
    async rewrite(change: (journal: string) => string) {
      await server.stop()
      const journal = join(data, 'journal.ndjson')
      writeFileSync(journal, change(readFileSync(journal, 'utf8')))
      server = await startServer({ data, readingDelayMs: 0, wordDelayMs: 0, ...options })
    },
    async stop() {
      await server.stop()
      rmSync(data, { recursive: true, force: true })
    },
  }
}

export type TestServer = Awaited<ReturnType<typeof startTestServer>>
