/*
 * Takes a filled-in form, from a colleague or from a guest, and turns it into a filed PDF with all
 * that follows from it. The values are first normalized and checked, then printed; only after that
 * are the paper, its tasks, messages and the submission stored, in one synchronous step. The
 * submission keeps the ids from which the same answer can be given again if the form is sent
 * twice. Much of what follows depends on the form's title, which is compared with those of the
 * ready-made forms.
 */
import {
  ACCEPTANCE_PROTOCOL_FORM,
  completeDateRanges,
  countWorkdays,
  dateRangeKey,
  DAYWORK_REPORT_FORM,
  docTypeById,
  docTypeLabel,
  EQUIPMENT_INSPECTION_FORM,
  EXTRA_WORK_FORM,
  federalStateName,
  looseText,
  MEASUREMENT_FORM,
  normalizeFormValues,
  todayIso,
  VACATION_REQUEST_FORM,
  validateForm,
  type FormField,
  type FormTemplate,
  type FormValues,
  type WorkdayCounts,
} from '@vandrel/shared'
import type { FormSubmissionAnswer } from '@vandrel/shared/wire/forms'
import { COUNTS_LATER } from '../absences/calendarItems'
import { cases } from '../cases/cases'
import { noteInspection } from '../construction/devices'
import { accept } from '../construction/notices'
import { together, wholeFirm, type Firm, type Session } from '../core/session'
import { isAdminRole } from '../core/tenants'
import { deriveDeadlines } from '../deadlines/deadlines'
import { describeSummary } from '../documents/describeDocument'
import { documents, historyEntry, submittedPapers, type StoredDocument } from '../documents/documents'
import { summarizeFacts } from '../documents/facts'
import { fileWrittenPdf } from '../filing/fileWrittenPdf'
import { runFileTool } from '../fileTools/runFileTool'
import { inboxOf } from '../folders/folders'
import type { Input } from '../http/input'
import { invalid, Refusal } from '../http/refusal'
import { noteCitizenRequest } from '../mailroom/citizenRequests'
import { notify } from '../notifications/notifications'
import type { WrittenPdf } from '../pdf/writeLetters'
import { sessionsIn } from '../people/colleagues'
import { firstAtHand } from '../people/standIns'
import { notePharmacyForm } from '../pharmacy/logs'
import { requestApproval } from '../tasks/approvals'
import { askForReview } from '../tasks/reviews'
import { addTask, WHICH_PROJECT, type StoredTask } from '../tasks/tasks'
import { startMatching } from '../workflows/runs'
import { folderOf, isUsableSchema, submissions, type StoredForm, type StoredSubmission } from './forms'
import { noteReminders, ownDay, projectOf } from './formSubject'
import { nextStepOf } from './nextSteps'
import { factsOf } from './submissionFacts'
import { paperOf } from './submissionPaper'
import { tellColleagues } from './tellColleagues'

interface Sender {
  /** In whose name it is filed: who filled it in, or who published the form. */
  session: Session
  /** Somebody without an account. */
  isGuest?: boolean
  /** The case file for which a stranger got the form. */
  caseId?: string
  /** The federal state whose holidays count. */
  state: string
}

