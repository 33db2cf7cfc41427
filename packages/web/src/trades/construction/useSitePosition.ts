import { bauApi } from '@/api/tables/bauApi'
import { useAction } from '@/design/states/useAction'
import { readPosition } from '@/platform/position'
import { useToast } from '@/stores/toasts'

const LIMITS = { timeout: 15_000, maximumAge: 5 * 60_000 }

/** Notes where the phone is as the place of the building site. */
export function useSitePosition(caseId: () => string, onSaved: () => void) {
  const toast = useToast()
  const { busy: locating, run: takePosition } = useAction(async () => {
    const id = caseId()
    if (!navigator.geolocation) return toast.error('Dieses Gerät kann den Standort nicht bestimmen.')
    const fix = await readPosition(LIMITS, { waitsForUser: true })
    if (!fix) return toast.error('Ohne Freigabe für den Standort geht das nicht.')
    if (caseId() !== id) return // the phone may stand on the next site by now
    await bauApi.setSite(id, { lat: fix.lat, lng: fix.lng, label: 'Standort vom Handy', source: 'device' })
    toast.success('Standort der Baustelle gespeichert – das Wetter kommt jetzt von hier.')
    onSaved()
  })
  return { locating, takePosition }
}
