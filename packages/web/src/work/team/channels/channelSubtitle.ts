import type { PresenceStatus, TeamChannel } from '@vandrel/shared/wire/team'

/** "4 Mitglieder · 2 online · Montage Do und Fr"; of a direct conversation: whether the other is there. */
export function channelSubtitle(
  { kind, members, topic }: Pick<TeamChannel, 'kind' | 'members' | 'topic'>,
  me: string | null,
  presenceOf: (userId: string) => PresenceStatus,
): string {
  const others = members.filter(({ id }) => id !== me)
  if (kind === 'direct') {
    const presence = others[0] && presenceOf(others[0].id)
    return { online: 'online', away: 'abwesend', offline: 'Direktnachricht' }[presence ?? 'offline']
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
