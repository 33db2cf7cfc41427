import { parseAmount, type DocTypeId, type SmartQuery } from '@vandrel/shared'
import { amountText } from '@/papers/widgets/folders/folderChoices'
import { parseTags } from '@/stores/documents/parseTags'
import { isEmptySmartQuery, SMART_QUERY_TEXT_MAX, smartQueryOf } from '@/stores/documents/smartQueries'

export const SENDER_MAX = 80
const DAYS_MAX = 3650

/** A saved search as its editor holds it. */
export interface SmartQueryForm {
  docTypes: DocTypeId[]
  direction: 'all' | 'in' | 'out'
  unpaid: boolean
  needsYou: boolean
  sender: string
  min: string
  max: string
  days: string
  tags: string
  text: string
  /** What the form was filled from. Conditions that it has no input for are carried over from here. */
  start: SmartQuery
}

export const smartQueryForm = (start: SmartQuery): SmartQueryForm => ({
  docTypes: [...(start.docTypes ?? [])],
  direction: start.direction ?? 'all',
  unpaid: start.unpaid ?? false,
  needsYou: start.status?.includes('needs_review') ?? false,
  sender: start.partyName ?? '',
  min: amountText(start.minAmount),
  max: amountText(start.maxAmount),
  days: String(start.dueWithinDays ?? ''),
  tags: (start.anyTags?.length ? start.anyTags : (start.tags ?? [])).join(', '),
  text: start.text ?? '',
  start,
})

export function queryFromForm(form: SmartQueryForm): SmartQuery {
  const { start, docTypes, direction } = form
  const otherStatuses = (start.status ?? []).filter((status) => status !== 'needs_review')
  const anyTags = parseTags(form.tags)
  // `tags` are shown, and so replaced, only where the search has no `anyTags`.
  const replacesTags = anyTags.length > 0 && !start.anyTags?.length
  const days = Number.parseInt(form.days, 10)
  return smartQueryOf({
    ...start,
    docTypes: [...docTypes],
    direction: direction !== 'all' && docTypes.includes('rechnung') ? direction : null,
    unpaid: form.unpaid,
    status: form.needsYou ? ['needs_review', ...otherStatuses] : otherStatuses,
    partyName: form.sender.trim().slice(0, SENDER_MAX),
    minAmount: parseAmount(form.min),
    maxAmount: parseAmount(form.max),
    dueWithinDays: days >= 0 ? Math.min(days, DAYS_MAX) : null,
    anyTags,
    tags: replacesTags ? null : start.tags,
    text: form.text.trim().slice(0, SMART_QUERY_TEXT_MAX),
  })
}

export const isUnreadableAmount = (text: string) => text.trim() !== '' && parseAmount(text) === null

/** Whether the search has conditions that neither the form nor the summary shows. */
export const hasUnshownConditions = ({ deadlineKinds, caseId, folderIds, fields }: SmartQuery) =>
  !isEmptySmartQuery({ deadlineKinds, caseId, folderIds, fields })
