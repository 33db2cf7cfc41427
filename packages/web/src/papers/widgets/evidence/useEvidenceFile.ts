/*
 * Loads what the viewer needs to show a document: an opened PDF or a photo, with a size for each
 * page. A watcher starts a load for each new document, content, kind or retry, and gives it an
 * abort signal that fires when the next one starts or the owner goes. The load checks that signal
 * after its waits, so that a late result can't overwrite the state of its successor. Page sizes
 * begin as estimates and are corrected once a page or photo has been shown.
 */
import type { DocumentDetail } from '@vandrel/shared/wire/documents'
import type { PDFDocumentProxy } from 'pdfjs-dist'
import { computed, ref, shallowRef, watch } from 'vue'
import { ApiError } from '@/api/errors'
import { loadDocumentFile } from '@/offline/documentFiles'
import { loadPdfLibrary, openPdf } from '@/platform/pdfLibrary'
import { useObjectUrl } from '@/platform/useObjectUrl'
import { fileKind, isHeic } from './fileKind'
import { toldSize, type PageSize } from './geometry'

const PROBLEMS = {
  heic: 'Dieses Foto-Format (HEIC) kann ich hier nicht anzeigen. Du kannst das Original herunterladen.',
  photo: 'Dieses Bild kann ich hier nicht anzeigen. Du kannst das Original herunterladen.',
  locked: 'Dieses PDF ist mit einem Passwort geschützt. Lade das Original herunter, um es damit zu öffnen.',
  damaged: 'Das Dokument konnte nicht angezeigt werden. Vielleicht ist die Datei beschädigt.',
}

function problemOf(error: unknown) {
  if (error instanceof ApiError) return error.message
  return error instanceof Error && error.name === 'PasswordException' ? PROBLEMS.locked : PROBLEMS.damaged
}

/** Fetches and opens the file of a document, and closes it when another takes its place or the owner goes. */
export function useEvidenceFile(doc: () => DocumentDetail) {
  const kind = computed(() => fileKind(doc()))
  const state = ref<'loading' | 'ready' | 'error'>('loading')
  const problem = ref('')
  const pdf = shallowRef<PDFDocumentProxy | null>(null)
  const photo = shallowRef<Blob | null>(null)
  const photoUrl = useObjectUrl(photo)
  /** One entry per page; empty for files that have no pages to show. */
  const pageSizes = shallowRef<readonly PageSize[]>([])
  // Counting up makes the watcher run again though the document is the same.
  const attempt = ref(0)

  watch(
    [() => doc().id, () => doc().sha256, kind, attempt],
    (_source, _former, onCleanup) => {
      const closing = new AbortController()
      onCleanup(() => closing.abort())
      void load(closing.signal)
    },
    { immediate: true },
  )

  async function load(closed: AbortSignal) {
    state.value = 'loading'
    problem.value = ''
    pdf.value = photo.value = null
    pageSizes.value = []
    // Ends before anything is fetched, since the format alone rules out showing it.
    if (kind.value === 'image' && isHeic(doc())) return fail(PROBLEMS.heic)
    try {
      if (kind.value === 'pdf') await loadPdf(closed)
      else if (kind.value === 'image') await loadPhoto(closed)
      // Texts and XML files come here at once: nothing is fetched for them.
      if (!closed.aborted) state.value = 'ready'
    } catch (error) {
      // Destroying a PDF task makes its pending promise fail; that error belongs to a closed load
      // and must not show.
      if (!closed.aborted) fail(problemOf(error))
    }
  }

  async function loadPdf(closed: AbortSignal) {
    const [file] = await Promise.all([loadDocumentFile(doc().id, doc().sha256), loadPdfLibrary()])
    if (closed.aborted) return
    const task = await openPdf(file)
    // An abort that has already happened fires no event for a listener added afterwards, so this
    // case is handled by itself.
    if (closed.aborted) return task.destroy()
    closed.addEventListener('abort', () => void task.destroy())

    const opened = await task.promise
    const { width, height } = (await opened.getPage(1)).getViewport({ scale: 1 })
    if (closed.aborted) return
    // Asking the file for every page would make long documents slow: a page's true size is learnt when it is drawn.
    const first = { w: width, h: height }
    // The first page keeps its measured size, and the others take the server's or else that of the
    // first. With a told size for page 3 alone, the list is first, first, told.
    pageSizes.value = Array.from(
      { length: opened.numPages },
      (_, at) => (at > 0 && toldSize(doc().pages[at])) || first,
    )
    pdf.value = opened
  }

  async function loadPhoto(closed: AbortSignal) {
    const file = await loadDocumentFile(doc().id, doc().sha256)
    if (closed.aborted) return
    photo.value = file
    // A square stands in for an unknown size until the image has loaded and tells its own.
    pageSizes.value = [toldSize(doc().pages[0]) ?? { w: 1, h: 1 }]
  }

  function fail(text: string) {
    problem.value = text
    state.value = 'error'
  }

  function correctPageSize(n: number, size: PageSize) {
    const held = pageSizes.value[n - 1]
    // Differences up to half a unit, such as 595 against 595.3, are rounding and would only cause
    // a new layout.
    if (held && Math.abs(held.w - size.w) <= 0.5 && Math.abs(held.h - size.h) <= 0.5) return
    // The ref is shallow: only a new array, not a changed entry, reaches those who watch it.
    pageSizes.value = pageSizes.value.map((other, at) => (at === n - 1 ? size : other))
  }

  /** The boxes of facts are measured in the size that the server tells, so that one holds over the photo's own. */
  function onPhotoShown({ naturalWidth, naturalHeight }: HTMLImageElement) {
    correctPageSize(1, toldSize(doc().pages[0]) ?? { w: naturalWidth || 1, h: naturalHeight || 1 })
  }

  return {
    kind,
    state,
    problem,
    pdf,
    photoUrl,
    pageSizes,
    correctPageSize,
    onPhotoShown,
    onPhotoFailed: () => fail(PROBLEMS.photo),
    retry: () => void attempt.value++,
  }
}
