/*
 * Gives a space switcher its ordered entries, a line of text for each and the two ways to change
 * over. The list, the current space and the running state come from the spaces store, while the
 * map of news belongs to each call of `useSpaceSwitch` and stays empty until the host calls
 * `loadOverview`. Both changes go through `act`, which catches their failures and then calls
 * `afterAction`.
 */
import type { SpaceEntry, SpaceOverviewItem } from '@vandrel/shared/wire/spaces'
import { computed, ref } from 'vue'
import { explainFailure, isAbortError, isApiError } from '@/api/errors'
import { spacesApi } from '@/api/tables/spacesApi'
import { reportUnless } from '@/platform/failures'
import { spaceLabel, useSpacesStore } from '@/stores/account/spaces'
import { useToast } from '@/stores/toasts'
import { spaceActivityLine } from './spaceActivityLine'

const isPersonal = (space: SpaceEntry | null) => space?.kind === 'personal'
const iconOf = (space: SpaceEntry | null) => (isPersonal(space) ? 'house-user' : 'building')

function spaceHint(space: SpaceEntry) {
  if (isPersonal(space)) return 'Nur für Dich – Deine Firma sieht nichts davon'
  return space.home ? 'Deine Firma' : 'Firma'
}

/** The user's firms and their private space: what is new there, and the way over. */
export function useSpaceSwitch(afterAction: () => void = () => {}) {
  const spaces = useSpacesStore()
  const toast = useToast()

  const current = computed(() => spaces.current)
  const busy = computed(() => spaces.switching !== null || spaces.creating)
  const label = computed(() => (current.value ? spaceLabel(current.value) : 'Bereich'))

  /** The home firm first, the private space last. */
  const ordered = computed(() => {
    // Sorts a copy, since `sort` works in place and would reorder the store's own array. If only
    // `a` is home, the difference is 0 - 1 = -1 and `a` comes first; equal ones go by name.
    const companies = [...spaces.companies].sort(
      (a, b) => Number(b.home) - Number(a.home) || a.name.localeCompare(b.name, 'de'),
    )
    return spaces.personal ? [...companies, spaces.personal] : companies
  })
  /** Only a loaded list can tell that there is no private space. */
  const lacksPersonal = computed(() => spaces.loaded && !spaces.personal)

  const overview = ref(new Map<string, SpaceOverviewItem>())
  async function loadOverview() {
    try {
      const { items } = await spacesApi.overview()
      // Replaced only once an answer is there, so a failed load leaves the earlier news in place.
      overview.value = new Map(items.map((item) => [item.tenantId, item]))
    } catch (error) {
      reportUnless(error, isApiError)
    }
  }

  function line(space: SpaceEntry) {
    const news = spaceActivityLine(overview.value.get(space.tenantId))
    return news ? `${spaceHint(space)} · ${news}` : spaceHint(space)
  }

  async function act(action: () => Promise<unknown>) {
    try {
      await action()
    } catch (error) {
      if (!isAbortError(error)) toast.error(explainFailure(error))
    } finally {
      afterAction()
    }
  }

  async function choose(space: SpaceEntry) {
    // The current space, or any choice during a running change, switches nothing but still calls
    // `afterAction`; `openPersonal` does not call it while busy.
    if (space.tenantId === current.value?.tenantId || busy.value) afterAction()
    else await act(() => spaces.switchTo(space.tenantId))
  }

  async function openPersonal() {
    if (!busy.value) await act(() => spaces.openPersonal())
  }

  return {
    spaces,
    current,
    isPersonal,
    iconOf,
    label,
    busy,
    ordered,
    lacksPersonal,
    choose,
    openPersonal,
    loadOverview,
    line,
  }
}
