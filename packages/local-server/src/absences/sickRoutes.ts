/*
 * Takes in sickness reports and their certificates over HTTP. A new report is merged into a
 * reported absence of the same person that it touches, or else stored as a new one, and either way
 * the managers are told. Two helpers keep the certificate dates in step: certifiedNow stamps a
 * fresh certificate, and lastingUntil freezes how far an earlier one reaches when the end is
 * entered anew. Routes that change a stored absence load it through editableReport first, so no
 * write happens before the caller's rights are checked.
 */
import { formatIsoDate, SICK_NOTE_STATUSES, todayIso } from '@vandrel/shared'
import type { SickReportResult } from '@vandrel/shared/wire/absences'
import type { Session } from '../core/session'
import { requireAdmin, type Api } from '../core/subject'
import { documents } from '../documents/documents'
import { addFolder, folders } from '../folders/folders'
import { readInput, type Input } from '../http/input'
import { forbidden, notFound } from '../http/refusal'
import { sha256Of, takeInBytes } from '../uploads/intake'
import { readUploadForm } from '../uploads/uploadForm'
import {
  absences,
  addAbsence,
  describeAbsence,
  isCertified,
  lastDayOf,
  nameOf,
  rightsOn,
  sumOf,
  touches,
  type StoredAbsence,
} from './absences'
import { leaveDays } from './balances'
import { tellManagers } from './decisions'
import { checkStretch, isSet, optionalDay, personMeant, requiredDay } from './requests'

const CERTIFICATES = 'Krankmeldungen'

/** The same refusal for a colleague's sickness as for their leave, so that trying tells nothing. */
function editableReport(session: Session, id: string) {
  const absence = absences(session).require(id)
  if (!rightsOn(session, absence).canEdit) throw forbidden()
  return absence
}

/**
 * Runs the check against the start only when an end was given. A sickness without an expected end
 * is allowed and stays open.
 */
function readExpectedEnd(input: Input, start: string) {
  const end = optionalDay(input, 'expectedEnd')
  if (end) checkStretch(start, end, 'expectedEnd')
  return end
}

/** Days that are added later need a certificate of their own. On the day that one comes, its end is still entered. */
const lastingUntil = (known: StoredAbsence, end: string | null) => ({
  end,
  certifiedUntil:
    known.certifiedUntil ?? (isCertified(known) && known.certifiedOn !== todayIso() ? known.end : null),
})

/**
 * Clearing certifiedUntil lifts the limit that lastingUntil froze earlier, so the new certificate
 * stands for the absence as it is now and a later extension can freeze a new limit.
 */
const certifiedNow = () => ({ certifiedOn: todayIso(), certifiedUntil: null })

type Report = Pick<StoredAbsence, 'userId' | 'kind' | 'status' | 'start' | 'end' | 'followUp' | 'accident'>

/** The person and the office may both report the same days: that is one sickness. What follows has its own certificate. */
function addReport(session: Session, report: Report): StoredAbsence {
  const { userId, kind, start, end, followUp } = report
  // Only a reported entry of the same kind and with the same followUp can be merged. An open
  // report reaches as far as lastDayOf says.
  const known = absences(session)
    .where('userId', userId)
    .filter((one) => one.kind === kind && one.status === 'reported' && one.followUp === followUp)
    .find((one) => touches(one, start, lastDayOf(report)))
  if (!known) return addAbsence(session, report)
  // The merged stretch runs from the earlier start to the later end. Say 3 to 5 March is known: a
  // report from the 4th without an end is compared as the 4th, so the 5th stays, while one until
  // the 7th moves the end to the 7th. An accident once reported stays reported.
  return absences(session).patch(known.id, {
    start: known.start < start ? known.start : start,
    ...lastingUntil(known, known.end && known.end > (end ?? start) ? known.end : end),
    accident: known.accident || report.accident,
  })
}

