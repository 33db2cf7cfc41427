import type { DocumentSource } from '@vandrel/shared/wire/documents'
import { computed, onScopeDispose, ref, shallowRef, type Ref } from 'vue'
import { useRouter } from 'vue-router'
import { onSessionEnd } from '@/api/session'
import { filingApi } from '@/api/tables/filingApi'
import { attempt } from '@/design/states/useAction'
import { currentPosition } from '@/platform/position'
import { useDocumentsStore } from '@/stores/documents'
import { useOfflineStore } from '@/stores/offline'
import { useToast } from '@/stores/toasts'
import { captorNow, type Captor } from '../list/captureItem'
import { useCaptureItems } from '../list/captureItems'
import { mayBeOneDocument } from './captureFiles'
import { useShareIntake } from './useShareIntake'

const POSITION_TIMEOUT_MS = 3500

interface CombineAsk {
  files: File[]
  source: DocumentSource
  captor: Captor
}

/** The ways in which the capture screen adds files, each with the chosen project and, if allowed, the place. */
export function useCaptureActions({
  caseId,
  geoOn,
}: {
  caseId: Readonly<Ref<string>>
  geoOn: Readonly<Ref<boolean>>
}) {
  const router = useRouter()
  const captures = useCaptureItems()
  const documents = useDocumentsStore()
  const offline = useOfflineStore()
  const { askAgain, ...shareIntake } = useShareIntake((files) => add(files, 'share'))

  /** Photos that wait for the answer whether they are one document. Nothing of them is saved yet. */
  const combineAsk = shallowRef<CombineAsk | null>(null)
  const combining = ref(false)
  const combineOpen = computed({
    get: () => combineAsk.value !== null,
    set(open) {
      if (!open) dropPhotos()
    },
  })

  function dropPhotos() {
    if (!combineAsk.value) return
    const { files, source, captor } = combineAsk.value
    combineAsk.value = null
    offerAgain(files, source, captor)
  }

  /**
   * A slip of the finger closes the question or the camera, too, and scanned pages exist nowhere else. When the sign-in
   * ran out, nobody is there to take the offer: they are saved for their owner.
   */
  function offerAgain(files: File[], source: DocumentSource, captor: Captor) {
    if (!captor.isSameSession()) return void attempt(() => addEach(files, source, null, captor))
    useToast().info('Verworfen – es wurde nichts hochgeladen.', {
      action: { label: 'Rückgängig', onClick: () => void attempt(() => add(files, source)) },
    })
  }

  /** One document for each file. Gives the files that could not be saved. */
  async function addEach(
    files: File[],
    source: DocumentSource,
    zoneId: string | null = null,
    captor = captorNow(),
  ) {
    const options = { source, zoneId, caseId: caseId.value || null }
    const geo = geoOn.value && captor.isSameSession() ? await currentPosition(POSITION_TIMEOUT_MS) : null
    return captures.addFiles(files, { ...options, geo }, captor)
  }

  let isScreenOpen = true
  onScopeDispose(() => (isScreenOpen = false))
  const canBeAsked = (captor: Captor) => isScreenOpen && captor.isSameSession()

  /** Like `addEach`, but waits for a picker, and asks first about photos that may belong together. */
  async function add(
    picked: File[] | Promise<File[]>,
    source: DocumentSource,
    zoneId: string | null = null,
  ): Promise<File[]> {
    const captor = captorNow()
    const files = await picked
    if (files.length === 0) return []
    const mayAsk = !zoneId && offline.online && !combineAsk.value && canBeAsked(captor)
    if (!mayAsk || !mayBeOneDocument(files)) return addEach(files, source, zoneId, captor)
    combineAsk.value = { files, source, captor }
    return []
  }

  const addVoiceNote = (file: File) => addEach([file], 'voice')

  async function combineAsOne() {
    if (!combineAsk.value || combining.value) return
    const { files, source, captor } = combineAsk.value
    combining.value = true
    await attempt(async () => {
      const { document, duplicate } = await filingApi.combine(files, {
        source: source === 'camera' ? 'camera' : 'upload',
        caseId: caseId.value || null,
      })
      combineAsk.value = null
      documents.invalidateLists()
      const text = duplicate
        ? 'Dieses Dokument gibt es schon.'
        : `${files.length} Fotos sind jetzt ein Dokument: „${document.title}“.`
      const open = () => void router.push({ name: 'dokument', params: { id: document.id } })
      useToast().success(text, { action: { label: 'Öffnen', onClick: open } })
    })
    combining.value = false
    // It failed, and nobody is there to try again.
    if (!canBeAsked(captor)) await combineSeparately()
  }

  async function combineSeparately() {
    if (!combineAsk.value || combining.value) return
    const { files, source, captor } = combineAsk.value
    combineAsk.value = null
    await attempt(async () => {
      const unsaved = await addEach(files, source, null, captor)
      if (source === 'share' && unsaved.length > 0) askAgain(unsaved)
    })
  }

  // A sign-in that runs out is no answer to the question, and a scan exists nowhere else.
  onSessionEnd(() => {
    if (combineAsk.value?.source === 'camera') void combineSeparately()
    else if (!combining.value) combineAsk.value = null
  })

  return {
    add,
    addEach,
    addVoiceNote,
    offerAgain,
    combineAsk,
    combining,
    combineOpen,
    combineAsOne,
    combineSeparately,
    ...shareIntake,
  }
}
