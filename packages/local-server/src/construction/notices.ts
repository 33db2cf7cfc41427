/*
 * Drafts a project's formal letters as editor documents, records each one under its case and
 * enters the deadlines that follow. A request body becomes a dated request; the preview route
 * turns it into a plan, while the create route also writes the letter. An acceptance that took
 * place is stored instead of the planned deadlines, and storing it refreshes the warranty deadline
 * and the return days of the case's securities. Letters about defects start from a stored defect
 * and share only the step that adds document and notice.
 */
import {
  addDays,
  formatIsoDate,
  makeNode,
  makeText,
  paragraph,
  recipientLines,
  todayIso,
  vobNoticeKinds,
  type RichTextNode,
  type VobNoticeKind,
} from '@vandrel/shared'
import type { BauNotice, BauNoticePlan } from '@vandrel/shared/wire/construction'
import { letterContent } from '../billing/followUps'
import { cases, visibleWithCase } from '../cases/cases'
import { firmTable, together, type Session } from '../core/session'
import type { Api } from '../core/subject'
import { addEditorDoc, editorDocs } from '../editor/editorDocs'
import { readInput, type Input } from '../http/input'
import { invalid } from '../http/refusal'
import { logged } from '../protection/auditChain'
import { acceptanceRuleOf, acceptances, keepDeadline } from './contract'
import { changeDefect } from './defects'
import { clientOf, letterText } from './noticeLetters'
import { deadlinesAfter, warrantyEndOf, type DatedRequest } from './noticePlans'
import { keepReturnDeadline, securities } from './securities'
import type { StoredDefect } from './siteDefects'

/**
 * The case id is there for lookups by project; describeNotices takes it off before a notice is
 * sent out.
 */
interface StoredNotice extends BauNotice {
  caseId: string
}

export const notices = firmTable<StoredNotice>('siteNotices', { visibleTo: visibleWithCase })

/** Newest first. */
export const describeNotices = (session: Session, caseId: string): BauNotice[] =>
  notices(session)
    .where('caseId', caseId)
    .toReversed()
    .map(({ caseId: _caseId, editorDocId, ...notice }) => ({
      ...notice,
      editorDocId: editorDocs(session).get(editorDocId)?.id ?? null,
    }))

/**
 * What a request may ask for. 'maengel' is not among them, as that letter comes from a stored
 * defect through writeDefectNotice.
 */
const KINDS = ['behinderung', 'bedenken', 'nachtrag', 'stundenlohn', 'abnahme'] as const
const NEED_TEXT: VobNoticeKind[] = ['behinderung', 'bedenken', 'nachtrag']
/** How long a subcontractor gets for a defect whose day has passed, or never had one. */
const DAYS_TO_MEND = 14

/**
 * Missing values get defaults here, so later steps need no checks: the text becomes '', and the
 * day is taken from date, else weekOf, else today.
 */
function readRequest(input: Input): DatedRequest {
  // An absent amount and an explicit null both end up as null; a number sent as a string is
  // refused.
  const { amount = null } = input.values
  if (amount !== null && typeof amount !== 'number') throw invalid('amount', 'Der Betrag ist ungültig.')
  return {
    kind: input.oneOf('kind', KINDS),
    text: input.optionalText('text', { label: 'Der Text', max: 4000 }) ?? '',
    date: input.date('date') ?? input.date('weekOf') ?? todayIso(),
    location: input.optionalText('location', { label: 'Der Bereich', max: 300 }),
    start: input.date('start'),
    amount,
    abnahme: input.oneOf('abnahme', ['erfolgt', 'verlangt'], 'erfolgt'),
  }
}

/**
 * Used by the preview and by writeNotice, so both work out the days in the same way. Without a
 * recipient line the key is left out altogether, since spreading undefined adds nothing.
 */
function planOf(session: Session, caseId: string, request: DatedRequest): BauNoticePlan {
  const [recipient] = recipientLines(clientOf(session, caseId))
  return { ...(recipient && { recipient }), deadlines: deadlinesAfter(session, caseId, request) }
}

/**
 * Adds the document first, because the notice has to carry its id, and gives both the same
 * creation time. The callers wrap this in logged or together along with the changes that belong to
 * the letter.
 */
function addNotice(
  session: Session,
  caseId: string,
  kind: VobNoticeKind,
  letter: { title: string; subject: string; recipient: string; blocks: (RichTextNode | string)[] },
) {
  const { title, subject, recipient, blocks } = letter
  const { id: editorDocId, createdAt } = addEditorDoc(session, {
    title: title.slice(0, 300),
    kind: 'letter',
    content: letterContent(session, blocks),
    meta: { recipient, subject, date: todayIso(), contact: session.account.name },
    caseId,
  })
  return notices(session).add({ caseId, kind, title: title.slice(0, 300), editorDocId, createdAt })
}

