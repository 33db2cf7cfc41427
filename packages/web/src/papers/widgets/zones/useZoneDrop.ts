/*
 * Makes drop handlers for each zone of a list and keeps the id of the zone under the pointer in
 * one shared ref. Drags that are not files, or come while not allowed, are left untouched for
 * other targets.
 */
import type { FilingZone } from '@vandrel/shared/wire/folders'
import { readonly, ref } from 'vue'
import { dragKind, droppedFiles, hasLeftTarget, takeDrag } from './dragPayload'

/** Lets each zone of a list take dragged files: `v-on="dropTarget(zone)"`. */
export function useZoneDrop(onFiles: (zone: FilingZone, files: File[]) => void, isAllowed = () => true) {
  const overId = ref<string | null>(null)
  const accepts = (event: DragEvent) => isAllowed() && dragKind(event) === 'files'

  function dropTarget(zone: FilingZone) {
    // Serves dragenter and dragover alike, since a browser permits a drop only where these are
    // cancelled.
    function hover(event: DragEvent) {
      if (!accepts(event)) return
      takeDrag(event)
      overId.value = zone.id
    }
    return {
      dragenter: hover,
      dragover: hover,
      dragleave(event: DragEvent) {
        // The next zone's dragenter comes before this dragleave, so only the zone's own id may be
        // cleared.
        if (hasLeftTarget(event) && overId.value === zone.id) overId.value = null
      },
      drop(event: DragEvent) {
        // Cleared before the check, so that a refused drop ends the highlight too.
        overId.value = null
        if (!accepts(event)) return
        takeDrag(event)
        const files = droppedFiles(event)
        if (files.length > 0) onFiles(zone, files)
      },
    }
  }

  return { overId: readonly(overId), dropTarget }
}