/** A folder of that name which somebody has opened to others doesn't count. */
function certificateFolder(session: Session) {
  return (
    folders(session).find(({ name, access }) => name === CERTIFICATES && access?.mode === 'admins') ??
    addFolder(session, {
      name: CERTIFICATES,
      color: 'rose',
      sensitive: true,
      access: { mode: 'admins', userIds: [], groupIds: [] },
    })
  )
}

export function sickRoutes(api: Api) {
  api.post('/absences/sick', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const start = requiredDay(input, 'start')
    const absence = addReport(session, {
      userId: personMeant(session, input.optionalText('userId')).id,
      kind: input.oneOf('kind', ['sick', 'child_sick']),
      status: 'reported',
      start,
      end: readExpectedEnd(input, start),
      followUp: isSet(input, 'followUp'),
      accident: isSet(input, 'accident'),
    })
    // Reads the stored absence, not the input: after a merge, an accident from the earlier report
    // still shows in the message.
    tellManagers(session, absence.accident ? 'Krankmeldung, Arbeitsunfall' : 'Krankmeldung', absence)
    // Each approved leave day is tested as a stretch of one day against the whole merged absence,
    // so days from an earlier report count again.
    const days = sumOf(
      leaveDays(session, absence.userId, 'approved').filter(({ day }) => touches(absence, day, day)),
    )
    const overlapsVacation = absence.kind === 'sick' && days > 0 ? { days } : null
    return c.json(
      { absence: describeAbsence(session, absence), overlapsVacation } satisfies SickReportResult,
      201,
    )
  })

  api.patch('/absences/:id', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const known = editableReport(session, c.req.param('id'))
    // Leaving the field out keeps the stored end, and sending it replaces that end.
    const end = input.has('expectedEnd') ? readExpectedEnd(input, known.start) : known.end
    // Example: certified on 3 March until the 5th, then extended on the 4th to the 10th.
    // certifiedUntil becomes the 5th, and a further extension to the 12th leaves it there.
    const changed = absences(session).patch(known.id, lastingUntil(known, end))
    if (changed.end !== known.end) tellManagers(session, 'Krankmeldung', changed)
    return c.json(describeAbsence(session, changed))
  })

  api.get('/absences/:id/sick', (c) => {
    const { sick } = describeAbsence(c.var.session, absences(c.var.session).require(c.req.param('id')))
    if (!sick) throw notFound()
    return c.json(sick)
  })

  api.patch('/absences/:id/sick', requireAdmin, async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const { id } = editableReport(session, c.req.param('id'))
    const certificateStatus = input.oneOf('certificateStatus', SICK_NOTE_STATUSES)
    absences(session).patch(id, { certificateStatus, ...certifiedNow() })
    return c.body(null, 204)
  })

  api.post('/absences/:id/certificate', async (c) => {
    const { session } = c.var
    // Rights are checked with the caller's own session, before the one with the admin role below
    // exists.
    const { id, userId, start, certificateDocumentId } = editableReport(session, c.req.param('id'))
    const file = await readUploadForm(c)
    // Like a letter box: the person puts the paper into a folder that they can't open.
    const filer: Session = { ...session, role: 'admin' }
    const held = documents(filer).get(certificateDocumentId)
    if (held?.sha256 === sha256Of(file.bytes)) return c.body(null, 204) // sent again when the answer got lost
    const { document } = takeInBytes(filer, {
      ...file,
      isCopyWanted: true,
      fields: {
        title: `AU ${nameOf(session, userId)} ab ${formatIsoDate(start)}`,
        folderId: certificateFolder(filer).id,
      },
    })
    documents(filer).patch(document.id, { docType: 'krankmeldung', typeConfidence: 1, dataClass: 'health' })
    // Comes after the filing, so that a refused upload leaves the absence without a certificate.
    // It uses the caller's own session again, as the raised role is needed for the folder and the
    // document alone.
    absences(session).patch(id, {
      certificateStatus: 'received',
      certificateDocumentId: document.id,
      ...certifiedNow(),
    })
    return c.body(null, 204)
  })
}
