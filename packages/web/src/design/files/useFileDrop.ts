import { readonly, ref, toValue, watch, type MaybeRefOrGetter } from 'vue'
import { goToRoute } from '@/stores/guide/guideRouter'
import { useToast } from '@/stores/toasts'

export interface FileDropOptions {
  /** As for a file input: endings and types, separated by commas. Empty takes every file. */
  accept?: MaybeRefOrGetter<string>
  /** While true, drags pass as if the target were none. */
  disabled?: MaybeRefOrGetter<boolean>
  /** Keeps the drags it takes from the drop targets around it. */
  exclusive?: boolean
  onFiles: (files: File[]) => void
  onReject?: (files: File[]) => void
}

export const isFileDrag = (event: DragEvent) => event.dataTransfer?.types.includes('Files') ?? false

/** The toast of the last folder: it stays, and the next one would stand beside it with the same words. */
let folderHint = 0

/** A folder comes along as a file that nobody can read. Whole folders are taken by the import. */
export function droppedFiles({ dataTransfer }: DragEvent): File[] {
  const files = Array.from(dataTransfer?.files ?? [])
  const entries = Array.from(dataTransfer?.items ?? [])
    .filter(({ kind }) => kind === 'file')
    .map((item) => item.webkitGetAsEntry())
  const single = files.filter((_, at) => !entries[at]?.isDirectory)
  if (single.length < files.length) {
    const { dismiss, info } = useToast()
    dismiss(folderHint)
    folderHint = info('Ganze Ordner übernimmst Du unter „Alte Ablage importieren“.', {
      duration: 0, // what the files beside them are refused for would push it out
      action: { label: 'Dorthin', onClick: () => void goToRoute('/einstellungen/daten') },
    })
  }
  return single
}

function isAccepted(file: File, accept: string): boolean {
  const entries = accept
    .split(',')
    .map((entry) => entry.trim().toLowerCase())
    .filter(Boolean)
  const type = file.type.toLowerCase()
  const matches = (entry: string) => {
    if (entry.startsWith('.')) return file.name.toLowerCase().endsWith(entry)
    return entry.endsWith('/*') ? type.startsWith(entry.slice(0, -1)) : type === entry
  }
  return entries.length === 0 || entries.some(matches)
}

/** Makes an element take files that are dragged in from the computer. */
export function useFileDrop(
  target: MaybeRefOrGetter<HTMLElement | null | undefined>,
  { accept = '', disabled = false, exclusive = false, onFiles, onReject }: FileDropOptions,
) {
  const dragging = ref(false)
  // Every child that the pointer crosses tells of its own entering and leaving.
  let depth = 0
  function setDepth(next: number) {
    depth = Math.max(0, next)
    dragging.value = depth > 0
  }

  const handlers = {
    dragenter(event: DragEvent) {
      event.preventDefault()
      setDepth(depth + 1)
    },
    dragover(event: DragEvent) {
      event.preventDefault()
      if (event.dataTransfer) event.dataTransfer.dropEffect = 'copy'
    },
    dragleave: () => setDepth(depth - 1),
    drop(event: DragEvent) {
      event.preventDefault()
      setDepth(0)
      const files = droppedFiles(event)
      const accepted = files.filter((file) => isAccepted(file, toValue(accept)))
      const rejected = files.filter((file) => !accepted.includes(file))
      if (accepted.length > 0) onFiles(accepted)
      if (rejected.length > 0) onReject?.(rejected)
    },
  }
  const types = Object.keys(handlers) as (keyof typeof handlers)[]

  function onDrag(event: DragEvent) {
    if (!isFileDrag(event)) return
    if (exclusive) event.stopPropagation()
    handlers[event.type as keyof typeof handlers](event)
  }

  watch(
    () => (toValue(disabled) ? null : toValue(target)),
    (element, _former, onCleanup) => {
      if (!element) return
      for (const type of types) element.addEventListener(type, onDrag)
      onCleanup(() => {
        for (const type of types) element.removeEventListener(type, onDrag)
        setDepth(0)
      })
    },
    { immediate: true, flush: 'post' },
  )

  return { dragging: readonly(dragging) }
}
