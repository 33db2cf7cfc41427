/*
 * Shows the data folder as the only storage bucket, with its usage per tenant, and can test it and
 * look for missing files. Usage is summed from the documents' recorded sizes, while free space is
 * asked of the file system. The result of a test is held per server in lastProbe, from where
 * describeFolder picks it up. Calls that would add, change or empty a bucket or move a tenant all
 * end in the same refusal.
 */
import { randomUUID } from 'node:crypto'
import { existsSync, rmSync, statfsSync } from 'node:fs'
import { readFile, rm, writeFile } from 'node:fs/promises'
import type {
  BucketProbe,
  StorageBucket,
  StoragePool,
  StoragePreset,
  StorageReconciliation,
  TenantStorage,
} from '@vandrel/shared/wire/storagePool'
import { perServer, type Server } from '../core/server'
import type { Api } from '../core/subject'
import { tenants } from '../core/tenants'
import { allDocumentsOf } from '../documents/documents'
import { notFound, notHere } from '../http/refusal'
import { isPurged } from '../protection/retention'
import { developersOnly } from './developersOnly'

/**
 * Stands as bucket id in all answers, and the test route accepts no other.
 */
const FOLDER_ID = 'lokal'
const ONLY_ONE = 'Dieser Server hat nur seinen einen Ordner: Ein weiterer Speicherort wird abgelehnt.'

/** What the form can be filled in for. */
const PRESETS: StoragePreset[] = [
  {
    id: 'hetzner',
    label: 'Hetzner Object Storage',
    provider: 's3',
    locations: [
      { code: 'fsn1', label: 'Falkenstein', country: 'DE' },
      { code: 'nbg1', label: 'Nürnberg', country: 'DE' },
    ],
    defaultRegion: 'fsn1',
    notes: [ONLY_ONE],
  },
  {
    id: 'local',
    label: 'Lokal auf dem Server',
    provider: 'local',
    locations: [],
    defaultRegion: '',
    notes: [ONLY_ONE],
  },
  {
    id: 'custom',
    label: 'Anderer S3-Speicher',
    provider: 's3',
    locations: [],
    defaultRegion: '',
    notes: [ONLY_ONE],
  },
]
/**
 * Held outside the stored tables; it is null until the first test.
 */
const lastProbe = perServer(() => ({ current: null as StorageBucket['lastProbe'] }))

/**
 * Serves directly as a route handler; it ends in a throw, so it has no answer to return.
 */
function onlyOneFolder(): never {
  throw notHere(ONLY_ONE)
}

/** This server's one place for files: its data folder. */
export function storageRoutes(api: Api, server: Server) {
  api.get('/dev/storage', developersOnly, (c) =>
    c.json({
      buckets: [describeFolder(server)],
      presets: PRESETS,
      credentialRefs: [],
    } satisfies StoragePool),
  )

  // The first answer already holds all tenants, so a request for a later page gets an empty list.
  api.get('/dev/storage/tenants', developersOnly, (c) =>
    c.json(c.req.query('offset') ? [] : describeTenants(server)),
  )

  api.post('/dev/storage/buckets/:id/test', developersOnly, async (c) => {
    if (c.req.param('id') !== FOLDER_ID) throw notFound('Diesen Speicherort gibt es nicht.')
    const probe = await probeFolder(server)
    // Failed tests are remembered too, and each test replaces the one before.
    lastProbe(server).current = { ok: probe.ok, at: new Date().toISOString() }
    return c.json(probe)
  })

  // Only counts, and repairs nothing, which is why added and tenantsFixed are fixed at 0.
  api.post('/dev/storage/reconcile', developersOnly, (c) => {
    const missing = tenants(server)
      .list()
      .flatMap((tenant) => {
        const firm = { server, tenant }
        // A purged document is left out, so its absent file doesn't count as missing.
        return allDocumentsOf(firm).filter((document) => !isPurged(firm, document))
      })
      .filter(({ id }) => !existsSync(server.files.original(id)))
    return c.json({ added: 0, missing: missing.length, tenantsFixed: 0 } satisfies StorageReconciliation)
  })

  api.post('/dev/storage/buckets', developersOnly, onlyOneFolder)
  api.patch('/dev/storage/buckets/:id', developersOnly, onlyOneFolder)
  api.post('/dev/storage/buckets/:id/drain', developersOnly, onlyOneFolder)
  api.post('/dev/storage/tenants/:id/move', developersOnly, onlyOneFolder)
  api.post('/dev/storage/tenants/:id/cleanup', developersOnly, onlyOneFolder)
}