/** Sets up the letter as a draft, and enters the days that it sets going. */
export function writeNotice(session: Session, caseId: string, request: DatedRequest) {
  const { kind } = request
  const { name } = cases(session).require(caseId)
  // This paragraph is the legal reference of the kind of letter and hides the imported function of
  // the same name within this method.
  const { title, paragraph } = vobNoticeKinds[kind]
  const rule = kind === 'abnahme' ? acceptanceRuleOf(session, caseId) : paragraph
  // Worked out before anything is written, so the plan that is returned reflects the state before
  // this letter, and the same deadlines are entered below.
  const plan = planOf(session, caseId, request)
  const notice = logged(session, `Schreiben aufgesetzt: ${title}`, () => {
    const made = addNotice(session, caseId, kind, {
      title: `${title} ${name}`,
      subject: `${name}: ${title} (${rule})`,
      recipient: clientOf(session, caseId),
      blocks: letterText(session, caseId, request),
    })
    // An acceptance counts as having taken place unless the request says 'verlangt'. In that case
    // accept keeps the deadlines and the planned ones are not entered; a demanded acceptance goes
    // the same way as the other letters.
    if (kind === 'abnahme' && request.abnahme !== 'verlangt') accept(session, caseId, request.date)
    else for (const deadline of plan.deadlines) addPlanned(session, caseId, deadline)
    return made
  })
  return { notice: { title: notice.title, editorDocId: notice.editorDocId }, plan }
}

function addPlanned(
  session: Session,
  caseId: string,
  { kind, due, title }: BauNoticePlan['deadlines'][number],
) {
  // Only 'reminder' and 'appointment' are carried over as they are; every other planned kind is
  // stored as 'custom'.
  const known = (['reminder', 'appointment'] as const).find((one) => one === kind) ?? 'custom'
  // No earlier deadline is named here, and the resulting id is not kept with the notice, so a
  // later letter has no link to this deadline.
  keepDeadline(session, null, { title, caseId, kind: known, dueDate: due, status: 'open' })
}

/** Notes the acceptance; the end of the warranty and the return of the securities follow from it. */
export function accept(session: Session, caseId: string, date: string) {
  // Depends on the contract as it stands now, which is why followContract runs this again with the
  // unchanged date.
  const warrantyEnd = warrantyEndOf(session, caseId, date)
  // Passing on the id from an earlier acceptance lets a corrected date move the existing deadline.
  const deadlineId = keepDeadline(session, acceptances(session).get(caseId)?.deadlineId ?? null, {
    title: 'Gewährleistung endet',
    caseId,
    kind: 'custom',
    dueDate: warrantyEnd,
    status: 'open',
  })
  // Stored under the case id, so a case has one acceptance and a second call replaces it. This
  // must come before the loop, since keepReturnDeadline reads the acceptance from this table.
  acceptances(session).put({ id: caseId, date, warrantyEnd, deadlineId })
  for (const { id } of securities(session).where('caseId', caseId)) keepReturnDeadline(session, id)
}

/** To be called when the kind of contract has changed: it is often entered only after the acceptance. */
export function followContract(session: Session, caseId: string) {
  const acceptance = acceptances(session).get(caseId)
  if (acceptance) accept(session, caseId, acceptance.date)
}

/** Asks the subcontractor to mend a defect; asked twice, it is the same letter. */
export function writeDefectNotice(session: Session, defect: StoredDefect) {
  // The document decides, not the stored id: if the id no longer leads to a document, a new letter
  // is written and its id takes the old one's place.
  const written = editorDocs(session).get(defect.noticeDocId)
  if (written) return { defect, editorDocId: written.id }

  const { id, caseId, number, title, location, contractor } = defect
  const { name } = cases(session).require(caseId)
  const today = todayIso()
  // ISO dates compare correctly as text, and today still counts as ahead. If today is 2031-03-10,
  // a defect due that day keeps its date, while one due on 2031-03-09, or with no date, gets
  // 2031-03-24.
  const isStillAhead = defect.dueDate !== null && defect.dueDate >= today
  const dueDate = isStillAhead ? defect.dueDate! : addDays(today, DAYS_TO_MEND)
  return together(session, () => {
    const { editorDocId } = addNotice(session, caseId, 'maengel', {
      title: `Mängelrüge ${name}, Mangel Nr. ${number}`,
      subject: `${name}: Mängelrüge (§ 13 Abs. 5 VOB/B)`,
      recipient: contractor,
      blocks: [
        'bei Ihrer Leistung haben wir folgenden Mangel festgestellt:',
        makeNode('bulletList', [
          makeNode('listItem', [paragraph(makeText([title, location].filter(Boolean).join(' – ')))]),
        ]),
        `Bitte beseitigen Sie ihn bis zum ${formatIsoDate(dueDate)}. Nach Ablauf dieser Frist können wir ihn auf Ihre Kosten beseitigen lassen.`,
      ],
    })
    // The day named in the letter becomes the defect's own due date, so the two agree, and the
    // stored document id is what makes the next call return this letter.
    return {
      defect: changeDefect(session, id, { noticeDocId: editorDocId, dueDate }),
      editorDocId: editorDocId!,
    }
  })
}

export function noticeRoutes(api: Api) {
  api.get('/bau/projects/:id/notices', (c) => {
    const { id } = cases(c.var.session).require(c.req.param('id'))
    return c.json({ items: describeNotices(c.var.session, id) })
  })

  api.post('/bau/projects/:id/notices/preview', async (c) => {
    const { id } = cases(c.var.session).require(c.req.param('id'))
    return c.json({ plan: planOf(c.var.session, id, readRequest(await readInput(c))) })
  })

  api.post('/bau/projects/:id/notices', async (c) => {
    const { id } = cases(c.var.session).require(c.req.param('id'))
    const request = readRequest(await readInput(c))
    // Checked only when the letter is written; the preview shows a plan without the text. The
    // kinds 'stundenlohn' and 'abnahme' may go without one.
    if (NEED_TEXT.includes(request.kind) && !request.text) throw invalid('text', 'Der Text fehlt.')
    return c.json(writeNotice(c.var.session, id, request), 201)
  })
}
