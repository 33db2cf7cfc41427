/*
 * Keeps the one spotlight and the one running tour in shared reactive state, and moves the tour
 * from step to step. A move first leads to the step's screen and then sets the index, so the tour
 * may have ended or changed in between. Finishing and skipping both go through `endTour`, which
 * records the result and tells the listeners.
 */
import { shallowReactive } from 'vue'
import { onSessionEnd } from '@/api/session'
import { reportFault } from '@/platform/failures'
import { goToRoute } from './guideRouter'
import { PRODUCT_TOUR_ID, PRODUCT_TOUR_STEPS, type TourStep } from './tourSteps'

/** A bubble that points at an element of the screen. */
export interface Spotlight {
  anchor: string
  text: string
  title?: string
}

export interface GuideTour {
  id: string
  steps: readonly TourStep[]
  index: number
}

export interface EndedTour {
  id: string
  completed: boolean
  at: number
}

type TourEndListener = (id: string, completed: boolean) => void

/**
 * Only these three fields are tracked, not what lies inside them: put a new object in, as
 * `tourGoTo` does, instead of changing `tour.index`.
 */
export const guideState = shallowReactive({
  spot: null as Spotlight | null,
  tour: null as GuideTour | null,
  lastEnded: null as EndedTour | null,
})

const endListeners = new Set<TourEndListener>()

// A tour cut off here ends silently: listeners aren't called and `lastEnded` is emptied, too.
onSessionEnd(() => Object.assign(guideState, { spot: null, tour: null, lastEnded: null }))

export function showSpot(anchor: string, text: string, title?: string) {
  guideState.spot = { anchor, text, title }
}

export function closeSpot() {
  guideState.spot = null
}

/** A tour that is running gives way without having ended. */
export function startTour(steps: readonly TourStep[] = PRODUCT_TOUR_STEPS, id = PRODUCT_TOUR_ID) {
  if (steps.length === 0) return
  closeSpot()
  guideState.tour = { id, steps, index: 0 }
  // Not awaited: the first step is set before its screen is reached, unlike those that `tourGoTo`
  // leads to.
  void goToRoute(steps[0]?.route)
}

/** The step shows only when its screen is there. */
export async function tourGoTo(wanted: number) {
  if (!guideState.tour) return
  const { id, steps } = guideState.tour
  const index = Math.max(0, Math.min(wanted, steps.length - 1))
  await goToRoute(steps[index]?.route)
  // Compares id and steps, not the tour object, because each finished move puts a new object
  // there.
  if (guideState.tour?.id === id && guideState.tour.steps === steps) guideState.tour = { id, steps, index }
}

export async function tourNext() {
  const { tour } = guideState
  if (!tour) return
  if (tour.index === tour.steps.length - 1) endTour(true)
  else await tourGoTo(tour.index + 1)
}

export async function tourBack() {
  const { tour } = guideState
  if (tour && tour.index > 0) await tourGoTo(tour.index - 1)
}

export const tourSkip = () => endTour(false)

function endTour(completed: boolean) {
  if (!guideState.tour) return
  const { id } = guideState.tour
  // Cleared before the listeners run, so a listener that starts another tour doesn't have it wiped
  // afterwards.
  guideState.tour = null
  guideState.lastEnded = { id, completed, at: Date.now() }
  for (const listener of [...endListeners]) {
    try {
      listener(id, completed)
    } catch (error) {
      reportFault(error) // the other listeners must still hear of it
    }
  }
}

export function onTourEnded(listener: TourEndListener): () => void {
  endListeners.add(listener)
  return () => void endListeners.delete(listener)
}