/**
 * One entry per tenant, with every document counted in the one folder. A tenant without documents
 * gets 0 bytes.
 */
function describeTenants(server: Server): TenantStorage[] {
  return tenants(server)
    .list()
    .map((tenant) => {
      const documents = allDocumentsOf({ server, tenant })
      return {
        tenantId: tenant.id,
        name: tenant.name,
        bytesUsed: documents.reduce((sum, { sizeBytes }) => sum + sizeBytes, 0),
        bytesLimit: null,
        documentsUsed: documents.length,
        writeBucketId: FOLDER_ID,
        objectsByBucket: { [FOLDER_ID]: documents.length },
        move: null,
      }
    })
}

/**
 * Takes the file system that holds the data folder; the operator's health check uses it as well.
 */
export function diskSpace({ options }: Server) {
  // bavail counts the blocks open to ordinary users, so space reserved for the system is left out.
  // With blocks of 4096 bytes, 262144 of them make 2 ** 30 bytes.
  const { bsize, bavail } = statfsSync(options.data)
  return { freeBytes: bsize * bavail }
}

/**
 * Capacity is what the documents use plus what is still free, so whatever else fills the disk
 * lowers it.
 */
function describeFolder(server: Server): StorageBucket {
  const firms = describeTenants(server)
  const usedBytes = firms.reduce((sum, { bytesUsed }) => sum + bytesUsed, 0)
  return {
    id: FOLDER_ID,
    name: 'Datenordner',
    preset: 'local',
    region: 'Dieser Rechner',
    bucket: '',
    credentialRef: '',
    credentialReady: false,
    status: 'active',
    weight: 100,
    isDefault: true,
    usedBytes,
    capacityBytes: usedBytes + diskSpace(server).freeBytes,
    usedObjects: firms.reduce((sum, { documentsUsed }) => sum + documentsUsed, 0),
    tenants: firms.length,
    lastProbe: lastProbe(server).current,
  }
}

/** Writes a small file, reads it back and deletes it. */
async function probeFolder({ files }: Server): Promise<BucketProbe> {
  // A random name keeps the probe apart from real uploads and from other probes running at the
  // same time.
  const file = files.upload(randomUUID())
  const steps: BucketProbe['steps'] = []
  // Runs one step and records its time and outcome. A failure becomes an entry instead of a throw,
  // so the caller gets a result either way.
  async function take(step: string, work: () => Promise<unknown>) {
    // After a failed step the later ones are skipped and don't appear in the list: if writing
    // fails, steps holds one entry.
    if (steps.some(({ ok }) => !ok)) return
    const start = performance.now()
    // File system errors carry a code such as ENOSPC; one without a code, like the one for
    // differing content, is reported as "Fehler".
    const error = await work().then(
      () => null,
      (failure: NodeJS.ErrnoException) => failure.code ?? 'Fehler',
    )
    steps.push({ step, ok: !error, ms: Math.round(performance.now() - start), error })
  }
  await take('Schreiben', () => writeFile(file, 'Probe'))
  await take('Lesen', async () => {
    if ((await readFile(file, 'utf8')) !== 'Probe') throw new Error('anderer Inhalt')
  })
  await take('Löschen', () => rm(file))
  // Clears up when reading failed and the delete step was skipped. With force, a file that is
  // already gone is no error.
  rmSync(file, { force: true })
  return { ok: steps.every(({ ok }) => ok), steps }
}
