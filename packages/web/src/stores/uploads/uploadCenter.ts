import type { UploadAnswer } from '@vandrel/shared/wire/documents'
import { defineStore } from 'pinia'
import { computed, ref, shallowRef, watch } from 'vue'
import { onSessionEnd } from '@/api/session'
import type { CaptureSummary } from '@/offline/captureSummary'
import { useOfflineStore } from '../offline'

export const ENTRIES_MAX = 30
const RECENT_MS = 600_000

/** `queue`: sent in the background, from what waited on the device. */
export type UploadOrigin = 'camera' | 'chat' | 'queue' | 'upload'

export interface UploadCenterEntry {
  clientId: string
  fileName: string
  origin: UploadOrigin
  state: 'failed' | 'uploaded' | 'duplicate'
  documentId: string | null
  error: string | null
  at: number
}

/** What is known about a file beyond its entry; the queue forgets it as soon as the server has it. */
interface FileNotes {
  tag?: UploadOrigin
  fileName?: string
  isFromCamera?: boolean
  /** Tells one failure of the file from the next. */
  loggedTry?: number
  isUploadLogged?: boolean
}

/** A short log of what became of recent uploads. It sends nothing itself: it watches the device's queue. */
export const useUploadCenterStore = defineStore('uploadCenter', () => {
  const offline = useOfflineStore()

  /** Newest first, one for each file. */
  const entries = shallowRef<UploadCenterEntry[]>([])
  const now = ref(Date.now())
  const recent = computed(() => entries.value.filter(({ at }) => now.value - at < RECENT_MS))

  const notes = new Map<string, FileNotes>()

  function notesOn(clientId: string) {
    const held = notes.get(clientId) ?? {}
    notes.set(clientId, held)
    return held
  }

  const originOf = ({ tag, isFromCamera }: FileNotes, otherwise: UploadOrigin) =>
    tag ?? (isFromCamera ? 'camera' : otherwise)

  function add(entry: Omit<UploadCenterEntry, 'at'>) {
    tick()
    const others = entries.value.filter(({ clientId }) => clientId !== entry.clientId)
    entries.value = [{ ...entry, at: now.value }, ...others].slice(0, ENTRIES_MAX)
  }

  function noteCapture({ clientId, fileName, source, status, nextTryAt, lastError }: CaptureSummary) {
    const file = notesOn(clientId)
    file.fileName = fileName
    file.isFromCamera ??= source === 'camera'
    if (status !== 'failed' || file.loggedTry === nextTryAt) return
    file.loggedTry = nextTryAt
    const origin = originOf(file, 'upload')
    add({ clientId, fileName, origin, state: 'failed', documentId: null, error: lastError })
  }

  function noteUpload({ clientId, document, duplicate }: UploadAnswer) {
    if (!clientId) return
    const file = notesOn(clientId)
    if (file.isUploadLogged) return
    file.isUploadLogged = true
    add({
      clientId,
      fileName: file.fileName || document?.title || '',
      origin: originOf(file, offline.flushing ? 'queue' : 'upload'),
      state: duplicate ? 'duplicate' : 'uploaded',
      documentId: document?.id ?? null,
      error: null,
    })
  }

  // At once, since `flushing` may have ended a tick later.
  const atOnce = { immediate: true, flush: 'sync' } as const
  watch(
    () => offline.items,
    (captures) => captures.forEach(noteCapture),
    atOnce,
  )
  watch(
    () => offline.lastUploaded,
    (answers) => [...answers].reverse().forEach(noteUpload),
    atOnce,
  )

  function tag(clientId: string, origin: 'camera' | 'chat') {
    notesOn(clientId).tag = origin
  }

  function clear() {
    entries.value = []
  }

  /** Lets entries grow old and leave `recent`. */
  function tick(time = Date.now()) {
    now.value = time
  }

  onSessionEnd(() => {
    clear()
    notes.clear()
  })

  return { entries, recent, tag, clear, tick }
})
