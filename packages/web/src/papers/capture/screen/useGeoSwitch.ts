import { ref } from 'vue'
import { CAPTURE_GEO_KEY, currentPosition, hasGeoConsent } from '@/platform/position'
import { setStoredText } from '@/platform/storage'
import { useToast } from '@/stores/toasts'

const FIRST_POSITION_TIMEOUT_MS = 5000

/** Whether captures carry their place. It turns on only once the device has really given a position. */
export function useGeoSwitch() {
  const geoOn = ref(false)
  const geoBusy = ref(false)
  let hasChosen = false

  void hasGeoConsent().then((agreed) => {
    if (!hasChosen) geoOn.value = agreed
  })

  async function setGeo(wanted: boolean) {
    hasChosen = true
    geoBusy.value = wanted
    geoOn.value = wanted && (await currentPosition(FIRST_POSITION_TIMEOUT_MS)) !== null
    geoBusy.value = false
    if (geoOn.value === wanted) return setStoredText(CAPTURE_GEO_KEY, wanted ? '1' : '0')
    useToast().info(
      'Der Standort ist nicht freigegeben. Erlaube ihn in den Einstellungen Deines Geräts, wenn Du ihn mitspeichern möchtest.',
    )
  }

  return { geoOn, geoBusy, setGeo }
}
