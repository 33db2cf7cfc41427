/*
 * Turns what is typed after the mention sign into two groups of candidates, the assistant and the
 * channel's members. The query and the names go through the same normalizing and are then compared
 * by their beginnings. Both groups are returned even when nothing in them matches.
 */
import { ASSISTANT_MENTION, ASSISTANT_MENTIONS, normalizeSearchText } from '@vandrel/shared'
import type { TeamMember } from '@vandrel/shared/wire/team'
import type { MentionGroup } from '@/mentions/mentionCandidates'

const MOST_MEMBERS = 6

/** Who can be called in a channel: the assistant, then its other members. */
export function channelMentions(query: string, members: readonly TeamMember[]): MentionGroup[] {
  const start = normalizeSearchText(query) // few keyboards have the letters of "Yıldız"
  const isAssistant = ['pendro', ...ASSISTANT_MENTIONS].some((name) => name.startsWith(start))
  // The full name is tried too, so "cem y" can still match past the space; "yild" matches by the
  // second word.
  const isMeant = ({ name }: TeamMember) =>
    [name, ...name.split(' ')].some((word) => normalizeSearchText(word).startsWith(start))
  return [
    {
      key: 'assistant',
      title: 'Assistent',
      items: isAssistant
        ? [
            {
              key: 'pendro',
              kind: 'pendro',
              id: 'pendro',
              label: ASSISTANT_MENTION.slice(1),
              hint: 'Assistent fragen',
            },
          ]
        : [],
    },
    {
      key: 'members',
      title: 'Im Kanal',
      items: members
        .filter(isMeant)
        .slice(0, MOST_MEMBERS)
        .map(({ id, name, channelRole }) => ({
          key: `person:${id}`,
          kind: 'person',
          id,
          label: name,
          hint: channelRole === 'owner' ? 'Kanal angelegt' : 'im Kanal',
        })),
    },
  ]
}