/** Takes a filled-in form once, however often it is sent, and files it as a paper. */
export async function takeSubmission(
  { session, isGuest = false, caseId: givenCaseId, state }: Sender,
  form: StoredForm,
  input: Input,
): Promise<FormSubmissionAnswer & { isRepeated: boolean }> {
  const firm = wholeFirm(session)
  // Guests have no account, so their submissions are compared only with those of other guests, not
  // with what the publisher has sent in.
  const userId = isGuest ? null : session.account.id
  const clientId = input.optionalText('clientId', { max: 100 })
  // Reads the stored submissions anew at each call, since it is asked twice. Without a `clientId`
  // nothing counts as a repetition, and two equal forms become two papers.
  const sentBefore = () =>
    submissions(firm)
      .where('formId', form.id)
      .find((one) => clientId && one.clientId === clientId && one.userId === userId)
  const earlier = sentBefore()
  // Answered before the schema and values are looked at, so a repetition succeeds even if the form
  // has been changed in the meantime.
  if (earlier) return { ...answerOf(firm, earlier), isRepeated: true }

  const { schema } = form
  if (!isUsableSchema(schema)) throw invalid('schema', 'Dieses Formular ist nicht vollständig.')
  const given = input.part('data').values
  // Counted from the raw input, because normalizing already needs the working days; the paper is
  // then printed with the same counts.
  const counts = countsFor(schema, given, state)
  const values = normalizeFormValues(schema, given, state, counts)
  checkValues(schema, values)

  const author = isGuest ? 'Über das Web-Formular' : session.account.name
  const now = new Date().toLocaleString('de-DE', {
    dateStyle: 'medium',
    timeStyle: 'short',
    timeZone: 'Europe/Berlin',
  })
  const letter = paperOf(session, { schema, values, state, counts, signature: `${author}, ${now}` })
  // All that has to be awaited, the printing and the search for the folder, happens before
  // `together`, whose callback runs without a pause.
  const pdf = await runFileTool(session.server, 'writeLetters', [letter])
  // A guest can't choose a project: the case file is the one that came with the form, and it is
  // looked up with the publisher's rights. For colleagues it is found from the input and the
  // values.
  const caseId = (isGuest ? cases(session).get(givenCaseId) : projectOf(session, input, values))?.id ?? null
  const folder = await folderOf(firm, form, caseId)

  // Nothing in here awaits, so no other request can slip in between the look for a twin and the
  // storing of the submission.
  return together(session, () => {
    const twin = sentBefore() // the same form, sent again while its first sending was being printed
    if (twin) return { ...answerOf(firm, twin), isRepeated: true }
    // Filed before everything below, which needs the stored document or its id. Without a folder
    // of its own and without a case, a form for a building site goes to the inbox; any other stays
    // without a folder.
    const document = filePaper(session, form, values, pdf, {
      source: isGuest ? 'webform' : 'form', // a stranger's paper isn't that of whoever published the form
      caseId,
      facts: factsOf(schema, values, isGuest ? '' : session.account.name, folder?.fields ?? []),
      folderId: folder?.id ?? (!caseId && isForSite(schema) ? inboxOf(firm).id : null),
    })
    deriveDeadlines(firm, document)
    if (!caseId && BILLED_FORMS.includes(schema.title)) askForReview(firm, document, WHICH_PROJECT)
    if (!isGuest) {
      submittedPapers(firm).put(document)
      // A form of the firm's own may bear the same name, and ask for no day.
      if (schema.title === EQUIPMENT_INSPECTION_FORM.title && values.pruefdatum) noteInspection(firm, values)
      else noteReminders(session, document, schema.fields, values)
      // False for other forms and empty without a date. For example, a protocol dated 2024-05-06
      // marks the case as accepted on that day, unless there is no case or the result is
      // "verweigert".
      const acceptedOn = schema.title === ACCEPTANCE_PROTOCOL_FORM.title && values.acceptance_date
      if (caseId && acceptedOn && values.ergebnis !== 'verweigert')
        accept(session, caseId, String(acceptedOn))
      notePharmacyForm(firm, schema.title, values, document.id)
    }
    tellColleagues(session, document, schema.title, values)
    const nextStep = nextStepOf(schema, values)
    // Stays null both when the form needs no approval and when nobody can be found to give it.
    const taskTitle = schema.approval
      ? askForApproval(session, form, document, { isGuest, nextStep, person: looseText(values.mitarbeiter) })
      : null
    // With an approval, the next step travels along in its request. Otherwise it becomes a task at
    // once, also if an approval was wanted but nobody could give it. The sender's answer doesn't
    // mention this task, as `taskTitle` remains null.
    if (nextStep && !taskTitle) addTask(firm, { ...nextStep, kind: 'custom', documentId: document.id })
    // What `sentBefore` searches and `answerOf` reads: `clientId` and `userId` recognize a
    // repetition, `documentId` and `taskTitle` rebuild its answer.
    const submission = submissions(firm).add({
      formId: form.id,
      clientId,
      userId,
      documentId: document.id,
      taskTitle,
      createdAt: document.createdAt,
    })
    if (isGuest) noteCitizenRequest(firm, schema.title, values, submission.id)
    // The form arrives and is filed in one go, so workflows that wait for either event are
    // started, after the tasks and the submission exist.
    startMatching(firm, document.id, 'document.received')
    startMatching(firm, document.id, 'document.filed')
    return { ...answerOf(firm, submission), isRepeated: false }
  })
}

/** Work that is billed by its project: without one nobody would come upon it. */
const BILLED_FORMS = [MEASUREMENT_FORM, EXTRA_WORK_FORM, DAYWORK_REPORT_FORM].map(({ title }) => title)

/** Until it has its project it waits where all look: an order for material is no application to the grid operator. */
const isForSite = ({ fields, fileTo }: FormTemplate) =>
  fileTo?.docType === 'formular' && fields.some(({ key }) => key === 'project')

/**
 * The document is described as it is now, so a late repetition shows its present state, while the
 * task's title is the one from the first sending.
 */
const answerOf = (firm: Firm, { documentId, taskTitle }: StoredSubmission): FormSubmissionAnswer => ({
  document: describeSummary(firm, documents(firm).require(documentId)),
  task: taskTitle === null ? null : { title: taskTitle },
})

