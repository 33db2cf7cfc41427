import AxeBuilder from '@axe-core/playwright'
import type { Page } from '@playwright/test'

/** Axe for a page of samples, where what stands once on a screen stands in each of its states, side by side. */
export const axeOnSamples = (page: Page) =>
  new AxeBuilder({ page })
    .options({ resultTypes: ['violations'] }) // describing thousands of elements that passed takes most of its time
    .disableRules(['landmark-unique'])
