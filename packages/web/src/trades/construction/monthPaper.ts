import { localDayOf, todayIso } from '@vandrel/shared'
import { isApiError } from '@/api/errors'
import { api } from '@/api/tables/api'
import { bauApi } from '@/api/tables/bauApi'
import { counted } from '@/platform/format'
import { ignoring } from '@/platform/failures'
import { toastError, useToast } from '@/stores/toasts'

/** Files the diary of a month (YYYY-MM) with its project, or renews the paper that is there. */
export async function fileMonth(caseId: string, month: string) {
  const { document, entries } = await bauApi.exportMonth(caseId, month)
  useToast().success(`„${document.title}“ liegt im Projekt (${counted(entries, 'Tag', 'Tage')}).`)
}

/** To be told of a saved day: its month may be filed already, and would go to the customer without it. */
export async function offerToRenewPaper(caseId: string, date: string) {
  const month = date.slice(0, 7)
  const query = { caseId, type: 'bautagebuch', limit: 100 }
  const found = await api.documents.list(query).catch(ignoring(isApiError))
  const paper = found?.items.find(
    ({ source, documentDate, createdAt }) =>
      source === 'editor' &&
      documentDate?.startsWith(month) &&
      (date <= localDayOf(createdAt) || month < todayIso().slice(0, 7)), // one of half a month lacks the rest as expected
  )
  const text = `In „${paper?.title}“ fehlt, was gerade dazukam.`
  const toast = useToast()
  if (!paper || toast.toasts.some((shown) => shown.text === text)) return
  const renew = () => void fileMonth(caseId, month).catch(toastError)
  toast.info(text, { duration: 0, action: { label: 'PDF erneuern', onClick: renew } })
}
