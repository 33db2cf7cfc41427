import { rmSync } from 'node:fs'
import { join } from 'node:path'
import { openFileStore, type FileStore } from '../storage/fileStore'
import { DAMAGED, RecordStore, type StoredRecord } from '../storage/recordStore'
import { Rows } from '../storage/rows'
import { loadSecrets, type Secrets } from '../storage/secrets'
import { createThrottle, type Throttle } from './throttle'
import { createTickets, type Tickets } from './tickets'

const JOURNAL = 'journal.ndjson'

export interface ServerOptions {
  /** The folder that keeps everything between two starts. */
  data: string
  /** The folder of the built client. */
  client: string
  tokenLifetimeS: number
  /** How long a new document shows as being read, at least. */
  readingDelayMs: number
  /** The time between two words of an answer. */
  wordDelayMs: number
}

/** What the routes of every subject share. */
export interface Server {
  options: ServerOptions
  store: RecordStore
  files: FileStore
  secrets: Secrets
  throttle: Throttle
  tickets: Tickets
  /** Aborted when the server stops: end timers and threads with it. */
  stopped: AbortSignal
}

export function openServer(options: ServerOptions, stopped: AbortSignal): Server {
  const secrets = loadSecrets(options.data)
  return {
    options,
    secrets,
    stopped,
    store: new RecordStore(join(options.data, JOURNAL)),
    files: openFileStore(options.data),
    throttle: createThrottle(),
    tickets: createTickets(secrets.ticketKey),
  }
}

/** Removes what the server itself keeps, and nothing else: the folder may be a wrong one. */
export function emptyDataFolder(folder: string) {
  for (const name of [JOURNAL, JOURNAL + DAMAGED, 'secrets.json', 'files', 'thumbs', 'uploads']) {
    rmSync(join(folder, name), { recursive: true, force: true })
  }
}

/**
 * A table that belongs to no firm: accounts, or the tokens by which an open route finds its firm. Whoever
 * uses it checks the owner; what belongs to a firm goes into a `firmTable`.
 */
export function serverTable<Row extends StoredRecord>(name: string, missing?: string) {
  return (server: Server) => new Rows<Row>(server.store, name, { missing })
}

/** What a subject holds in memory while a server runs; made when it is first asked for. */
export function perServer<State>(create: (server: Server) => State) {
  const states = new WeakMap<Server, State>()
  return (server: Server): State => {
    if (!states.has(server)) states.set(server, create(server))
    return states.get(server)!
  }
}
