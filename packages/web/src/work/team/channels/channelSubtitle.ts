import type { PresenceStatus, TeamChannel } from '@vandrel/shared/wire/team'

/** The other one of the two has left the firm: nobody would read what is written there. */
export const isDeserted = ({ kind, members }: Pick<TeamChannel, 'kind' | 'members'>, me: string | null) =>
  kind === 'direct' && members.every(({ id }) => id === me)

/** "4 Mitglieder · 2 online · Montage Do und Fr"; of a direct conversation: whether the other is there. */
export function channelSubtitle(
  { kind, members, topic }: Pick<TeamChannel, 'kind' | 'members' | 'topic'>,
  me: string | null,
  presenceOf: (userId: string) => PresenceStatus,
): string {
  const others = members.filter(({ id }) => id !== me)
  if (kind === 'direct') {
    if (!others[0]) return 'liest hier nicht mehr mit'
    return { online: 'online', away: 'abwesend', offline: 'Direktnachricht' }[presenceOf(others[0].id)]
  }
  const online = others.filter(({ id }) => presenceOf(id) === 'online').length
  return [
    members.length === 1 ? '1 Mitglied' : `${members.length} Mitglieder`,
    online > 0 && `${online} online`,
    topic,
  ]
    .filter(Boolean)
    .join(' · ')
}
