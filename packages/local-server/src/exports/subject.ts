/*
 * Packs a ZIP in the background and lets the admin who started it fetch it for a limited time.
 * Starting adds a run as `running` and answers at once; `finishExport` later patches it to `done`
 * or `failed`, which the client learns by asking for the run again. Fetching takes two steps: a
 * route with a session issues a ticket, and the open download route turns that ticket back into a
 * session and looks up the run anew. The id of the run is also that of its file, so whoever
 * removes a run must remove the file too.
 */
import { localDayOf } from '@vandrel/shared'
import type { ExportRun } from '@vandrel/shared/wire/dataTransfer'
import { rmSync } from 'node:fs'
import { inBackground } from '../core/background'
import { firmTable, sessionOf, type Session } from '../core/session'
import { requireAdmin, type Subject } from '../core/subject'
import { isAdminRole, tenants } from '../core/tenants'
import { sendFile } from '../documents/fileRoutes'
import { forbidden, Refusal } from '../http/refusal'
import { packArchive } from './packArchive'

/**
 * Counted from the end of the packing, so a slow export does not use up its own time.
 */
const VALID_MS = 24 * 3_600_000

interface StoredExport extends Omit<ExportRun, 'expired'> {
  createdBy: string
  createdAt: string
}

/** An export holds the private folders of whoever started it, so it is theirs alone. Its ZIP lies under its id. */
const exportRuns = firmTable<StoredExport>('exports', {
  missing: 'Diesen Export gibt es nicht mehr.',
  visibleTo: (session) => (run) => run.createdBy === session.account.id,
})

/**
 * Without `expiresAt`, as in a running or failed export, there is nothing to run out, hence
 * `Infinity`.
 */
const msLeft = ({ expiresAt }: StoredExport) => (expiresAt ? Date.parse(expiresAt) - Date.now() : Infinity)

/**
 * `expired` is worked out at each reading and not stored, so no job has to mark old runs.
 * `createdBy` and `createdAt` stay on the server.
 */
function describeExport(run: StoredExport): ExportRun {
  const { id, status, fileCount, totalBytes, expiresAt, error } = run
  return { id, status, fileCount, totalBytes, expiresAt, expired: msLeft(run) <= 0, error }
}

/**
 * Needs both tests: a running or failed export has endless time left by `msLeft`, and a finished
 * one keeps the status `done` after its time is up.
 */
function findReadyExport(session: Session, id: string | undefined) {
  const run = exportRuns(session).require(id)
  if (run.status !== 'done' || msLeft(run) <= 0)
    throw new Refusal(410, 'export_gone', 'Dieser Export ist nicht abrufbar.')
  return run
}

/** Only the latest export is kept: each is as large as the archive. */
function startExport(session: Session) {
  // The list holds only the person's own exports. None of them is running, since the POST route
  // hands back a running one instead of coming here.
  for (const { id } of exportRuns(session).list()) {
    exportRuns(session).remove(id)
    rmSync(session.server.files.original(id), { force: true })
  }
  const run = exportRuns(session).add({
    status: 'running',
    fileCount: 0,
    totalBytes: 0,
    expiresAt: null,
    error: null,
    createdBy: session.account.id,
    createdAt: new Date().toISOString(),
  })
  // Not awaited: the request is answered while the packing goes on. `finishExport` records a
  // failure in the run itself.
  void inBackground(session.server, `Export ${run.id}`, () => finishExport(session, run.id))
  return run
}

async function finishExport(session: Session, id: string) {
  const { files, stopped } = session.server
  try {
    const packed = await packArchive(session, files.original(id))
    const expiresAt = new Date(Date.now() + VALID_MS).toISOString()
    // When the server is stopping, the run stays `running` and is left to `resume`.
    if (!stopped.aborted) exportRuns(session).patch(id, { ...packed, status: 'done', expiresAt })
  } catch (failure) {
    // Packing appends to the file piece by piece, so a failure can leave half a ZIP behind.
    rmSync(files.original(id), { force: true })
    if (stopped.aborted) return
    // A refusal carries a message meant for the person and is passed on; anything else goes to the
    // log, and the person gets a general sentence.
    if (!(failure instanceof Refusal)) console.error(`Export ${id}:`, failure)
    const error =
      failure instanceof Refusal
        ? failure.message
        : 'Der Export hat nicht geklappt. Starte ihn bitte noch einmal.'
    exportRuns(session).patch(id, { status: 'failed', error })
  }
}

export default {
  routes(api, { tickets }) {
    api.get('/exports', requireAdmin, (c) =>
      c.json({ items: exportRuns(c.var.session).list().map(describeExport) }),
    )

    api.post('/exports', requireAdmin, (c) => {
      // A second click during the packing gets the run that is already under way.
      const [running] = exportRuns(c.var.session).where('status', 'running')
      return c.json(describeExport(running ?? startExport(c.var.session)), 202)
    })

    api.get('/exports/:id', requireAdmin, (c) =>
      c.json(describeExport(exportRuns(c.var.session).require(c.req.param('id')))),
    )

    api.get('/exports/:id/link', requireAdmin, (c) => {
      const { account, tenant } = c.var.session
      const run = findReadyExport(c.var.session, c.req.param('id'))
      // The ticket names firm and run because the download route has no session to take them from.
      // It ends together with the export.
      const token = tickets.issue({ u: account.id, k: 'export', for: `${tenant.id}/${run.id}` }, msLeft(run))
      return c.json({ url: `/api/exports/download?token=${token}` })
    })
  },

  openRoutes(api, server) {
    api.get('/exports/download', (c) => {
      const ticket = server.tickets.read(c.req.query('token') ?? '', 'export')
      const [tenantId = '', runId] = ticket?.for?.split('/') ?? []
      // Looks the person up again, so someone who has lost the admin role since the link was
      // issued is refused. Without a ticket there is no session, which ends in the same refusal.
      const session = ticket && sessionOf(server, tenantId, ticket.u)
      if (!session || !isAdminRole(session.role)) throw forbidden('Dieser Link ist abgelaufen.')
      const { id, createdAt } = findReadyExport(session, runId)
      return sendFile(server, c, {
        id,
        mime: 'application/zip',
        fileName: `Vandrel-Export-${localDayOf(createdAt)}.zip`,
      })
    })
  },

  // Nobody works on these runs any more. Left as `running`, they would be handed back by every new
  // POST, and no export could start. It has to run before new exports begin, or it would mark
  // those as failed too.
  resume(server) {
    for (const tenant of tenants(server).list()) {
      const runs = exportRuns({ server, tenant })
      const error = 'Der Export wurde unterbrochen. Starte ihn bitte noch einmal.'
      for (const { id } of runs.where('status', 'running')) runs.patch(id, { status: 'failed', error })
    }
  },
} satisfies Subject
