import { onSessionEnd } from '@/api/session'

/** The text typed in each channel and not yet sent, until the page is loaded again. */
export const composerDrafts = new Map<string, string>()

onSessionEnd(() => composerDrafts.clear())
