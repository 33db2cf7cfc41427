/*
 * Builds the one object that the routes work with: record store, file store, secrets and the
 * helpers for sign-in, live updates and reading. Opening it creates the data folder if needed,
 * loads the secrets, assembles the parts and finally queues documents whose reading was cut short.
 * Emptying the folder is a separate step that openServer does not call.
 */
import { mkdirSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import type { Account, Device, Membership, Tenant } from './accounts/accounts'
import { createApprovals, type Approvals } from './accounts/approvals'
import { createThrottle, type Throttle } from './accounts/throttle'
import { createTickets, type Tickets } from './accounts/tickets'
import type { Thing } from './collections/collectionRoutes'
import type {
  CaseRecord,
  Deadline,
  DocumentText,
  Folder,
  Party,
  StoredDocument,
  Task,
  Zone,
} from './documents/document'
import type { UploadSession } from './documents/uploadRoutes'
import { createLiveListeners, type LiveListeners, type Notification } from './notifications/notifications'
import type { PushPrefs, PushTarget } from './notifications/pushRoutes'
import type { Company } from './office/companyRoutes'
import type { PersonSettings } from './people/peopleRoutes'
import type { Appearance, Avatar, Profile } from './people/profileRoutes'
import { createReader, type Reader } from './reading/reader'
import { openFileStore, type FileStore } from './storage/fileStore'
import { RecordStore } from './storage/recordStore'
import { loadSecrets, type Secrets } from './storage/secrets'

/**
 * Maps each table name to the type of its records. RecordStore is typed by it, so a new kind of
 * record needs an entry here.
 */
export interface Tables {
  accounts: Account
  tenants: Tenant
  memberships: Membership
  devices: Device
  profiles: Profile
  appearances: Appearance
  avatars: Avatar
  personSettings: PersonSettings
  notifications: Notification
  pushTargets: PushTarget
  pushPrefs: PushPrefs
  documents: StoredDocument
  texts: DocumentText
  uploads: UploadSession
  parties: Party
  companies: Company
  cases: CaseRecord
  deadlines: Deadline
  tasks: Task
  folders: Folder
  zones: Zone
  things: Thing
}

export interface ServerOptions {
  /** The folder that keeps everything between two starts. */
  data: string
  /** The folder of the built client. */
  client: string
  /**
   * In seconds, unlike the reading delay below, which is in milliseconds.
   */
  tokenLifetimeS: number
  /** How long a new document shows as being read, at least. */
  readingDelayMs: number
}

/** What the routes of every subject share. */
export interface Server {
  options: ServerOptions
  records: RecordStore<Tables>
  files: FileStore
  secrets: Secrets
  throttle: Throttle
  tickets: Tickets
  approvals: Approvals
  live: LiveListeners
  reader: Reader
}

/** Removes what the server itself keeps, and nothing else: the folder may be a wrong one. */
export function emptyDataFolder(folder: string) {
  // A fixed list, so other entries and the folder itself remain. With force, a name that does not
  // exist is no error.
  for (const name of ['records.ndjson', 'secrets.json', 'files', 'thumbs', 'uploads']) {
    rmSync(join(folder, name), { recursive: true, force: true })
  }
}

export function openServer(options: ServerOptions): Server {
  // Has to come first, as the secrets and both stores are opened in this folder. The mode limits a
  // newly created folder to its owner; an existing one keeps its permissions.
  mkdirSync(options.data, { recursive: true, mode: 0o700 })
  const secrets = loadSecrets(options.data)
  // The reader gets a function instead of the object, because server is not yet assigned while
  // this literal is evaluated. Calling that function during createReader would throw.
  const server: Server = {
    options,
    secrets,
    records: new RecordStore<Tables>(join(options.data, 'records.ndjson')),
    files: openFileStore(options.data),
    throttle: createThrottle(),
    tickets: createTickets(secrets.ticketKey),
    approvals: createApprovals(),
    live: createLiveListeners(),
    reader: createReader(() => server, options.readingDelayMs),
  }
  // A restart may have interrupted the reading of a few.
  for (const { id } of server.records.list('documents', ({ status }) => status === 'processing')) {
    // Queued only now that server is assigned and the reader can reach it.
    server.reader.queue(id)
  }
  return server
}
