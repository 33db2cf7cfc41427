import type { DocumentSource, UploadFields } from '@vandrel/shared/wire/documents'
import { computed, onScopeDispose, ref, shallowRef, type Ref } from 'vue'
import { useRouter } from 'vue-router'
import { isUnreached } from '@/api/errors'
import { resendUnheard } from '@/api/post'
import { onSessionEnd } from '@/api/session'
import { filingApi } from '@/api/tables/filingApi'
import { attempt } from '@/design/states/useAction'
import { placeOfProject } from '@/papers/scanner/captureTarget'
import { leavePages } from '@/papers/scanner/pages/leftPages'
import { holdWindow } from '@/platform/holdWindow'
import { currentPosition } from '@/platform/position'
import { useDocumentsStore } from '@/stores/documents'
import { useOfflineStore } from '@/stores/offline'
import { useToast } from '@/stores/toasts'
import { tellIfProjectless } from '@/stores/uploads/projectless'
import { captorNow, uploadFieldsOf, type Captor, type CaptureOptions } from '../list/captureItem'
import { useCaptureItems } from '../list/captureItems'
import { mayBeOneDocument } from './captureFiles'
import { useShareIntake } from './useShareIntake'

const POSITION_TIMEOUT_MS = 3500

interface CombineAsk {
  files: File[]
  source: DocumentSource
  captor: Captor
  /** Their ids in the device's queue, where the next start of the app would find and send them. */
  queued: ReadonlyMap<File, string>
  /** The answer was "one": they lie in the queue as one capture with this id. */
  joined?: string
  /** The server may have heard that answer. */
  mayBeOne?: boolean
}

