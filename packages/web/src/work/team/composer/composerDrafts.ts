import type { TeamMessage } from '@vandrel/shared/wire/team'
import { shallowReactive } from 'vue'
import { onSessionEnd } from '@/api/session'
import type { PickedMention } from '@/mentions/mentionText'
import { keptDrafts, plain } from '@/offline/keptDrafts'

interface ComposerDraft {
  text: string
  /** What the names in the text stand for: sent as mere words, everybody could read them. */
  picked: readonly PickedMention[]
  replyTo: TeamMessage | null
}

const EMPTY: ComposerDraft = { text: '', picked: [], replyTo: null }

const drafts = shallowReactive(new Map<string, ComposerDraft>())
const kept =
  keptDrafts<[channelId: string, text: string, rest?: Omit<ComposerDraft, 'text'>]>('vandrel-team-texts')

/** What is written in the channel and not yet sent. */
export const draftIn = (channelId: string) => drafts.get(channelId) ?? EMPTY

export const channelsWithText = () => [...drafts].flatMap(([channelId, { text }]) => (text ? channelId : []))

export function writeDraft(channelId: string, changes: Partial<ComposerDraft>) {
  drafts.set(channelId, plain({ ...draftIn(channelId), ...changes }))
  kept.keep([...drafts].flatMap(([id, { text, ...rest }]) => (text ? [[id, text, rest]] : [])))
}

/**
 * Those of a page that was closed or loaded anew. What has been typed since then stands after them. A page closed while it
 * took them over has left them twice.
 */
export const restoreDrafts = () =>
  kept.takeLeft((left) => {
    for (const [channelId, text, { picked, replyTo } = EMPTY] of left) {
      const now = draftIn(channelId)
      if (now.text === text) continue
      writeDraft(channelId, {
        text: [text, now.text].filter(Boolean).join('\n'),
        picked: [...picked, ...now.picked],
        replyTo: now.replyTo ?? replyTo,
      })
    }
  })

onSessionEnd(() => drafts.clear())
