import { COPY_OF, givesBack, todayIso } from '@vandrel/shared'
import type { Editor } from '@tiptap/core'
import type { EditorDoc, EditorDocMeta, EditorExportFormat, NewEditorDoc } from '@vandrel/shared/wire/editor'
import { nextTick, onScopeDispose, reactive, ref, type Ref } from 'vue'
import { useRouter } from 'vue-router'
import { isApiErrorInSession, isUnreached } from '@/api/errors'
import { ablageApi } from '@/api/tables/ablageApi'
import { api } from '@/api/tables/api'
import { isRefusal } from '@/api/unsureCalls'
import { editorDocsApi } from '@/api/tables/editorDocsApi'
import { folderRightsApi } from '@/api/tables/folderRightsApi'
import { printPdf } from '@/papers/widgets/evidence/printPdf'
import { endDictation, WORDS_FIRST } from '@/pendro/voice/useVoiceInput'
import { ignoring } from '@/platform/failures'
import { downloadBlob } from '@/platform/share'
import { whileInView } from '@/platform/whileInView'
import { useCompanyStore } from '@/stores/account/company'
import { useConfirm } from '@/stores/confirm'
import { toastError, useToast } from '@/stores/toasts'
import { billingStatus, billingTypeOf } from '../billing/billingTypes'
import { WITHOUT_PROJECT } from '../details/newReaders'
import type { SaveFailure } from '../model/autosaver'
import { FORMER_STAYS, TAX_UNKNOWN } from '../model/constants'
import { exportFileName } from '../model/exportFileName'
import { dateLetterAnew } from '../model/letterDay'
import { hasConflictNotice } from '../model/merge'
import { editorTemplateById, newDocFrom } from '../model/templates'
import { writerElsewhere } from '../schema/blockLock'
import type { DocSnapshot } from './paneTypes'
import { paperPlace } from './paperPlace'
import { isSaveFailure, NOT_SAVED_YET } from './saveStatus'
import type { EditorDocModel } from './useEditorDoc'

type FilingFormat = 'pdf' | 'xrechnung'

export type DocOperation = FilingFormat | 'download' | 'copy' | 'delete'

type Warning = EditorDoc['outdated']

export type DocActions = ReturnType<typeof useDocActions>

export interface DocActionOptions {
  editor: Editor
  doc: EditorDocModel
  isBillingKind: Readonly<Ref<boolean>>
  billingLocked: Readonly<Ref<boolean>>
  titleText: Readonly<Ref<string>>
  /** Each increase asks the billing panel to finalize. */
  finalizeAsk: Ref<number>
  showDetails: () => void
  snapshot: () => DocSnapshot | null
  /** What the PDF's recipient would wonder at, in a sentence. */
  oddity: () => string | null
  /** Names a date of the letter whose text means no day, so that the day from before still counts. */
  unreadDate: () => string | null
  loadLetterhead: (signal: AbortSignal) => Promise<void>
  /** Prints the page as it is shown. */
  print: () => void
  onDeleted: (id: string) => void
}

const LONGEST_TITLE = 300
const FILED_TOAST_MS = 8000
const COPY_IS_OPEN = ' Anders als das Original ist sie für alle offen, die hier schreiben dürfen.'
const PRINT_WAITS_MS = 3000

const SOLVE_CONFLICT_FIRST = 'Bitte löse zuerst den Konflikt (Neu laden oder Deine Fassung behalten).'

const DECIDE_DRAFT_FIRST =
  'Auf diesem Gerät liegen noch ungespeicherte Änderungen – stell sie erst wieder her oder verwirf sie.'
const CHOOSE_VERSION_FIRST =
  'Im Text stehen noch zwei Fassungen derselben Stelle – lösch erst die, die nicht stimmt, und den Hinweis darüber.'

const CHANGED_MEANWHILE = 'Jemand hat dieses Dokument inzwischen geändert. Bitte prüf es noch einmal.'
/** Maybe by the user's own first press, whose answer got lost. */
const ISSUED_MEANWHILE = 'Dieser Beleg ist schon abgeschlossen.'
const CANCELLED_MEANWHILE = 'Dieser Beleg ist inzwischen storniert.'

const WHY_UNSAVED: Record<SaveFailure, string> = {
  offline: 'Gerade keine Verbindung – Deine Änderungen sind auf diesem Gerät gesichert.',
  error: NOT_SAVED_YET,
  conflict: NOT_SAVED_YET,
}

