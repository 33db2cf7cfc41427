import { shallowReactive } from 'vue'
import { onSessionEnd } from '@/api/session'
import { keptDrafts } from '@/offline/keptDrafts'

/** The text typed in each channel and not yet sent. */
export const composerDrafts = shallowReactive(new Map<string, string>())
const kept = keptDrafts<[channelId: string, text: string]>('vandrel-team-texts')

export function writeDraft(channelId: string, text: string) {
  if (text) composerDrafts.set(channelId, text)
  else composerDrafts.delete(channelId)
  kept.keep([...composerDrafts])
}

/**
 * Those of a page that was closed or loaded anew. What has been typed since then stands after them. A page closed while it
 * took them over has left them twice.
 */
export const restoreDrafts = () =>
  kept.takeLeft((left) => {
    for (const [channelId, text] of left) {
      const now = composerDrafts.get(channelId)
      if (now !== text) writeDraft(channelId, [text, now].filter(Boolean).join('\n'))
    }
  })

onSessionEnd(() => composerDrafts.clear())
