/*
 * Joins two conditions into one switch: this device's consent, held in `hasAgreed`, and the
 * profile's `geo` setting. Turning it on first asks the device for a position, and the choice is
 * stored only when the switch has ended up as wanted.
 */
import { computed, ref } from 'vue'
import { CAPTURE_GEO_KEY, currentPosition, hasGeoConsent } from '@/platform/position'
import { setStoredText } from '@/platform/storage'
import { useProfileStore } from '@/stores/account/profile'
import { useToast } from '@/stores/toasts'

const FIRST_POSITION_TIMEOUT_MS = 5000

/** Whether captures carry their place. It turns on only once the device has really given a position. */
export function useGeoSwitch() {
  const profile = useProfileStore()
  const hasAgreed = ref(false)
  const geoOn = computed(() => hasAgreed.value && profile.data.geo)
  const geoBusy = ref(false)
  // Keeps the consent lookup, which may resolve late, from overwriting a choice made meanwhile.
  let hasChosen = false

  void hasGeoConsent().then((agreed) => {
    if (!hasChosen) hasAgreed.value = agreed
  })

  async function setGeo(wanted: boolean) {
    if (wanted && !profile.data.geo) {
      useToast().info('Der Standort ist unter Einstellungen → Persönlich ausgeschaltet.')
      return
    }
    hasChosen = true
    geoBusy.value = wanted
    // Turning off asks for no position, as `wanted &&` stops at false.
    hasAgreed.value = wanted && (await currentPosition(FIRST_POSITION_TIMEOUT_MS)) !== null
    geoBusy.value = false
    if (geoOn.value === wanted) return setStoredText(CAPTURE_GEO_KEY, wanted ? '1' : '0')
    useToast().info(
      'Der Standort ist nicht freigegeben. Erlaube ihn in den Einstellungen Deines Geräts, wenn Du ihn mitspeichern möchtest.',
    )
  }

  return { geoOn, geoBusy, setGeo }
}
