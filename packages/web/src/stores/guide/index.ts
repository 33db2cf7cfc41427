import { closeSpot, guideState, showSpot, startTour, tourBack, tourNext, tourSkip } from './tour'

export { setGuideRouter, type GuideRouter } from './guideRouter'
export { closeSpot, onTourEnded, showSpot, startTour, tourBack, tourGoTo, tourNext, tourSkip } from './tour'
export type { EndedTour, GuideTour, Spotlight } from './tour'
export * from './tourSteps'

/** The lists of places that an intent is checked against load with the first intent. */
export const runUi = async (intent: unknown) => (await import('./runUi')).runUi(intent)

const guide = {
  get spot() {
    return guideState.spot
  },
  get tour() {
    return guideState.tour
  },
  get step() {
    return guideState.tour?.steps[guideState.tour.index] ?? null
  },
  get lastEnded() {
    return guideState.lastEnded
  },
  runUi,
  showSpot,
  closeSpot,
  startTour,
  tourNext,
  tourBack,
  tourSkip,
}

/** Spotlight and tours. One guide for the whole app: it leads from screen to screen. */
export const useGuide = () => guide
