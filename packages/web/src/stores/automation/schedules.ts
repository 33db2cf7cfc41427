/*
 * Holds the recurring jobs in sorted order, along with the actions that can be scheduled and a
 * record of the jobs running now. Answers about a single job go through put, which outdates any
 * list on its way and sorts again. Calls that change shown state before they wait compare session
 * and state afterwards, so that a late answer does not undo something newer.
 */
import type { LibraryAction } from '@vandrel/shared/wire/actions'
import type { Schedule, ScheduleBody } from '@vandrel/shared/wire/schedules'
import { defineStore } from 'pinia'
import { ref } from 'vue'
import { isApiError } from '@/api/errors'
import { watchSession } from '@/api/session'
import { schedulesApi } from '@/api/tables/schedulesApi'
import { ignoring } from '@/platform/failures'
import { latest } from '@/platform/latest'
import { listLoad } from '../listLoad'
import { loadFailure } from '../pagedLists'

/** What runs next comes first, what is switched off last. */
export const sortSchedules = (schedules: readonly Schedule[]): Schedule[] =>
  schedules.toSorted(
    (one, other) =>
      Number(other.enabled) - Number(one.enabled) ||
      timeOf(one) - timeOf(other) ||
      one.name.localeCompare(other.name, 'de'),
  )

/**
 * A job without a next run sorts behind the dated ones in its group; among several of them the
 * name decides.
 */
const timeOf = ({ nextRunAt }: Schedule) => (nextRunAt ? Date.parse(nextRunAt) : Number.MAX_SAFE_INTEGER)

/** The firm's recurring jobs for the assistant. */
export const useSchedulesStore = defineStore('settings-schedules', () => {
  const items = ref<Schedule[]>([])
  const actions = ref<LibraryAction[]>([])
  const actionsError = ref<string | null>(null)
  /** The jobs that are being run now, by their ids. */
  const running = ref<Record<string, true>>({})

  const actionLoads = latest()
  const { loading, loaded, error, load, outdate } = listLoad(
    schedulesApi.list,
    (answer) => (items.value = sortSchedules(answer)),
    () => {
      // Ends a running request for actions too, so that its answer does not fill the list that is
      // emptied here.
      actionLoads.cancel()
      items.value = []
      actions.value = []
      running.value = {}
      actionsError.value = null
    },
  )

  async function loadActions() {
    const run = actionLoads.start()
    try {
      const answer = await schedulesApi.schedulableActions(undefined, run.signal)
      // A later loadActions has taken over, and its answer is the one to show.
      if (!run.isCurrent()) return
      actions.value = answer.items
      actionsError.value = null
    } catch (failure) {
      if (run.isCurrent()) actionsError.value = loadFailure(failure)
    }
  }

  function put(schedule: Schedule) {
    outdate()
    // Taking out the old entry first keeps each id in the list once. Sorting again is needed
    // because a new state or next run can move the job.
    items.value = sortSchedules([...items.value.filter(({ id }) => id !== schedule.id), schedule])
    return schedule
  }

  // The jobs already listed go along, so that an older one with the same content can be told from
  // the new one.
  const create = async (body: ScheduleBody) => put(await schedulesApi.create(body, items.value))
  const update = async (id: string, body: ScheduleBody) => put(await schedulesApi.patch(id, body))

  /** The switch moves at once. A refusal puts it back, unless it was moved again meanwhile. */
  async function toggle(schedule: Schedule, enabled: boolean) {
    const isSameSession = watchSession()
    put({ ...schedule, enabled })
    // Switched on and then off again before the first answer, the job shows false while this call
    // has true, so neither its answer nor its failure touches the list.
    const isStillShown = () => items.value.some((one) => one.id === schedule.id && one.enabled === enabled)
    try {
      const saved = await schedulesApi.patch(schedule.id, { enabled })
      if (isStillShown()) put(saved)
    } catch (failure) {
      // Puts back the whole job as the caller passed it, not just the switch.
      if (isSameSession() && isStillShown()) put(schedule)
      throw failure
    }
  }

  async function run(id: string) {
    const isSameSession = watchSession()
    running.value = { ...running.value, [id]: true }
    try {
      const result = await schedulesApi.run(id)
      // Only refreshes what the row tells of the last run.
      const current = await schedulesApi.get(id).catch(ignoring(isApiError))
      // A job removed while it ran must not come back into the list.
      if (current && items.value.some((one) => one.id === id)) put(current)
      return result
    } finally {
      // After a change of session the record belongs to the next user and is left alone.
      if (isSameSession()) {
        const { [id]: _ended, ...others } = running.value
        running.value = others
      }
    }
  }

  async function remove(id: string) {
    await schedulesApi.remove(id)
    // A list asked for before the removal could still contain the job.
    outdate()
    items.value = items.value.filter((schedule) => schedule.id !== id)
  }

  return {
    items,
    loading,
    loaded,
    error,
    actions,
    actionsError,
    running,
    load,
    loadActions,
    create,
    update,
    toggle,
    run,
    remove,
  }
})
