import { computed, onMounted, onScopeDispose, ref, shallowRef, type Ref } from 'vue'
import { currentTenantId } from '@/api/session'
import { useWayBack } from '@/design/feedback/useWayBack'
import { useAuthStore } from '@/stores/auth'
import { useToast } from '@/stores/toasts'
import { guideLine } from '../camera/captureState'
import { useCameraStream } from '../camera/useCameraStream'
import { usePickedPages } from '../camera/usePickedPages'
import { useViewfinder } from '../camera/useViewfinder'
import { FULL_FRAME_QUAD, orderCorners } from '../image/quad'
import { fullMessage, type PageDraft } from '../pages/pageDraft'
import { allJpeg, combinePagesToPdf } from '../pages/pagesToPdf'
import { scanPages, type ScanSession } from '../pages/scanPages'

/** The one page that is open, with the corners that it gets on `apply`. */
function usePageEditor(session: ScanSession) {
  const openId = ref<string | null>(null)
  const corners = shallowRef(FULL_FRAME_QUAD)
  const page = computed(() => session.pages.value.find(({ id }) => id === openId.value))
  const close = () => (openId.value = null)

  function open({ id, quad }: PageDraft) {
    if (id === openId.value) return
    // Whoever goes on to another page is done with this one: what was pulled must not be lost.
    if (page.value && corners.value !== (page.value.quad ?? FULL_FRAME_QUAD)) apply()
    openId.value = id
    corners.value = quad ?? FULL_FRAME_QUAD
  }

  function apply() {
    if (page.value) session.crop(page.value.id, orderCorners(corners.value))
    close()
  }

  return { page, corners, open, apply, close }
}

/** All pages in one file; none when a page is no readable JPEG. They stay, and can still be sent one by one. */
async function joined(pages: File[]): Promise<File[]> {
  try {
    return [await combinePagesToPdf(pages)]
  } catch {
    useToast().error('Ein gemeinsames PDF ging nicht. Ohne den Haken sende ich die Seiten einzeln.')
    return []
  }
}

/** One opening of the camera dialog: its pages, where they come from, and how they leave. */
export function useScanner(preview: Readonly<Ref<HTMLVideoElement | null>>, place?: string, most?: number) {
  const session = scanPages({
    ownerId: useAuthStore().user?.id ?? null,
    tenantId: currentTenantId(),
    place,
    most,
  })
  const editor = usePageEditor(session)
  const isAsking = ref(false)
  /** The pages are being sent or discarded. One that came in now would be deleted with them, unseen. */
  const isFinishing = ref(false)
  const isPaused = () => isFinishing.value || isAsking.value || !!editor.page.value
  let isClosed = false
  const { offerBack, endOffers } = useWayBack()

  const camera = useCameraStream(preview)
  const finder = useViewfinder({ preview, track: camera.track, session, isPaused })
  const picked = usePickedPages(session, isPaused)
  const whenAllAreIn = () => Promise.all([finder.whenIdle(), picked.whenIdle()])

  onMounted(async () => {
    const count = await session.restore()
    if (count > 0) finder.isAuto.value = false // the last sheet may still lie there, and would be taken twice
    if (count > 0 && !isClosed) {
      useToast().info(
        count === 1 ? 'Eine Seite von vorhin ist noch da.' : `${count} Seiten von vorhin sind noch da.`,
      )
    }
    await camera.startCamera()
  })
  onScopeDispose(() => {
    isClosed = true
    void whenAllAreIn().finally(session.dispose) // a photo that is taken already still becomes a draft
  })

  const guide = computed(() => {
    if (session.full.value) return { text: fullMessage(session.most), isWarning: false }
    if (camera.state.value !== 'live') return null
    const view = { hints: finder.hints.value, hasSheet: !!finder.outline.value, isAuto: finder.isAuto.value }
    return guideLine(finder.capture.value, view)
  })

  async function finish(lastStep: () => Promise<void>) {
    if (isFinishing.value) return
    isFinishing.value = true
    endOffers()
    try {
      await whenAllAreIn()
      await lastStep()
    } finally {
      isFinishing.value = false
    }
  }

  const send = (
    asOne: boolean,
    handOver: (files: File[], waitUntil: (safe: Promise<unknown>) => void) => void,
  ) =>
    finish(async () => {
      const pages = await session.files()
      const isJoined = asOne && pages.length > 1 && allJpeg(pages)
      const files = isJoined ? await joined(pages) : pages
      if (files.length === 0 || isClosed) return // a dialog that has gone tells nobody: its drafts must stay
      let safe: Promise<unknown> | undefined
      handOver(files, (promise) => (safe = promise))
      await safe
      await session.clear()
    })

  return {
    session,
    editor,
    camera,
    finder,
    picked,
    guide,
    isAsking,
    isFinishing,
    isShooting: computed(() => finder.isShooting.value || picked.isShooting.value),
    remove({ id }: PageDraft) {
      const isLast = session.pages.value.at(-1)?.id === id
      const text = isLast ? 'Seite gelöscht.' : 'Seite gelöscht. Eine neue kommt ans Ende.'
      offerBack(text, session.remove(id))
    },
    shoot: () => (camera.state.value === 'native' ? picked.shootWithShell() : finder.shoot()),
    send,
    discard: () => finish(session.clear),
  }
}
