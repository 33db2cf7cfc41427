import { mentionsAssistant, TEAM_LIMITS } from '@vandrel/shared'
import type { TeamAttachment } from '@vandrel/shared/wire/team'
import { hasIndexedDb, sharedConnection } from '@/offline/deviceDatabase'
import { formatClock, formatDate } from '@/platform/time'

/** A file as the composer hands it over. */
export interface TeamStagedFile {
  key: string
  blob: Blob
  name: string
  mime: string
  kind: TeamAttachment['kind']
  durationMs?: number
  transcript?: string
  peaks?: number[]
}

export interface TeamOutboxFile extends Omit<TeamStagedFile, 'blob'> {
  size: number
  data: ArrayBuffer
  /** Once it is uploaded: the next try skips it. */
  attachmentId?: string
}

/** A message that waits on the device. */
export interface TeamOutboxRecord {
  /** The server recognises a repeated message by it. */
  clientId: string
  tenantId: string
  userId: string
  channelId: string
  text: string
  replyToId?: string
  mentionIds?: string[]
  files: TeamOutboxFile[]
  createdAt: number
  /** Failed tries. */
  attempts: number
  status: 'pending' | 'sending' | 'failed'
  lastError: string | null
  nextTryAt: number
}

/** How the screens see a waiting message. */
export interface TeamPendingView {
  clientId: string
  channelId: string
  text: string
  replyToId?: string
  files: Pick<TeamOutboxFile, 'key' | 'name' | 'mime' | 'size' | 'kind' | 'durationMs' | 'peaks' | 'data'>[]
  status: TeamOutboxRecord['status']
  lastError: string | null
  createdAt: number
  /** 0 to 0.99 while files go up. */
  progress: number | null
  /** For the network. */
  waiting: boolean
  /** The device has no room for it: it is gone when the app closes. */
  inMemory: boolean
}

/** Its failures are the device's: the outbox holds every record in memory, too. */
export interface TeamOutboxStore {
  /** By the time of writing. */
  all(): Promise<TeamOutboxRecord[]>
  get(clientId: string): Promise<TeamOutboxRecord | undefined>
  put(record: TeamOutboxRecord): Promise<unknown>
  delete(clientId: string): Promise<unknown>
}

const LATE_MS = 10 * 60_000

/** The team sees when a message arrives: of a late one, "morgen" or "in einer Stunde" would mean another time. */
export function textToSend({ text, files, createdAt }: TeamOutboxRecord) {
  const day = formatDate(createdAt)
  const isToday = day === formatDate(Date.now())
  const isQuestion = mentionsAssistant(text) // which is read as one in the chat: by its day
  if (isToday && (isQuestion || Date.now() - createdAt < LATE_MS)) return text
  const when = isToday ? `um ${formatClock(createdAt)} Uhr` : `am ${day}`
  if (!text) return files.some(({ kind }) => kind === 'voice') ? `Sprachnachricht, aufgenommen ${when}` : text
  const dated = `${text} (${isQuestion ? 'gefragt' : 'geschrieben'} ${when})`
  return dated.length > TEAM_LIMITS.textMax ? text : dated
}

export const byCreation = (one: TeamOutboxRecord, other: TeamOutboxRecord) => one.createdAt - other.createdAt

export function createMemoryOutboxStore(): TeamOutboxStore {
  const records = new Map<string, TeamOutboxRecord>()
  return {
    all: async () => [...records.values()].sort(byCreation),
    get: async (clientId) => records.get(clientId),
    put: async (record) => records.set(record.clientId, record),
    delete: async (clientId) => records.delete(clientId),
  }
}

const STORE = 'outbox'

const connection = sharedConnection('zandro-team', 1, (database) => {
  database.createObjectStore(STORE, { keyPath: 'clientId' })
})

const deviceOutboxStore: TeamOutboxStore = {
  all: async () => ((await (await connection()).getAll(STORE)) as TeamOutboxRecord[]).sort(byCreation),
  get: async (clientId) => (await connection()).get(STORE, clientId),
  put: async (record) => (await connection()).put(STORE, record),
  delete: async (clientId) => (await connection()).delete(STORE, clientId),
}

export const defaultOutboxStore = () => (hasIndexedDb() ? deviceOutboxStore : createMemoryOutboxStore())
