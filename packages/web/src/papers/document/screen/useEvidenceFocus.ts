import type { DocumentDetail, Fact } from '@vandrel/shared/wire/documents'
import { nextTick, ref, shallowRef, watch, type Ref } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { useBreakpoint } from '@/design/useBreakpoint'
import type { EvidenceHighlight } from '@/papers/widgets/evidence/geometry'
import { pageLimit } from './documentReadings'

/** Where in the original the user looks: the place of a fact, or a page asked for by a link or the address. */
export function useEvidenceFocus(id: Readonly<Ref<string>>, doc: Readonly<Ref<DocumentDetail | null>>) {
  const route = useRoute()
  const router = useRouter()
  const { isDesktop } = useBreakpoint()

  /** What a phone shows. */
  const tab = ref<'daten' | 'beleg'>('daten')
  /** A phone fetches and draws the file only once somebody wants to see it. */
  const viewerMounted = ref(false)
  const selectedFactId = ref<string | null>(null)
  const highlight = shallowRef<EvidenceHighlight | null>(null)
  let highlightNonce = 0

  function pointAt(page: number, bbox: Fact['bbox']) {
    highlight.value = { page, bbox, nonce: ++highlightNonce }
    viewerMounted.value = true
    if (!isDesktop.value) tab.value = 'beleg'
  }

  function jumpToPage(page: number) {
    if (doc.value) pointAt(Math.min(Math.max(page, 1), pageLimit(doc.value)), null)
  }

  function selectFact(fact: Fact) {
    selectedFactId.value = fact.id
    if (fact.page) pointAt(fact.page, fact.bbox)
  }

  function takePageFromAddress() {
    const { page, ...query } = route.query
    if (doc.value?.id !== id.value || page === undefined) return
    const wanted = Number([page].flat()[0])
    if (Number.isInteger(wanted) && wanted >= 1) jumpToPage(wanted)
    void router.replace({ query, hash: route.hash })
  }

  // The original is shorter than the data, so a look at it would cost the user their place in the list.
  let placeInData = 0
  watch(tab, async (chosen) => {
    viewerMounted.value ||= chosen === 'beleg'
    if (chosen === 'beleg') placeInData = document.documentElement.scrollTop
    await nextTick()
    document.documentElement.scrollTop = chosen === 'daten' ? placeInData : 0
  })
  watch(
    id,
    () => {
      selectedFactId.value = highlight.value = null
      placeInData = 0
      tab.value = 'daten'
      viewerMounted.value = false
    },
    { flush: 'sync' }, // before the next document's `page` is read
  )
  watch([() => doc.value?.id, () => route.query.page], takePageFromAddress, { immediate: true })

  return { tab, viewerMounted, selectedFactId, highlight, selectFact, jumpToPage }
}
