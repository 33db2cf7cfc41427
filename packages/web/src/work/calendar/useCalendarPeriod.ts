/*
 * Keeps the calendar's view and anchor day in step with the address, in both directions. `show` is
 * the way in for buttons, for `step` and for a changed query; a second watcher writes the refs
 * back into the query. The circle ends by itself, because the written query reads back as the same
 * view and anchor, and setting equal values triggers nothing. Days, label and `showsToday` are
 * computed from these refs.
 */
import { computed, ref, watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { isIsoDate } from '@/design/dates/isoDates'
import { useNow } from '@/design/dates/useNow'
import { useBreakpoint } from '@/design/useBreakpoint'
import {
  CALENDAR_VIEWS,
  calendarViewLabel,
  shiftViewAnchor,
  TEAM_DAYS,
  viewRange,
  viewShowsToday,
  type CalendarViewId,
} from './calendarPeriods'

/** The view and the days that the calendar shows, mirrored in the address as `ansicht` and `ab`. */
export function useCalendarPeriod() {
  const route = useRoute()
  const router = useRouter()
  const { isDesktop } = useBreakpoint()
  const { today } = useNow()

  // A function, since the breakpoint can change while the calendar is open.
  const defaultView = (): CalendarViewId => (isDesktop.value ? 'woche' : 'tag')
  const viewInAddress = () => CALENDAR_VIEWS.find((id) => id === route.query.ansicht) ?? defaultView()
  function anchorInAddress() {
    const { ab } = route.query
    return typeof ab === 'string' && isIsoDate(ab) ? ab : today.value
  }

  const view = ref(viewInAddress())
  const anchor = ref(anchorInAddress())
  // Left open, it goes on with the days, but not beneath a sheet that somebody has begun to fill in.
  watch(today, (day, former) => {
    if (anchor.value === former && !document.querySelector('[aria-modal="true"]')) anchor.value = day
  })
  /** How the last period gave way to this one. */
  const direction = ref<'next' | 'prev' | 'mode'>('mode')
  const teamDays = computed(() => (isDesktop.value ? TEAM_DAYS.desktop : TEAM_DAYS.phone))

  function show(nextView: CalendarViewId, nextAnchor = anchor.value) {
    // Must run before the two assignments below, as it compares with the period still shown. ISO
    // days sort as text, so "2026-03-09" < "2026-03-10" means back.
    if (nextView !== view.value) direction.value = 'mode'
    else if (nextAnchor !== anchor.value) direction.value = nextAnchor < anchor.value ? 'prev' : 'next'
    view.value = nextView
    anchor.value = nextAnchor
  }

  // The route object is shared by the whole app. After leaving for another path, its query must
  // not reset this calendar to the defaults.
  const ownPath = route.path
  watch([() => route.query.ansicht, () => route.query.ab], () => {
    if (route.path === ownPath) show(viewInAddress(), anchorInAddress())
  })
  watch([view, anchor], () => {
    // What equals the default is left out of the address, so a bare link opens on the current day
    // and in the view that suits the screen.
    const ansicht = view.value === defaultView() ? undefined : view.value
    const ab = anchor.value === today.value ? undefined : anchor.value
    void router.replace({ query: { ...route.query, ansicht, ab } })
  })

  return {
    view,
    anchor,
    today,
    direction,
    days: computed(() => viewRange(view.value, anchor.value, teamDays.value)),
    label: computed(() => calendarViewLabel(view.value, anchor.value, today.value, teamDays.value)),
    showsToday: computed(() => viewShowsToday(view.value, anchor.value, today.value, teamDays.value)),
    show,
    step: (steps: number) =>
      show(view.value, shiftViewAnchor(view.value, anchor.value, steps, teamDays.value)),
  }
}
