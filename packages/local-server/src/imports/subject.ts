/*
 * Maps the HTTP routes of an import to the functions that do the work, and takes up interrupted
 * runs when the server resumes. A client creates a run, adds files, may ask for a plan or a folder
 * proposal, and then starts or cancels it. Each route finds the run through the caller's session,
 * so another user's run is refused as if it did not exist. Routes that change files or decisions
 * also require that it is still staging.
 */
import { sessionOf, type Session } from '../core/session'
import type { Call, Subject } from '../core/subject'
import { tenants } from '../core/tenants'
import { targetFolderId } from '../folders/folders'
import { readInput, type Input } from '../http/input'
import { invalid, needsAi, notFound, notHere } from '../http/refusal'
import { readForm, textFields } from '../uploads/uploadForm'
import { createChosenFolders, proposeFolders } from './folderProposal'
import { describeImport, filesOf, findStagingImport, imports } from './imports'
import { planOf } from './plan'
import { cancelImport, startImport } from './runImport'
import { stageUpload } from './stageFile'

const runOf = (c: Call) => imports(c.var.session).require(c.req.param('id'))
const stagingRunOf = (c: Call) => findStagingImport(c.var.session, c.req.param('id'))
const stagedOf = (c: Call) => filesOf(c.var.session, stagingRunOf(c).id)

/**
 * Only the value true counts as a yes; the text “true” or a missing field is refused.
 */
async function readConfirmed(c: Call) {
  const input = await readInput(c)
  if (input.values.confirm !== true) throw invalid('confirm', 'Dafür brauche ich Dein Ja.')
  return input
}

function readMapping(session: Session, input: Input) {
  const mapping = textFields(input.values.mapping)
  // Called only for its check, as the result is not used. One bad target stops the start before
  // anything is stored.
  for (const folderId of Object.values(mapping)) targetFolderId(session, folderId, 'mapping')
  return mapping
}

export default {
  routes(api, server) {
    api.post('/imports', (c) => {
      const { session } = c.var
      const run = imports(session).add({
        createdBy: session.account.id,
        status: 'staging',
        mapping: {},
        skipDuplicates: true,
      })
      return c.json(describeImport(session, run), 201)
    })

    api.get('/imports/:id', (c) => c.json(describeImport(c.var.session, runOf(c))))

    api.post('/imports/:id/files', async (c) => {
      const { id } = stagingRunOf(c)
      const { file, path } = await readForm(c)
      if (!(file instanceof File)) throw invalid('file', 'Die Datei fehlt.')
      // A missing or empty path falls back to the file's name, which puts the file at the top
      // level.
      await stageUpload(c.var.session, id, file, (typeof path === 'string' && path) || file.name)
      return c.body(null, 204)
    })

    api.post('/imports/:id/start', async (c) => {
      const { session } = c.var
      // The body is read before the status is checked. From that check to the patch nothing is
      // awaited, so of two starts at once only one passes. If the mapping is refused, the run
      // stays in staging.
      const input = await readConfirmed(c)
      const run = imports(session).patch(stagingRunOf(c).id, {
        status: 'running',
        mapping: readMapping(session, input),
        skipDuplicates: input.flag('skipDuplicates'),
      })
      startImport(session, run)
      return c.json(describeImport(session, run))
    })

    api.post('/imports/:id/cancel', (c) => {
      const run = runOf(c)
      // A run that is done is returned unchanged. A running one is cancelled too: its loop sees
      // the new status at the next file and stops.
      return c.json(
        describeImport(c.var.session, run.status === 'done' ? run : cancelImport(c.var.session, run.id)),
      )
    })

    api.get('/imports/:id/folder-proposal', (c) => c.json(proposeFolders(c.var.session, stagedOf(c))))

    api.post('/imports/:id/folder-proposal', async (c) => {
      // Called for its refusal when the run is not the caller's. The run need not be staging, as
      // creating folders doesn't touch it.
      runOf(c)
      return c.json(createChosenFolders(c.var.session, (await readConfirmed(c)).values.folders))
    })

    api.get('/imports/:id/plan', async (c) => c.json(await planOf(server, stagedOf(c))))
    api.get('/imports/:id/mass', () => {
      throw notFound('Das ist kein Massen-Import.')
    })
    for (const step of ['start-mass', 'pause', 'resume']) api.post(`/imports/:id/${step}`, needsAi)
    api.post('/imports/:id/ocr', () => {
      throw notHere('Dafür braucht der Server eine Texterkennung. Auf diesem Rechner ist keine eingerichtet.')
    })
  },

  // A run that was going when the server stopped still says “running”, and its files without an
  // outcome are filed now. It needs a session of the user who began it; where there is none, the
  // run is cancelled and its uploads are deleted.
  resume(server) {
    for (const tenant of tenants(server).list()) {
      for (const run of imports({ server, tenant }).where('status', 'running')) {
        const session = sessionOf(server, tenant.id, run.createdBy)
        if (session) startImport(session, run)
        else cancelImport({ server, tenant }, run.id)
      }
    }
  },
} satisfies Subject