/** The ways in which the capture screen adds files, each with the chosen project and, if allowed, the place. */
export function useCaptureActions({
  caseId,
  isNoneChosen,
  day,
  geoOn,
  onPagesLeft,
}: {
  caseId: Readonly<Ref<string>>
  isNoneChosen?: Readonly<Ref<boolean>>
  /** An earlier one, to whose diary the photos belong. */
  day?: Readonly<Ref<string | null>>
  geoOn: Readonly<Ref<boolean>>
  /** Scanned pages wait in the scanner again. */
  onPagesLeft?: () => void
}) {
  const router = useRouter()
  const captures = useCaptureItems()
  const documents = useDocumentsStore()
  const offline = useOfflineStore()
  const { askAgain, ...shareIntake } = useShareIntake((files) => add(files, 'share'))

  /** Photos that wait for the answer whether they are one document. */
  const combineAsk = shallowRef<CombineAsk | null>(null)
  const combining = ref(false)
  const combineOpen = computed({
    get: () => combineAsk.value !== null,
    set(open) {
      if (!open) dropPhotos()
    },
  })

  const discardQueued = ({ queued, joined }: CombineAsk) =>
    Promise.all((joined ? [joined] : [...queued.values()]).map(offline.discard))

  /** They exist nowhere else, and a slip of the finger closes the question, too. */
  async function giveBackToScanner(dropped: CombineAsk) {
    await leavePages(dropped.files, placeOfProject(caseId.value))
    await discardQueued(dropped)
    onPagesLeft?.()
    const place = 'Die Seiten warten hier, bis Du sie übernimmst'
    useToast().info(
      dropped.mayBeOne
        ? `${place} – als ein Dokument sind sie vielleicht schon angekommen.`
        : `${place} – es wurde nichts hochgeladen.`,
    )
  }

  function dropPhotos() {
    const dropped = combineAsk.value
    if (!dropped) return
    combineAsk.value = null
    if (dropped.source === 'camera') return void attempt(() => giveBackToScanner(dropped))
    void attempt(() => discardQueued(dropped))
    const text = dropped.mayBeOne
      ? 'Verworfen – als ein Dokument sind sie vielleicht schon angekommen.'
      : 'Verworfen – es wurde nichts hochgeladen.'
    useToast().info(text, {
      action: { label: 'Rückgängig', onClick: () => void attempt(() => add(dropped.files, dropped.source)) },
    })
  }

  const optionsFor = (source: DocumentSource, zoneId: string | null = null): CaptureOptions => ({
    source,
    zoneId,
    caseId: caseId.value || null,
    isNoneChosen: isNoneChosen?.value,
    ...(day?.value && { capturedAt: new Date(`${day.value}T12:00`).toISOString() }),
  })

  /** One document for each file. Gives the files that could not be saved. */
  async function addEach(
    files: File[],
    source: DocumentSource,
    zoneId: string | null = null,
    captor = captorNow(),
    queued?: CombineAsk['queued'],
  ) {
    const geo = geoOn.value && captor.isSameSession() ? currentPosition(POSITION_TIMEOUT_MS) : undefined
    return captures.addFiles(files, { ...optionsFor(source, zoneId), geo, queued }, captor)
  }

  /** A file that can't be kept is tried again when the question is answered, and then says why. */
  async function queueForQuestion(files: File[], source: DocumentSource, { owner }: Captor) {
    const fields = uploadFieldsOf({ createdAt: Date.now() }, optionsFor(source))
    const queued = new Map<File, string>()
    const keep = async (blob: File) =>
      void queued.set(blob, await offline.enqueue({ blob, reserve: true, owner, fields }))
    await Promise.allSettled(files.map(keep))
    return queued
  }

  let isScreenOpen = true
  onScopeDispose(() => {
    isScreenOpen = false
    void fileUnasked()
  })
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
    // A document of several photos has no day of its own.
    const mayAsk = () => !zoneId && !day?.value && offline.online && !combineAsk.value && canBeAsked(captor)
    if (!mayAsk() || !mayBeOneDocument(files)) return addEach(files, source, zoneId, captor)
    const queued = await holdWindow(() => queueForQuestion(files, source, captor))
    if (!mayAsk()) return addEach(files, source, zoneId, captor, queued)
    combineAsk.value = { files, source, captor, queued }
    return []
  }

  const addVoiceNote = (file: File) => addEach([file], 'voice')

  /** What the next start of the app finds is what was chosen: filed singly, too, the photos would be there twice. */
  async function queueAsOne(asked: CombineAsk, options: UploadFields) {
    if (asked.joined) return
    const { files, captor, queued } = asked
    const photos = files.map(({ name, type, size }) => ({ name, type, size }))
    const fields = { ...options, capturedAt: new Date().toISOString(), photos }
    const blob = new Blob(files, { type: 'application/pdf' })
    const fileName = files[0]!.name
    asked.joined = await offline.enqueue({ blob, fileName, reserve: true, owner: captor.owner, fields })
    await Promise.all([...queued.values()].map(offline.discard))
    asked.queued = new Map()
  }

  async function combineAsOne() {
    if (!combineAsk.value || combining.value) return
    const asked = combineAsk.value
    const { files, source, captor } = asked
    combining.value = true
    const options = {
      source: source === 'camera' ? 'camera' : 'upload',
      caseId: caseId.value || null,
    }
    await attempt(async () => {
      await holdWindow(() => queueAsOne(asked, options))
      if (!captor.isSameSession()) return
      const join = () =>
        filingApi.combine(files, options).catch((failure) => {
          asked.mayBeOne ||= isUnreached(failure)
          throw failure
        })
      const answer = await resendUnheard(join)
      const { document, duplicate } = answer
      combineAsk.value = null
      await discardQueued(asked)
      documents.invalidateLists()
      const isKnown = duplicate && !asked.mayBeOne // else it may have come with the first try, unheard
      const text = isKnown
        ? 'Dieses Dokument gibt es schon.'
        : `${files.length} Fotos sind jetzt ein Dokument: „${document.title}“.`
      const open = () => void router.push({ name: 'dokument', params: { id: document.id } })
      useToast().success(text, { action: { label: 'Öffnen', onClick: open } })
      tellIfProjectless(options.caseId, answer)
    })
    combining.value = false
    if (!canBeAsked(captor)) await fileUnasked()
  }

  /** Whoever leaves without an answer, or before it has arrived, still has the photos filed. */
  async function fileUnasked() {
    const joined = combineAsk.value?.joined
    if (!joined) return combineSeparately()
    if (combining.value) return
    combineAsk.value = null
    offline.release(joined)
  }

  async function combineSeparately() {
    if (!combineAsk.value || combining.value) return
    const { files, source, captor, queued, joined, mayBeOne } = combineAsk.value
    combineAsk.value = null
    if (mayBeOne) {
      useToast().info(
        'Vielleicht sind die Fotos auch schon als ein Dokument angekommen – sieh bitte in der Ablage nach.',
        { duration: 0 },
      )
    }
    await attempt(async () => {
      const unsaved = await addEach(files, source, null, captor, queued)
      if (joined && unsaved.length === 0) await offline.discard(joined)
      if (source === 'share' && unsaved.length > 0 && canBeAsked(captor)) askAgain(unsaved)
    })
  }

  // A sign-in that runs out is no answer to the question.
  onSessionEnd(() => void fileUnasked())

  return {
    add,
    addEach,
    addVoiceNote,
    combineAsk,
    combining,
    combineOpen,
    combineAsOne,
    combineSeparately,
    ...shareIntake,
  }
}
