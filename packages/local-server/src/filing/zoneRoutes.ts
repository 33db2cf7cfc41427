/*
 * Answers the requests about a tenant's filing zones: list, create, change, delete and upload.
 * Routes with an id get their zone through find, which also checks the tenant, and those that
 * return zones pass them through describe, which adds counts worked out from the zone's documents.
 * Creating and patching share readChanges, so both accept the same details under the same checks.
 */
import { randomUUID } from 'node:crypto'
import { Hono, type Context } from 'hono'
import type { SignedIn } from '../accounts/session'
import { describePlace } from '../documents/describeDocument'
import { documentsOf } from '../documents/findDocuments'
import type { Zone } from '../documents/document'
import { MAX_FILE_BYTES } from '../documents/fileTypes'
import { takeForm } from '../documents/uploadRoutes'
import { readInput, type Input } from '../http/input'
import { invalid, notFound, Refusal } from '../http/refusal'
import { ownCaseId } from '../office/ownCaseId'
import type { Server } from '../server'
import { MAX_RULES, readZoneRules } from './readConditions'

export function zoneRoutes(server: Server) {
  const { records } = server
  const routes = new Hono<SignedIn>()

  const find = (c: Context<SignedIn>) => {
    // A zone of another tenant gets the same answer as one that doesn't exist, so the reply
    // doesn't reveal that the id is in use.
    const zone = records.get('zones', c.req.param('id') ?? '')
    if (zone?.tenantId !== c.var.session.tenant.id) throw notFound('Diese Ablagezone gibt es nicht mehr.')
    return zone
  }

  function describe(zone: Zone) {
    // The tenant's id is needed for the lookup but is left out of the answer.
    const { tenantId, ...rest } = zone
    // The tenant's documents are gone through again for each described zone, so a list of ten
    // zones does this ten times.
    const documents = documentsOf(server, tenantId).filter(({ zoneId }) => zoneId === zone.id)
    // toISOString gives the day in UTC, and a document counts for today if its createdAt begins
    // with that day.
    const today = new Date().toISOString().slice(0, 10)
    // The recent ones are the first five in the order in which documentsOf returns them. The
    // upload limit is turned from bytes into units of 2^20: 26214400 bytes would be shown as 25.
    return {
      ...rest,
      folder: describePlace(server, zone.folderId),
      outlookFolderId: null,
      today: documents.filter(({ createdAt }) => createdAt.startsWith(today)).length,
      needsYou: documents.filter(({ status }) => status === 'needs_review').length,
      documentCount: documents.length,
      recent: documents.slice(0, 5).map(({ id, title, status }) => ({ id, title, status })),
      health: {
        level: 'ok',
        text: 'Die Zone ist bereit.',
        limits: { rules: zone.rules.length, maxRules: MAX_RULES, maxUploadMb: MAX_FILE_BYTES / 2 ** 20 },
        channels: { mailAddress: false, outlook: false },
      },
    }
  }

  routes.get('/', (c) => {
    const caseId = c.req.query('caseId')
    const zones = records.list(
      'zones',
      (zone) => zone.tenantId === c.var.session.tenant.id && (!caseId || zone.caseId === caseId),
    )
    return c.json(zones.map(describe))
  })

  routes.post('/', async (c) => {
    const input = await readInput(c)
    const { id: tenantId } = c.var.session.tenant
    // The name is read here because a new zone must have one, while readChanges takes it only if
    // present. The case is set here and not in readChanges, so a later patch can't move the zone
    // to another case.
    const zone: Zone = {
      id: randomUUID(),
      tenantId,
      name: input.text('name', { label: 'Der Name', max: 80 }),
      icon: null,
      color: null,
      folderId: null,
      caseId: ownCaseId(server, tenantId, input.optionalText('caseId')),
      presets: {},
      rules: [],
      isInbox: false,
      autoStampReceived: false,
    }
    // The request's details are laid over the defaults. readChanges can't return isInbox, so no
    // request makes a second inbox zone this way.
    return c.json(describe(records.put('zones', { ...zone, ...readChanges(input, tenantId) })), 201)
  })

  routes.get('/:id', (c) => c.json(describe(find(c))))

  routes.patch('/:id', async (c) => {
    const zone = find(c)
    return c.json(describe(records.patch('zones', zone.id, readChanges(await readInput(c), zone.tenantId))!))
  })

  routes.delete('/:id', (c) => {
    const zone = find(c)
    if (zone.isInbox) throw new Refusal(409, 'inbox', 'Die Eingangszone kann nicht gelöscht werden.')
    records.remove('zones', zone.id)
    return c.body(null, 204)
  })

  routes.put('/:id/auto-stamp', async (c) => {
    const zone = find(c)
    const autoStampReceived = (await readInput(c)).flag('enabled')
    return c.json(describe(records.patch('zones', zone.id, { autoStampReceived })!))
  })

  // The zone is looked up before takeForm is called, so an unknown one is refused before the form
  // is handled.
  routes.post('/:id/upload', (c) => takeForm(server, c, find(c).id))

  // Takes up only what the request contains, so that a patch leaves the rest of the zone as it is.
  function readChanges(input: Input, tenantId: string): Partial<Zone> {
    const changes: Partial<Zone> = {}
    if (input.has('name')) changes.name = input.text('name', { label: 'Der Name', max: 80 })
    if (input.has('icon')) changes.icon = input.optionalText('icon')
    if (input.has('color')) changes.color = input.optionalText('color')
    // Object(null) is an empty object, so sending null clears the presets.
    if (input.has('presets')) changes.presets = Object(input.values.presets) as Zone['presets']
    if (input.has('rules')) changes.rules = readZoneRules(input.values.rules)
    if (input.has('folderId')) {
      const folderId = input.optionalText('folderId')
      const folder = folderId ? records.get('folders', folderId) : undefined
      // A folder that doesn't exist has no tenant and fails the same comparison as a stranger's.
      // Without a folderId the check is passed over, which is how a zone is detached from its
      // folder.
      if (folderId && (folder?.tenantId !== tenantId || folder.kind === 'smart')) {
        throw invalid('folderId', 'In diesen Ordner kann man nichts ablegen.')
      }
      changes.folderId = folderId
    }
    return changes
  }

  return routes
}
