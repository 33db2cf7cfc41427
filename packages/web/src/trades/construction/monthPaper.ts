import { localDayOf, todayIso } from '@vandrel/shared'
import type { BauDiaryEntry } from '@vandrel/shared/wire/construction'
import { isApiError } from '@/api/errors'
import { api } from '@/api/tables/api'
import { bauApi } from '@/api/tables/bauApi'
import { docRecordApi } from '@/api/tables/docRecordApi'
import { counted } from '@/platform/format'
import { ignoring } from '@/platform/failures'
import { toastError, useToast } from '@/stores/toasts'

const offerText = (title: string) => `In „${title}“ fehlt, was gerade dazukam.`
const shownOffer = (title: string) => useToast().toasts.find(({ text }) => text === offerText(title))

/** Files the diary of a month (YYYY-MM) with its project, or renews the paper that is there. */
export async function fileMonth(caseId: string, month: string) {
  const { document, entries } = await bauApi.exportMonth(caseId, month)
  const toast = useToast()
  const offer = shownOffer(document.title)
  if (offer) toast.dismiss(offer.id)
  toast.success(`„${document.title}“ liegt im Projekt (${counted(entries, 'Tag', 'Tage')}).`)
}

/** To be told of a saved day: its month may be filed already, and would go to the customer without it. */
export async function offerToRenewPaper({ caseId, date, updatedAt }: BauDiaryEntry) {
  const month = date.slice(0, 7)
  const query = { caseId, type: 'bautagebuch', limit: 100 }
  const found = await api.documents.list(query).catch(ignoring(isApiError))
  const paper = found?.items.find(
    ({ source, documentDate }) => source === 'editor' && documentDate?.startsWith(month),
  )
  if (!paper) return
  const versions = await docRecordApi.loadVersions(paper.id).catch(ignoring(isApiError))
  const writtenAt = versions?.items.find(({ current }) => current)?.createdAt ?? paper.createdAt
  const isInIt = !updatedAt || Date.parse(updatedAt) <= Date.parse(writtenAt)
  const isForLater = date > localDayOf(writtenAt) && month === todayIso().slice(0, 7) // half a month lacks the rest
  if (isInIt || isForLater || shownOffer(paper.title)) return
  const renew = () => void fileMonth(caseId, month).catch(toastError)
  useToast().info(offerText(paper.title), {
    duration: 0,
    action: { label: 'PDF erneuern', onClick: renew },
  })
}
