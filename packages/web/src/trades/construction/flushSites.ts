import { formatIsoDate } from '@vandrel/shared'
import { ref } from 'vue'
import { onSessionEnd } from '@/api/session'
import { bauApi } from '@/api/tables/bauApi'
import { withDeviceLock } from '@/offline/outbox'
import { router } from '@/router/router'
import { useToast } from '@/stores/toasts'
import { onStoredElsewhere } from '@/platform/localText'
import { mergedNote } from '@/platform/mergedText'
import { saveDay } from './diary/saveDay'
import { offerToRenewPaper } from './monthPaper'
import { BAU_OUTBOX_KEY, bauOutbox, isExhausted, type BauOutboxEntry } from './offline/bauOutbox'
import { offerHomelessEntries } from './offline/homelessEntries'

/** Grows with each flush. Whoever shows what waits looks anew then: another window may have sent it. */
export const siteFlushes = ref(0)
onStoredElsewhere(BAU_OUTBOX_KEY, () => (siteFlushes.value += 1))

async function sendEntry(entry: BauOutboxEntry) {
  if (entry.kind === 'defect') return bauApi.createDefect(entry.caseId, entry.body)
  const { entry: saved, isMerged } = await saveDay(entry.caseId, entry.date, entry.body, entry)
  if (isMerged) useToast().info(mergedNote(`das Bautagebuch vom ${formatIsoDate(entry.date)}`))
  void offerToRenewPaper(saved)
}

/** Those that can still be opened and saved again. */
const refused = () =>
  bauOutbox()
    .list()
    .filter((entry) => isExhausted(entry) && !entry.isHomeless)
const homeless = () =>
  bauOutbox()
    .list()
    .filter(({ isHomeless }) => isHomeless).length

const REFUSED = 'Ein Eintrag ließ sich nicht senden – öffne ihn und speichere noch einmal.'
let toldOf = 0
onSessionEnd(() => (toldOf = 0))

/** Its writer is on another screen by now. */
const wayTo = ({ caseId: id }: BauOutboxEntry) => ({
  label: 'Ansehen',
  onClick: () => router.push({ name: 'projekt', params: { id }, query: { tab: 'bau' } }),
})

const sendAll = (isAsked: boolean) =>
  withDeviceLock('bau-outbox', async () => {
    const toast = useToast()
    const { sent, failed } = await bauOutbox().flush(sendEntry, isAsked)
    siteFlushes.value += 1
    if (sent > 0) {
      toast.success(
        sent === 1
          ? 'Offline Erfasstes ist angekommen.'
          : `${sent} offline erfasste Einträge sind angekommen.`,
      )
    }
    if (!isAsked) return
    if (failed > homeless()) toast.error(REFUSED)
    toldOf = refused().length
  })

/** Sends what waits of all building sites. One flush follows another: the first may have begun without network. */
export const flushSites = () => sendAll(true)

/**
 * The same without being asked: it complains of a refused entry once, and again after a restart. Tells whether the server
 * failed.
 */
export async function flushSitesUnasked(): Promise<boolean> {
  const waiting = () =>
    bauOutbox()
      .list()
      .filter((entry) => !isExhausted(entry))
  toldOf = Math.min(toldOf, refused().length) // one may have been put right
  if (waiting().length > 0) await sendAll(false)
  const entries = refused()
  if (entries.length > toldOf) useToast().error(REFUSED, { duration: 0, action: wayTo(entries.at(-1)!) })
  toldOf = entries.length
  offerHomelessEntries()
  return waiting().some(({ attempts }) => attempts > 0)
}

/** A paper for the customer must not lack a day that still waits here. Tells of one that can't be sent. */
export async function sendDaysFirst(
  caseId: string,
  { paper, isInIt }: { paper: string; isInIt: (day: string) => boolean },
) {
  const isWaiting = () =>
    bauOutbox()
      .pending(caseId)
      .some((entry) => entry.kind === 'diary' && isInIt(entry.date))
  if (isWaiting()) await flushSites()
  if (isWaiting()) useToast().info(`Ein Eintrag wartet noch auf Netz und fehlt im ${paper}.`)
}
