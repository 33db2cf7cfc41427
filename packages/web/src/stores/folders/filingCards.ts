import { toDocumentSummary } from '@vandrel/shared'
import type { DocumentSummary } from '@vandrel/shared/wire/documents'
import type { DocumentFiling } from '@vandrel/shared/wire/folders'
import { ref } from 'vue'
import { noteNews, overtakenBy } from '@/api/changes'
import { isApiError } from '@/api/errors'
import { sessionEnded } from '@/api/exchange'
import { watchSession } from '@/api/session'
import { ablageApi } from '@/api/tables/ablageApi'
import { api } from '@/api/tables/api'
import { withDeviceLock } from '@/offline/outbox'
import { ignoring } from '@/platform/failures'
import { holdWindow } from '@/platform/holdWindow'
import { whileInView } from '@/platform/whileInView'
import { optimistic } from '@/api/optimistic'
import { projectChoices, useCasesStore } from '../cases'
import { useDocumentsStore } from '../documents'
import {
  builtinCellValue,
  isCaseColumn,
  isPaidColumn,
  sameFieldValue,
  type FieldInput,
  type FolderColumn,
} from './folderColumns'
import { findItem } from '../pagedLists'
import { forgetOldest } from '../forgetOldest'
import { setCaseName, setPaidTag, userFieldValue } from './documentChanges'
import type { TableState } from './tables'

const STATE_WAIT_MS = 2000

export type FilingCards = ReturnType<typeof useFilingCards>

