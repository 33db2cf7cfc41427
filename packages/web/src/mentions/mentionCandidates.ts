import type { MentionKind } from '@vandrel/shared'
import type { FoundMentions, MentionItem, MentionThumb } from '@vandrel/shared/wire/mentions'

/** A hit as the picker shows it. `pendro` is the assistant, whom hosts add themselves. */
export interface MentionCandidate {
  key: string
  kind: MentionKind | 'pendro'
  id: string
  label: string
  hint?: string | null
  href?: string
  thumb?: MentionThumb | null
  initials?: string
  /** The server's record; absent for candidates of the host. */
  item?: MentionItem
}

export interface MentionGroup {
  key: string
  title: string
  items: MentionCandidate[]
}

export const toCandidate = (item: MentionItem): MentionCandidate => {
  const { kind, id, label, hint, href, thumb, initials } = item
  return { key: `${kind}:${id}`, kind, id, label, hint, href, thumb: thumb ?? null, initials, item }
}

/** The server's groups in their order, without what the host leaves out. */
export const toMentionGroups = (found: readonly FoundMentions[], skip?: (item: MentionItem) => boolean) =>
  found
    .map(({ kind, title, items }): MentionGroup => {
      const kept = skip ? items.filter((item) => !skip(item)) : items
      return { key: kind, title, items: kept.map(toCandidate) }
    })
    .filter((group) => group.items.length > 0)
