/*
 * Tells whether a provider other than `none` is chosen and configured; null counts as not ready.
 */
import type { AiModels } from '@vandrel/shared/wire/ai'

export const isAiReady = (models: AiModels | null) =>
  !!models && models.provider !== 'none' && models.configured
