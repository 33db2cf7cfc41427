/*
 * Holds the fixed list of permissions and turns lists of ids into what is shown of them. The
 * session's role and the ids already granted decide how each permission is offered.
 */
import type { ConnectRequest, ConnectScope } from '@vandrel/shared/wire/connect'
import type { Session } from '../core/session'

/** What an outside app may be allowed, in the order in which it is shown. */
const SCOPES = [
  {
    id: 'documents.read',
    label: 'Dokumente lesen',
    description: 'Sucht und liest, was Du selbst in der Ablage siehst.',
    icon: 'file-lines',
  },
  {
    id: 'deadlines.read',
    label: 'Fristen sehen',
    description: 'Sieht, was wann fällig ist.',
    icon: 'calendar-day',
  },
  {
    id: 'tasks.propose',
    label: 'Aufgaben vorschlagen',
    description: 'Angelegt wird eine Aufgabe erst, wenn Du sie bestätigst.',
    icon: 'list-check',
    proposes: true,
  },
] satisfies ConnectScope[]

export const NEVER_SHARED: ConnectRequest['neverShared'] = [
  { label: 'Gesundheit', icon: 'heart-pulse' },
  { label: 'Personal und Lohn', icon: 'id-card' },
  { label: 'Passwörter und Schlüssel', icon: 'key' },
]

/**
 * Filtering the catalogue instead of mapping the ids keeps its order, names a repeated id once and
 * silently drops an unknown one: tasks.propose, mail.read, documents.read gives documents.read,
 * tasks.propose.
 */
export const scopesOf = (ids: readonly string[]): ConnectScope[] =>
  SCOPES.filter(({ id }) => ids.includes(id))

/** As somebody may grant them: nobody gives away more than they have. */
export const grantableScopes = ({ role }: Session, ids: readonly string[], granted: readonly string[]) =>
  scopesOf(ids).map((scope) => {
    // Guests lose only what is marked as proposing; reading permissions stay available to them.
    const available = !scope.proposes || role !== 'guest'
    return {
      ...scope,
      available,
      reason: available ? null : 'Als Gast liest Du nur mit.',
      alreadyGranted: granted.includes(scope.id),
    }
  })