/** Where a document lies and what stands in its fields, kept alike in every place that holds it. */
export function useFilingCards({ tables, invalidateTables }: TableState, reloadAll: () => Promise<unknown>) {
  const documents = useDocumentsStore()
  const docAblage = ref<Record<string, DocumentFiling>>({})

  const rowsOf = (id: string) =>
    Object.values(tables.value).flatMap(({ items }) => findItem(items, (row) => row.document.id === id) ?? [])

  const copiesOf = (id: string): DocumentSummary[] => [
    ...rowsOf(id).map((row) => row.document),
    ...(documents.details[id] ? [documents.details[id]] : []),
    ...Object.values(documents.lists).flatMap(({ items }) => findItem(items, (doc) => doc.id === id) ?? []),
  ]
  const forEachDocumentCopy = (id: string, change: (doc: DocumentSummary) => void) =>
    copiesOf(id).forEach((doc) => change(doc))

  // A document that was read, filed or corrected elsewhere must not keep its former state in a table.
  documents.onDetail((detail) => {
    const summary = toDocumentSummary(detail)
    for (const { document } of rowsOf(detail.id)) {
      const hasChanged = (['status', 'docType', 'amountGross', 'documentDate'] as const).some(
        (field) => document[field] !== summary[field],
      )
      if (hasChanged) invalidateTables()
      Object.assign(document, summary)
    }
  })

  async function loadDocAblage(
    id: string,
    { force = false, signal }: { force?: boolean; signal?: AbortSignal } = {},
  ) {
    if (force || !docAblage.value[id]) docAblage.value[id] = await ablageApi.documents.ablage(id, signal)
    forgetOldest(docAblage.value, id)
    return docAblage.value[id]
  }

  const refreshCard = (id: string) => void loadDocAblage(id, { force: true }).catch(ignoring(isApiError))

  /** The values of the document's rows, then those of its card. */
  const valuesOf = (id: string) =>
    [...rowsOf(id), ...(docAblage.value[id] ? [docAblage.value[id]] : [])].map(({ values }) => values)

  function heldValue(id: string, { key, builtin }: FolderColumn): FieldInput {
    if (!builtin) return valuesOf(id).find((values) => values[key])?.[key]?.value ?? null
    const [doc] = copiesOf(id)
    return doc ? builtinCellValue(doc, key) : null
  }

  /** What the server has by now, and where the document lies. No value for a column that only other folders have. */
  async function lookAt(id: string, { key, builtin }: FolderColumn, signal?: AbortSignal) {
    const stored = builtin
      ? await api.documents.get(id, signal)
      : await ablageApi.documents.ablage(id, signal)
    const value = 'values' in stored ? stored.values[key]?.value : builtinCellValue(stored, key)
    return { value, folderId: stored.folder?.id }
  }

  /** Saving one value may have changed others: each shows where its column does. */
  function showStored(id: string, savedKey: string, stored: DocumentFiling['values']) {
    const card = docAblage.value[id]
    for (const [key, value] of Object.entries(stored)) {
      for (const { values } of rowsOf(id)) if (key === savedKey || key in values) values[key] = value
      if (card && (key in card.values || card.columns.some((field) => field.key === key)))
        card.values[key] = value
    }
  }

  /**
   * Gives the value before, by which the change can be taken back, whether it `wasSeen`, what the server has made of the new
   * one, and the folder where the document lay, which it may leave with its project. `seen` is what stood there when the
   * user began: the screen may have looked again since. With `taken`, the change takes that back, and must leave alone what
   * a colleague has written since.
   */
  async function saveField(
    id: string,
    column: FolderColumn,
    value: FieldInput,
    { seen = heldValue(id, column), taken }: { seen?: FieldInput; taken?: FieldInput } = {},
  ) {
    const { key, type, patchKey, label } = column
    if (!patchKey) throw new Error('Dieses Feld lässt sich nicht ändern.')
    const caseName = value ? String(value) : null
    const stored = taken === undefined ? undefined : (await lookAt(id, column)).value
    // After a lost answer, the former value may stand there again already.
    if (stored !== undefined && ![taken, value].some((one) => sameFieldValue(stored, one))) {
      refreshCard(id)
      throw overtakenBy(`/api/documents/${id}/fields`, `„${label}“ wurde inzwischen schon geändert.`)
    }
    const held = heldValue(id, column)
    let previous = held
    let formerFolderId = folderOf(id)
    const formerCase = isCaseColumn(column) ? copiesOf(id)[0]?.case : undefined
    const isSameSession = watchSession()

    const answer = await optimistic(
      (set) => {
        if (isPaidColumn(column)) forEachDocumentCopy(id, (doc) => setPaidTag(doc, value === true, set))
        if (key === '@case') forEachDocumentCopy(id, (doc) => setCaseName(doc, caseName, set))
        if (!column.builtin)
          for (const values of valuesOf(id)) set(values, { [key]: userFieldValue(type, value, values[key]) })
      },
      () =>
        // Each after the one before: overtaken by it, a second correction would be lost.
        holdWindow(() =>
          withDeviceLock(`field-${id}-${key}`, async () => {
            if (taken === undefined) {
              // A colleague may have written since this device has loaded the value.
              const signal = whileInView(STATE_WAIT_MS)
              const found = await lookAt(id, column, signal).catch(ignoring(isApiError))
              if (found?.value !== undefined) previous = found.value
              formerFolderId = found?.folderId ?? formerFolderId
            }
            if (!isSameSession()) throw sessionEnded()
            return ablageApi.documents.fields(id, { [patchKey]: value })
          }),
        ),
    )

    showStored(id, key, answer.values)
    if (key === '@case')
      forEachDocumentCopy(id, (doc) => setCaseName(doc, answer.values.project?.text ?? caseName))
    void reloadAll() // a smart folder may count it no longer
    // The row's document, which the tiles show, tells of the sum, the day and the deadline, too.
    void documents.fetchDetail(id).catch(ignoring(isApiError))
    // The bill that a reminder asks for is paid, or open again, together with it.
    if (isPaidColumn(column) && copiesOf(id)[0]?.docType === 'mahnung') noteNews()
    // Whoever marks a bill that a colleague has marked meanwhile may have paid it a second time.
    const known = isPaidColumn(column) ? [seen, null] : [seen, value, null]
    const wasSeen = known.some((one) => sameFieldValue(one, previous))
    // By a name that another project has, too, the server couldn't tell where the document is to go back; one that only
    // stands on the paper is none to go back to.
    const former = projectChoices(useCasesStore().list).find(({ value }) => value === formerCase?.id)
    if (formerCase !== undefined && previous === held) previous = formerCase && (former?.label ?? previous)
    return { previous, wasSeen, saved: heldValue(id, column), formerFolderId }
  }

  /** Lets the server choose the folder and fill the fields anew. */
  async function organize(id: string) {
    const summary = await ablageApi.documents.organize(id)
    const card = docAblage.value[id]
    if (card) Object.assign(card, { organizedSummary: summary, folder: summary.folder ?? card.folder })
    refreshCard(id)
    void documents.refreshDetail(id)
    void reloadAll()
    return summary
  }

  /** Null when the document lies in no folder; undefined when this device doesn't know. */
  function folderOf(id: string): string | null | undefined {
    const [row] = rowsOf(id)
    const card = docAblage.value[id]
    return row ? row.folderId : card && (card.folder?.id ?? null)
  }

  return { docAblage, rowsOf, forEachDocumentCopy, loadDocAblage, refreshCard, saveField, organize, folderOf }
}
