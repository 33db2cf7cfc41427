import type { CaptureSummary } from '@/offline/captureSummary'
import type { CaptureItem } from '../list/captureItem'

/** The words and the filling of the bar, 0 to 1, for a file that is being saved or sent. */
export function transferState({ stage, progress }: CaptureItem) {
  if (stage === 'saving') return { text: 'Wird gesichert …', filled: 0.04 }
  if (stage === 'waiting') return { text: 'Sicher gespeichert · wartet auf Upload', filled: 0.1 }
  return { text: `Wird hochgeladen … ${Math.round(progress * 100)} %`, filled: progress }
}

export function queueLine(record: CaptureSummary | null): string {
  if (record?.status === 'failed') return record.lastError || 'Das Senden hat nicht geklappt.'
  return record?.status === 'uploading'
    ? 'Wird gerade übertragen …'
    : 'offline gespeichert – wird übertragen, sobald Netz da ist'
}

/** What goes with every capture. */
export function footerLine({ geoOn, online }: { geoOn: boolean; online: boolean }): string {
  if (online) return geoOn ? 'Zeit & Standort werden mitgespeichert' : 'Zeit wird mitgespeichert'
  const included = geoOn ? 'Zeit & Standort sind dabei' : 'Zeit ist dabei'
  return `Du bist offline – ich speichere alles sicher und sende es später · ${included}`
}

/** Names the choices that could not be loaded; null when none is missing. */
export function missingChoicesLine({ projects, zones }: { projects: boolean; zones: boolean }) {
  const names = [projects && 'Projekte', zones && 'Zonen'].filter(Boolean).join(' und ')
  return names ? `${names} konnte ich gerade nicht laden. Erfassen klappt trotzdem.` : null
}
