/*
 * Keeps zoom and outline in the device's storage and turns a zoom setting into a scale factor.
 * Each call of useViewPrefs has its own refs, which start at defaults until the stored values
 * arrive.
 */
import { isRecord } from '@vandrel/shared'
import { ref, watch } from 'vue'
import { getStoredJson, setStoredJson } from '@/platform/storage'
import { PAPER_WIDTH_PX, VIEW_PREFS_KEY } from '../model/constants'
import { ZOOM_STEPS, type Zoom } from '../model/formatOptions'

export interface EditorViewPrefs {
  zoom: Zoom
  outline: boolean
}

const DESK_MARGINS_PX = 48

/** At 100 % the page shrinks in a narrow window, but never grows. */
export function zoomFactor(zoom: Zoom, deskWidth: number): number {
  // Kept between 0.3 and 2: a desk 48 px wider than the paper gives 1, one under 48 px gives 0.3.
  const fitting = Math.min(Math.max((deskWidth - DESK_MARGINS_PX) / PAPER_WIDTH_PX, 0.3), 2)
  if (zoom === 'fit') return fitting
  return zoom === 100 ? Math.min(1, fitting) : zoom / 100
}

/** How this device shows every document. */
export function useViewPrefs() {
  const zoom = ref<Zoom>(100)
  const outline = ref(false)

  void getStoredJson(VIEW_PREFS_KEY).then((stored) => {
    if (!isRecord(stored)) return
    // A stored zoom that is not among the steps falls back to 100.
    zoom.value = ZOOM_STEPS.find((step) => step === stored.zoom) ?? 100
    outline.value = stored.outline === true
  })
  watch([zoom, outline], () =>
    setStoredJson(VIEW_PREFS_KEY, { zoom: zoom.value, outline: outline.value } satisfies EditorViewPrefs),
  )

  return { zoom, outline }
}
