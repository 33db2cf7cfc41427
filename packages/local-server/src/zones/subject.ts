/*
 * Serves the filing zones over HTTP: listing, creating, changing and deleting them, and taking
 * uploads into them. Routes find their zone through the session, and what they answer with goes
 * through describe, which adds counts and state to the stored record. New firms get an inbox zone,
 * which cannot be deleted, and the demo adds zones for folders and for active projects.
 */
import { todayIso } from '@vandrel/shared'
import type { FilingZone } from '@vandrel/shared/wire/folders'
import { cases, ownCaseId } from '../cases/cases'
import type { Session } from '../core/session'
import type { Call, Subject } from '../core/subject'
import { counts, documentsOf } from '../documents/documents'
import { MAX_FILE_BYTES } from '../documents/fileTypes'
import { folderNamed } from '../folders/demoFolders'
import { describePlace, FOLDER_COLORS, inboxOf, targetFolderId } from '../folders/folders'
import { readInput, type Input } from '../http/input'
import { Refusal } from '../http/refusal'
import { addresses } from '../inboundMail/addresses'
import { takeForm, textFields } from '../uploads/uploadForm'
import { addZone, MAX_RULES, readZoneRules, zones, type StoredZone } from './zones'

const NAME = { label: 'Der Name', max: 80 }
const RECENT_UPLOADS = 5

const findZone = (c: Call) => zones(c.var.session).require(c.req.param('id'))

export default {
  routes(api) {
    api.get('/dropzones', (c) => {
      const caseId = c.req.query('caseId')
      const wanted = zones(c.var.session).list((zone) => !caseId || zone.caseId === caseId)
      return c.json(wanted.map((zone) => describe(c.var.session, zone)))
    })

    api.post('/dropzones', async (c) => {
      const { session } = c.var
      const input = await readInput(c)
      const caseId = ownCaseId(session, input.optionalText('caseId'))
      // Here the name is read whether or not it was sent, unlike in readChanges. The project is
      // set here as well; readChanges does not read caseId, so a later change cannot move a zone
      // to another project.
      const zone = addZone(session, {
        ...readChanges(session, input),
        name: input.text('name', NAME),
        caseId,
      })
      return c.json(describe(session, zone), 201)
    })

    api.get('/dropzones/:id', (c) => c.json(describe(c.var.session, findZone(c))))

    api.patch('/dropzones/:id', async (c) => {
      const changes = readChanges(c.var.session, await readInput(c))
      // The inbox zone keeps no folder of its own: whatever folderId was sent, null is stored. Its
      // other changes go through.
      return change(c, findZone(c).isInbox ? { ...changes, folderId: null } : changes)
    })

    api.put('/dropzones/:id/auto-stamp', async (c) =>
      change(c, { autoStampReceived: (await readInput(c)).flag('enabled') }),
    )

    api.delete('/dropzones/:id', (c) => {
      const { id, isInbox } = findZone(c)
      if (isInbox) throw new Refusal(409, 'inbox', 'Die Eingangszone kann nicht gelöscht werden.')
      zones(c.var.session).remove(id)
      // A zone's mail address is kept under the zone's own id and has to go with it.
      addresses(c.var.session).remove(id)
      return c.body(null, 204)
    })

    api.post('/dropzones/:id/upload', (c) => takeForm(c, findZone(c).id))
  },

  setUpFirm(firm) {
    addZone(firm, { name: 'Eingang', icon: 'inbox', color: 'yellow', isInbox: true })
  },

  demoAfter: ['folders'],
  addDemo({ owner }) {
    addZone(owner, {
      name: 'Wareneingang',
      icon: 'truck',
      color: 'teal',
      folderId: folderNamed(owner, 'Lieferscheine').id,
      rules: [
        { if: { docTypes: ['rechnung'] }, then: { folderId: folderNamed(owner, 'Rechnungen').id } },
        { if: { sender: 'Brandner' }, then: { tags: ['Holz'] } },
      ],
    })
    addZone(owner, {
      name: 'Tankbelege',
      icon: 'receipt',
      color: 'blue',
      folderId: folderNamed(owner, 'Bank & Belege').id,
      presets: { category: 'Tanken' },
    })
    // Runs over the demo's active projects, so those have to exist before this point. Each gets a
    // zone with the project's name and no folder.
    for (const { id: caseId, name } of cases(owner).where('status', 'active')) {
      addZone(owner, { name, icon: 'inbox', color: 'yellow', caseId })
    }
  },
} satisfies Subject

const change = (c: Call, changes: Partial<StoredZone>) =>
  c.json(describe(c.var.session, zones(c.var.session).patch(findZone(c).id, changes)))

/**
 * Takes in just the fields that were sent, since spreading false adds nothing. A PATCH with a
 * color alone thus leaves name, presets and rules as they are.
 */
function readChanges(session: Session, input: Input): Partial<StoredZone> {
  return {
    ...(input.has('name') && { name: input.text('name', NAME) }),
    ...(input.has('icon') && { icon: input.optionalText('icon', { max: 60 }) }),
    ...(input.has('color') && { color: input.oneOf('color', FOLDER_COLORS, 'yellow') }),
    ...(input.has('presets') && { presets: textFields(input.values.presets) }),
    ...(input.has('rules') && { rules: readZoneRules(input.values.rules) }),
    ...(input.has('folderId') && {
      folderId: targetFolderId(session, input.optionalText('folderId'), 'folderId'),
    }),
  }
}

function describe(session: Session, zone: StoredZone): FilingZone {
  // Stays null for an ordinary zone. The check against null below keeps a paper that has neither
  // zone nor folder from being counted there.
  const inboxId = zone.isInbox ? inboxOf(session).id : null
  const arrived = documentsOf(session).filter(
    (document) =>
      counts(document) &&
      // What came without a zone and waits to be sorted is the inbox's.
      (document.zoneId === zone.id ||
        (!document.zoneId && inboxId !== null && document.folderId === inboxId)),
  )
  // Without an offset the text is read as local time and then turned into UTC: two hours ahead of
  // UTC, midnight becomes 22:00Z of the day before. The comparison with createdAt is one of
  // strings, so both need the same ISO form.
  const midnight = new Date(`${todayIso()}T00:00`).toISOString()
  // The counts cover what this session's documents hold, so two people may see different numbers
  // for one zone. The recent papers are the first five in the order documentsOf gives.
  return {
    ...zone,
    folder: describePlace(session, zone.folderId),
    outlookFolderId: null,
    today: arrived.filter(({ createdAt }) => createdAt >= midnight).length,
    needsYou: arrived.filter(({ status }) => status === 'needs_review').length,
    documentCount: arrived.length,
    recent: arrived.slice(0, RECENT_UPLOADS).map(({ id, title, status }) => ({ id, title, status })),
    health: {
      level: 'ok',
      text: 'Die Zone ist bereit.',
      limits: { rules: zone.rules.length, maxRules: MAX_RULES, maxUploadMb: MAX_FILE_BYTES / 2 ** 20 },
      channels: { mailAddress: addresses(session).get(zone.id) !== undefined, outlook: false },
    },
  }
}
