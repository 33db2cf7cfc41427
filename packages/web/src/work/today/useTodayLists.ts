import { formatIsoDate, todayIso } from '@vandrel/shared'
import type { Deadline } from '@vandrel/shared/wire/tasks'
import type { FocusHint } from '@vandrel/shared/wire/today'
import { computed, reactive, ref, watch } from 'vue'
import { useRoute } from 'vue-router'
import { api } from '@/api/tables/api'
import { useNow } from '@/design/dates/useNow'
import { undoBy } from '@/design/feedback/undoBy'
import { useAuthStore } from '@/stores/auth'
import { toastError, useToast } from '@/stores/toasts'
import { nextDeadlineHint } from '@/stores/tasks/deadlineRules'
import { refuseWhileOffline, useTodayStore } from '@/stores/tasks/today'
import {
  buildNowItems,
  deadlineIdOfHint,
  FINISH_DEADLINE,
  type NowAction,
  type NowItem,
} from './now/nowItems'
import { pickSideDeadlines } from './side/sideDeadlines'
import { buildTodaySummary } from './todayTexts'

const untilDay = ({ dueDate }: Deadline) => `Bis ${formatIsoDate(dueDate)}`

/** The overview as the lists of the screen, and what acting on their rows does. */
export function useTodayLists() {
  const auth = useAuthStore()
  const today = useTodayStore()
  const route = useRoute()

  const { now, today: day } = useNow()
  /** Without network the overview may be yesterday's: its "morgen" is today, and its appointments are over. */
  const isOfToday = computed(() => todayIso(new Date(today.stateAt ?? 0)) === day.value)

  /** They stay hidden even when an overview that was already under way still lists them. */
  const finishedIds = reactive(new Set<string>())
  // Listed again after that, one was opened again by a colleague or on another device.
  watch(
    () => today.data?.deadlines ?? [],
    (listed) => {
      const isOpen = (id: string) => listed.some((one) => one.id === id && one.status === 'open')
      for (const id of finishedIds) if (!isOpen(id)) finishedIds.delete(id)
    },
  )
  const finishingIds = reactive(new Set<string>())
  const onlyMine = ref(false)

  // Marked, not dropped: the hint about a deadline that the list doesn't know would become a row again.
  const deadlines = computed(() =>
    (today.data?.deadlines ?? []).map((deadline) =>
      finishedIds.has(deadline.id) ? { ...deadline, status: 'done' as const } : deadline,
    ),
  )

  const hints = computed(() =>
    (today.data?.overview?.focus ?? []).map((hint) => {
      const deadline = !isOfToday.value && deadlines.value.find(({ id }) => id === deadlineIdOfHint(hint))
      return deadline ? { ...hint, detail: untilDay(deadline) } : hint
    }),
  )

  /** The calendar leads to a deadline that may be far off: here it can be finished. */
  const askedFor = computed(() =>
    deadlines.value
      .filter(({ id }) => id === route.query.frist)
      .map((deadline): FocusHint => ({
        id: `deadline:${deadline.id}`,
        kind: 'deadline',
        text: deadline.title,
        detail: untilDay(deadline),
      })),
  )

  const nowItems = computed(() => {
    const items = buildNowItems({
      tasks: today.tasks,
      deadlines: deadlines.value,
      focus: [...hints.value, ...askedFor.value],
      needsReview: today.data?.stats.needsReview,
      canWrite: auth.canWrite,
      userId: auth.user?.id,
      now: now.value,
    })
    const isAskedFor = ({ deadlineIds }: NowItem) => deadlineIds.includes(String(route.query.frist))
    return [...items.filter(isAskedFor), ...items.filter((item) => !isAskedFor(item))]
  })

  const sideDeadlines = computed(() => {
    const exclude = new Set(nowItems.value.flatMap(({ deadlineIds }) => deadlineIds))
    const onlyMineId = onlyMine.value ? auth.user?.id : null
    return pickSideDeadlines(deadlines.value, { exclude, onlyMineId, now: now.value }).shown
  })

  const summary = computed(() => {
    if (!today.data) return []
    const { stats, processing } = today.data
    const beyondList = Math.max(0, stats.needsYou - today.tasks.length)
    const lines = buildTodaySummary(stats, nowItems.value.length + beyondList, processing)
    // What has been filed since yesterday isn't known on Monday from Friday's overview.
    return isOfToday.value ? lines : lines.filter(({ key }) => key !== 'filed')
  })

  async function reopenDeadline(id: string) {
    await api.deadlines.patch(id, 'open')
    finishedIds.delete(id)
    void today.refresh({ silent: true })
  }

  async function finishDeadline(id: string) {
    if (finishingIds.has(id) || refuseWhileOffline()) return
    finishingIds.add(id)
    try {
      const shown = deadlines.value.find((one) => one.id === id)
      await api.deadlines.patch(id, 'done', shown?.dueDate)
      finishedIds.add(id)
      useToast().success(
        `Frist erledigt.${nextDeadlineHint(shown)}`,
        undoBy(() => reopenDeadline(id)),
      )
      void today.refresh({ silent: true })
    } catch (failure) {
      toastError(failure)
    } finally {
      finishingIds.delete(id)
    }
  }

  function busyOf({ source, refId }: NowItem): string | null {
    if (!refId) return null
    if (source === 'task') return today.busy[refId] ?? null
    return finishingIds.has(refId) ? FINISH_DEADLINE.id : null
  }

  async function act({ source, refId }: NowItem, action: NowAction) {
    if (!refId) return
    const task = today.tasks.find(({ id }) => source === 'task' && id === refId)
    if (task) {
      const { runSeenTask } = await import('@/work/tasks/runSeenTask') // the day shows without the papers' store
      await runSeenTask(task, action.id)
    } else if (action.id === FINISH_DEADLINE.id) await finishDeadline(refId)
  }

  return { isOfToday, nowItems, sideDeadlines, onlyMine, summary, busyOf, act }
}
