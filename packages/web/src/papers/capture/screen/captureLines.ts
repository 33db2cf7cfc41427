import type { CaptureSummary } from '@/offline/captureSummary'
import type { CaptureItem } from '../list/captureItem'

/* On a full device a capture lasts only as long as the app is open, so nothing calls it saved. */

/** The words and the filling of the bar, 0 to 1, for a file that is being saved or sent. */
export function transferState({ stage, progress }: CaptureItem, isDeviceFull: boolean) {
  if (stage === 'saving') return { text: 'Wird gesichert …', filled: 0.04 }
  if (stage === 'waiting') {
    return {
      text: isDeviceFull ? 'Wartet auf Upload' : 'Sicher gespeichert · wartet auf Upload',
      filled: 0.1,
    }
  }
  return { text: `Wird hochgeladen … ${Math.round(progress * 100)} %`, filled: progress }
}

export function queueLine(record: CaptureSummary | null, isDeviceFull: boolean): string {
  if (record?.status === 'failed') return record.lastError || 'Das Senden hat nicht geklappt.'
  if (record?.status === 'uploading') return 'Wird gerade übertragen …'
  return isDeviceFull
    ? 'Wird übertragen, sobald Netz da ist'
    : 'offline gespeichert – wird übertragen, sobald Netz da ist'
}

/** What goes with every capture. */
export function footerLine(geoOn: boolean, online: boolean, isDeviceFull: boolean): string {
  if (online) return geoOn ? 'Zeit & Standort werden mitgespeichert' : 'Zeit wird mitgespeichert'
  const included = geoOn ? 'Zeit & Standort sind dabei' : 'Zeit ist dabei'
  const promise = isDeviceFull ? 'ich sende alles später' : 'ich speichere alles sicher und sende es später'
  return `Du bist offline – ${promise} · ${included}`
}

/** Names the choices that could not be loaded; null when none is missing. */
export function missingChoicesLine({ projects, zones }: { projects: boolean; zones: boolean }) {
  const names = [projects && 'Projekte', zones && 'Zonen'].filter(Boolean).join(' und ')
  return names ? `${names} konnte ich gerade nicht laden. Erfassen klappt trotzdem.` : null
}