/** Working days as the firm counts them, for the ranges that were entered. */
const countsFor = (schema: FormTemplate, values: FormValues, state: string): WorkdayCounts =>
  Object.fromEntries(
    completeDateRanges(schema, values).map((range) => [
      dateRangeKey(range),
      { workdays: countWorkdays(range.from, range.to, state), stateName: federalStateName(state) ?? state },
    ]),
  )

const UNREADABLE = 'Dieses Bildformat kann ich nicht ablegen. Nimm bitte ein JPEG oder PNG.'

/**
 * Collects the complaints about all fields and throws them together, so that the sender sees every
 * marked field at once. Returns quietly if there are none.
 */
function checkValues(schema: FormTemplate, values: FormValues) {
  const fields = validateForm(schema, values)
  const isPicture = ({ type }: FormField) => type === 'photo' || type === 'signature'
  for (const { key } of schema.fields.filter(isPicture)) {
    const value = values[key]
    // Refuses a data URL that isn't a base64 PNG or JPEG: "data:image/webp;base64,…" is marked,
    // "data:image/png;base64,…" passes. A typed signature doesn't begin with "data:" and passes as
    // well. The message replaces one that `validateForm` may have given for the same field.
    if (typeof value === 'string' && /^data:(?!image\/(png|jpeg);base64,)/.test(value))
      fields[key] = UNREADABLE
  }
  if (Object.keys(fields).length === 0) return
  throw new Refusal(422, 'validation_error', 'Bitte prüfe die markierten Felder.', { fields })
}

function filePaper(
  session: Session,
  { schema }: StoredForm,
  values: FormValues,
  pdf: WrittenPdf,
  details: Pick<StoredDocument, 'source' | 'caseId' | 'facts' | 'folderId'>,
) {
  // The day named in the form itself wins over the one found among the facts; today is the last
  // resort.
  const { documentDate, amountGross } = summarizeFacts(details.facts)
  // `createdBy` is the publisher even for a guest's form; the source and the history entry tell
  // that it came by the web form.
  return fileWrittenPdf(wholeFirm(session), pdf, {
    title: schema.title.slice(0, 200),
    createdBy: session.account.id,
    docType: docTypeById(schema.fileTo?.docType).id,
    documentDate: ownDay(schema, values) ?? documentDate ?? todayIso(),
    amountGross,
    history: [
      details.source === 'webform'
        ? historyEntry(wholeFirm(session), ['document.created', 'Über das Web-Formular angekommen'])
        : historyEntry(session, ['document.created', `${docTypeLabel('formular')} eingereicht`]),
    ],
    ...details,
  })
}

/** Asks one who has the role, may see the paper and didn't write it. Gives the task's title. */
function askForApproval(
  session: Session,
  { schema }: StoredForm,
  document: StoredDocument,
  { isGuest, nextStep, person }: { isGuest: boolean; nextStep: StoredTask['nextStep']; person: string },
) {
  // Forms say "manager" where accounts say "admin"; other roles are taken over unchanged.
  const role = schema.approval?.role === 'manager' ? 'admin' : schema.approval?.role
  const authorId = isGuest ? null : session.account.id
  // Each candidate's own view of the documents is asked, so the paper must already be stored and
  // filed. Nobody approves their own form, but the publisher may approve a guest's.
  const able = sessionsIn(session)
    .filter((colleague) => colleague.account.id !== authorId && isAdminRole(colleague.role))
    .filter((colleague) => documents(colleague).get(document.id))
  const assigneeId = firstAtHand(session, able, role, document)?.account.id
  if (!assigneeId) return null // nobody else is there to approve it

  const title = isGuest ? `${schema.title} (Web-Formular)` : `${schema.title} von ${session.account.name}`
  // A vacation request names the person only if the title doesn't: filed by a colleague on
  // somebody's behalf, the detail begins with that name. An empty name counts as contained in the
  // title and adds nothing.
  const request = {
    title,
    detail:
      schema.title === VACATION_REQUEST_FORM.title
        ? [!title.includes(person) && person, nextStep?.detail, COUNTS_LATER].filter(Boolean).join(' · ')
        : [schema.approval?.label, nextStep?.detail].filter(Boolean).join(' · '),
    documentId: document.id,
    assigneeId,
    nextStep,
  }
  // For a guest there is no colleague who asks, so the task is added in the firm's name and the
  // assignee notified separately, instead of through `requestApproval`.
  if (!isGuest) return requestApproval(session, request).title
  const task = addTask(wholeFirm(session), { ...request, kind: 'approve' })
  notify(session, task.assigneeId!, {
    kind: 'approval',
    title,
    body: request.detail,
    href: `/dokument/${document.id}`,
  })
  return title
}
