import type { FilingZone, FolderNode } from '@vandrel/shared/wire/folders'
import { ref, type Ref } from 'vue'
import { dragKind } from '@/papers/widgets/zones/dragPayload'
import { pickFiles } from '@/platform/files'
import { useAuthStore } from '@/stores/auth'
import { useFoldersStore } from '@/stores/folders'
import type { UploadTarget } from '@/stores/folders/uploads'
import { useToast } from '@/stores/toasts'
import { useUpload } from '@/stores/uploads/useUpload'

/** A file let go beside the archive's targets is ignored. Left to pass, it would be uploaded by the frame. */
function refuseStrayFiles(event: DragEvent) {
  if (dragKind(event) !== 'files') return
  event.stopPropagation()
  if (event.type === 'dragover' || event.type === 'drop') event.preventDefault()
  if (event.type === 'dragover' && event.dataTransfer) event.dataTransfer.dropEffect = 'none'
}

export const strayFileListeners = {
  dragenter: refuseStrayFiles,
  dragover: refuseStrayFiles,
  dragleave: refuseStrayFiles,
  drop: refuseStrayFiles,
}

/** Every way by which files come into the archive. `fileTarget` is the open folder, unless it can't take any. */
export function useArchiveUploads(
  fileTarget: Readonly<Ref<FolderNode | null>>,
  reloadAll: () => Promise<unknown>,
) {
  const auth = useAuthStore()
  const folders = useFoldersStore()
  const capture = useUpload()

  async function upload(
    files: File[],
    { folder, zone, source }: Pick<UploadTarget, 'folder' | 'zone' | 'source'>,
  ) {
    if (files.length === 0) return
    folders.keepRows(false) // they have to show, though the cell filled in last still has the focus
    if (!auth.canWrite) {
      useToast().error('Als Gast kannst Du nichts hochladen.')
    } else if (zone) {
      await folders.upload(files, { zone, source })
    } else if (folder && !folder.isInbox) {
      await folders.upload(files, { folder })
    } else {
      await capture.upload(files, { source: 'upload' })
      void reloadAll()
    }
  }

  const busyZoneId = ref<string | null>(null)
  async function uploadByTile(zone: FilingZone, files: File[], source: UploadTarget['source']) {
    busyZoneId.value = zone.id
    try {
      await upload(files, { zone, source })
    } finally {
      if (busyZoneId.value === zone.id) busyZoneId.value = null
    }
  }

  async function chooseFiles() {
    const folder = fileTarget.value
    await upload(await pickFiles({ multiple: true }), { folder })
  }

  return {
    busyZoneId,
    chooseFiles,
    uploadByTile,
    uploadHere: (files: File[]) => upload(files, { folder: fileTarget.value }),
    uploadToZone: (zone: FilingZone, files: File[]) => upload(files, { zone }),
    uploadToFolder: (id: string | null, files: File[]) =>
      upload(files, { folder: id ? folders.node(id) : null }),
  }
}