/** A letter is closed to those who don't see its paper. A slow line must not keep back that there is a copy. */
async function isClosed(paperId: string) {
  const signal = whileInView(3000)
  const { folder } = await ablageApi.documents.ablage(paperId, signal)
  return !!folder && (await folderRightsApi.folder(folder.id, signal)).effective !== 'company'
}

/** What can be done with the document as a whole, one thing at a time. */
export function useDocActions(options: DocActionOptions) {
  const { doc, isBillingKind, billingLocked, titleText, finalizeAsk } = options
  const router = useRouter()
  const toast = useToast()
  const busy = ref<DocOperation | null>(null)
  let isOpen = true
  onScopeDispose(() => (isOpen = false))

  const openDocument = (id: string) => void router.push({ name: 'dokument', params: { id } })
  const openInEditor = (id: string) => void router.push({ name: 'editor', params: { id } })

  /** Saves now. Gives null when the server then holds what the screen shows, else the sentence for the user. */
  async function whyUnsaved(): Promise<string | null> {
    if (doc.saveState === 'conflict') return SOLVE_CONFLICT_FIRST
    const warning = doc.doc?.outdated
    await doc.saver.flush()
    const { state } = doc.saver
    return isSaveFailure(state) ? WHY_UNSAVED[state] : whyOutdated(warning)
  }

  /**
   * Another day than the typed one, or a colleague's change of a price, would go out or be issued for good, unseen. So
   * would a reminder whose invoice was paid since, unless the user has seen that `warning`.
   */
  async function whyOutdated(warning: Warning, signal?: AbortSignal): Promise<string | null> {
    if (endDictation()) return WORDS_FIRST
    const unread = options.unreadDate()
    if (unread) return `Das Datum bei „${unread}“ verstehe ich nicht.`
    if (!billingLocked.value && doc.draft) return DECIDE_DRAFT_FIRST
    const newer = await doc.lookAgain(signal)
    if (!doc.doc) return doc.loadError // deleted, or closed to the user
    const { outdated } = doc.doc
    // A colleague may have chosen already.
    if (!billingLocked.value && hasConflictNotice(options.snapshot()?.content)) return CHOOSE_VERSION_FIRST
    if (!newer) return outdated && outdated !== warning ? `Dieser Entwurf ist überholt. ${outdated}` : null
    const status = billingStatus(newer.billing)
    if (status === 'cancelled') return CANCELLED_MEANWHILE
    return status === 'draft' ? CHANGED_MEANWHILE : ISSUED_MEANWHILE
  }

  async function saved(): Promise<boolean> {
    const reason = await whyUnsaved()
    if (reason) toast.error(reason)
    return reason === null
  }

  /** Like `saved`, for sheets and panels that show a failure themselves. */
  async function ensureSaved(): Promise<void> {
    const reason = await whyUnsaved()
    if (reason) throw new Error(reason)
  }

  async function run(operation: DocOperation, work: (record: EditorDoc) => Promise<unknown>) {
    const record = doc.doc
    if (record) await track(operation, () => work(record))
  }

  async function track(operation: DocOperation, work: () => Promise<unknown>) {
    if (busy.value) return
    busy.value = operation
    try {
      await work()
    } catch (error) {
      toastError(error)
    } finally {
      busy.value = null
    }
  }

  /** The PDF goes to the customer from another program. */
  function tellOddity(note = '') {
    const oddity = [note, options.oddity()].filter(Boolean).join(' ')
    if (oddity) toast.info(oddity, { duration: FILED_TOAST_MS })
  }

  async function fileInto(format: FilingFormat) {
    if (isBillingKind.value) return billingLocked.value ? openFiled(format) : askToFinalize()
    await run(format, async ({ id }) => {
      if (!(await saved())) return
      const { version } = doc // one may write on meanwhile
      const former = doc.doc?.exportedDocumentId
      const { document } = await editorDocsApi.export(id, format)
      if (format === 'pdf') doc.setExported(document.id, version)
      const note = former && former !== document.id ? ` ${FORMER_STAYS}` : ''
      const place = await paperPlace(document.id)
      toast.success(
        format === 'pdf' ? `Als PDF abgelegt.${place}${note}` : `Als E-Rechnung abgelegt.${place}`,
        {
          duration: FILED_TOAST_MS,
          action: { label: 'Ansehen', onClick: () => openDocument(document.id) },
        },
      )
      if (format === 'pdf') tellOddity()
    })
  }

  function openFiled(format: FilingFormat) {
    const id = doc.doc?.billing?.[format === 'xrechnung' ? 'xmlDocumentId' : 'pdfDocumentId']
    if (id) openDocument(id)
  }

  async function askToFinalize() {
    options.showDetails()
    await nextTick()
    finalizeAsk.value += 1
  }

  /** Of what was saved last. */
  function fileNameOf(record: EditorDoc, format: EditorExportFormat) {
    const { title, billing, meta } = doc.doc ?? record
    return exportFileName(title, format, billing?.number, meta)
  }

  const download = (format: EditorExportFormat) =>
    run('download', async (record) => {
      if (!(await saved())) return
      const { id } = record
      const isAnew = isChangedSinceFiled()
      const file = format === 'pdf' ? await pdfOf(id) : await editorDocsApi.file(id, format)
      downloadBlob(file, fileNameOf(record, format))
      if (format === 'pdf') tellOddity(isAnew ? FORMER_STAYS : '')
    })

  /** What is issued stays as it was filed, also when the firm's letterhead has changed since. */
  function pdfOf(id: string): Promise<Blob> {
    const filedId = billingLocked.value && doc.doc?.billing?.pdfDocumentId
    return filedId ? api.documents.fileBlob(filedId) : editorDocsApi.file(id, 'pdf')
  }

  /** A PDF of just what stands here lies in the archive. */
  const isFiled = () => !!doc.doc?.exportedDocumentId && doc.doc.filedVersion === doc.version && !doc.dirty

  /** A PDF of it is made anew, without what the filed one has got. */
  const isChangedSinceFiled = () => !billingLocked.value && !!doc.doc?.exportedDocumentId && !isFiled()

  const mayPrint = (title: string, text: string) =>
    useConfirm().confirm({ title, text, confirmLabel: 'Trotzdem drucken' })

  const mayPrintUnsigned = () =>
    mayPrint(
      'Ohne Unterschrift drucken?',
      'Das abgelegte PDF erreiche ich gerade nicht. Wurde es unterschrieben, fehlt die Unterschrift auf diesem Ausdruck.',
    )

  const print = () =>
    run('download', async (record) => {
      let pdf: Blob | undefined
      if (billingLocked.value) pdf = await pdfOf(record.id)
      else {
        // Paper goes out like a file. Without a good connection, what stands here is printed.
        const signal = AbortSignal.timeout(PRINT_WAITS_MS)
        const [reason] = await Promise.all([
          whyOutdated(doc.doc?.outdated, signal),
          options.loadLetterhead(signal), // the firm may have moved, or changed its bank
        ])
        if (reason) return toast.error(reason)
        const oddity = !isBillingKind.value && options.oddity() // drafts of bills are printed to be checked
        if (oddity && !(await mayPrint('So drucken?', oddity))) return
        if (isFiled()) {
          pdf = await pdfOf(record.id).catch(ignoring(isUnreached)) // it may be signed by now
          if (!pdf && !(await mayPrintUnsigned())) return
        }
      }
      if (!pdf) return options.print()
      const outcome = printPdf(pdf, fileNameOf(record, 'pdf'))
      if (outcome === 'opened') toast.info('Drucke das PDF aus der Anzeige, die sich dafür öffnet.')
      if (outcome === 'saved') toast.info('Ich habe das PDF heruntergeladen – drucke es von dort.')
    })

  /** The firm may have become a small business since, or stopped being one. Gives what there is to say about it. */
  async function taxLikeFirm(meta: EditorDocMeta): Promise<string> {
    if (!billingTypeOf(meta, doc.kind) || givesBack(meta)) return ''
    const firm = await useCompanyStore().load()
    if (!firm) return ` ${TAX_UNKNOWN}`
    if (firm.smallBusiness === (meta.smallBusiness === true)) return ''
    meta.smallBusiness = firm.smallBusiness
    return ` ${firm.smallBusiness ? 'Ohne' : 'Mit'} Umsatzsteuer, wie in den Firmendaten.`
  }

  /** Next month's invoice would be issued with last month's dates, and this year's letter go out with last year's. */
  function dateToday(meta: EditorDocMeta) {
    dateLetterAnew(meta, meta.date ? todayIso() : '')
  }

  const copyDoc = () =>
    run('copy', async ({ exportedDocumentId: paperId }) => {
      await doc.lookAgain() // or the copy would have the prices from before a colleague's change
      const held = doc.doc && options.snapshot() // it may be gone by now
      if (!held) return
      delete held.meta.comments
      delete held.meta.deductions // what this customer has paid before
      dateToday(held.meta)
      if (held.meta.serviceDate) held.meta.serviceDate = todayIso()
      const taxNote = await taxLikeFirm(held.meta)
      const title = `${COPY_OF}${doc.title}`.slice(0, LONGEST_TITLE)
      const copy = await editorDocsApi.create({
        ...held,
        title,
        kind: doc.kind,
        caseId: doc.caseId,
        version: 0,
      })
      // The next customer's offer would lie with this one, and be mailed there. The page shows none of these.
      const kept = [
        ...(doc.caseId ? ['Projekt'] : []),
        ...(held.meta.recipientEmail ? ['E-Mail-Adresse'] : []),
        ...(held.meta.buyerVatId ? ['USt-IdNr. des Kunden'] : []),
        ...(held.meta.leitwegId ? ['Leitweg-ID'] : []),
      ]
      const keptNote = kept.length > 0 ? ` Übernommen: ${new Intl.ListFormat('de').format(kept)}.` : ''
      const mayBeClosed = paperId && !doc.caseId && !isBillingKind.value
      const wasClosed = mayBeClosed && (await isClosed(paperId).catch(ignoring(isApiErrorInSession)))
      toast.success(`Kopie angelegt.${keptNote}${taxNote}${wasClosed ? COPY_IS_OPEN : ''}`, {
        action: { label: 'Öffnen', onClick: () => openInEditor(copy.id) },
      })
    })

  /** What stands here of a deleted document goes on in a new one. */
  const saveAsNew = () =>
    run('copy', async ({ id }) => {
      const held = options.snapshot()
      if (!held) return
      const { title, kind } = doc
      await createFrom({ ...held, title, kind }, () => doc.forget(id))
    })

  /** A backup for which there is no way back into its document. */
  const saveDraftAsNew = () =>
    track('copy', async () => {
      const { draft } = doc
      if (!draft) return
      const { title, kind, content, meta = {} } = draft
      await createFrom({ title, kind, content, meta }, doc.dropDraft)
    })

  async function createFrom(
    kept: Pick<NewEditorDoc, 'title' | 'kind' | 'content' | 'meta'>,
    onSafe: () => unknown,
  ) {
    if (isBillingKind.value) dateToday(kept.meta)
    const create = (caseId: string | null) => editorDocsApi.create({ ...kept, caseId, version: 0 })
    const created = await create(doc.caseId).catch((failure) => {
      if (!doc.caseId || !isRefusal(failure)) throw failure
      return create(null) // the project may have been closed to the writer, or deleted with the document
    })
    await onSafe()
    const { caseId, id } = created
    toast.success(`Als neues Dokument gesichert.${caseId ? '' : WITHOUT_PROJECT}`, {
      duration: FILED_TOAST_MS,
    })
    if (isOpen) openInEditor(id)
  }

  const newDoc = () =>
    run('copy', async () => {
      await doc.saver.flush()
      const created = await editorDocsApi.create(newDocFrom(editorTemplateById('blank')))
      if (isOpen) openInEditor(created.id)
    })

  async function askDelete() {
    const record = doc.doc
    if (!record || busy.value) return
    const writer = writerElsewhere(options.editor.state)
    await useConfirm().confirm({
      title: 'Dokument löschen?',
      text: `${writer ? `${writer} schreibt gerade darin. ` : ''}„${titleText.value}“ wird gelöscht. Das lässt sich nicht rückgängig machen. Bereits abgelegte PDFs bleiben in der Ablage.`,
      confirmLabel: 'Löschen',
      danger: true,
      action: () => remove(record),
    })
  }

  async function remove({ id, title }: EditorDoc) {
    busy.value = 'delete'
    try {
      await doc.saver.flush() // or an own save without an answer would pass for a colleague's
      if (await doc.lookAgain()) return void toast.error(CHANGED_MEANWHILE)
      await editorDocsApi.remove(id)
    } finally {
      busy.value = null
    }
    await doc.forget(id) // or the list would still find what this device keeps of it
    toast.success(`„${doc.doc?.title ?? title}“ gelöscht.`)
    options.onDeleted(id)
  }

  async function saveNow() {
    await doc.saver.flush()
    if (doc.doc && !doc.dirty && doc.saveState !== 'conflict') toast.success('Gespeichert.')
  }

  return reactive({
    busy,
    saved,
    ensureSaved,
    fileInto,
    download,
    copyDoc,
    saveAsNew,
    saveDraftAsNew,
    newDoc,
    askDelete,
    saveNow,
    openDocument,
    print,
  })
}
