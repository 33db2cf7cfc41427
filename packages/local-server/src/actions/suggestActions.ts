/*
 * Ranks the library for one person: each action is joined with that person's marks, hidden ones
 * drop out, and the rest are sorted and given a reason. Each sort criterion decides only where
 * those before it tie. The reason is picked separately by reasonFor.
 */
import { PROFILE_ROLES, ROLE_DEFAULTS, type ActionDef } from '@vandrel/shared'
import type { LibraryAction } from '@vandrel/shared/wire/actions'
import type { Session } from '../core/session'
import { profileOf } from '../profile/profiles'
import { libraryOf, listAction } from './library'

const OFTEN = 3

/** What this server's Pendro can do without a language model. */
const UNDERSTOOD = [
  'was-braucht-mich',
  'fristen-woche',
  'dokument-finden',
  'aufgabe-anlegen',
  'foto-ablegen',
  'erinnerung-anlegen',
  'ueberfaellig',
  'datei-ablegen',
]

/** What the person uses most comes first, then what suits their role, then what works best here. */
export async function suggestActions(session: Session): Promise<LibraryAction[]> {
  const { actions } = await libraryOf(session)
  // For an unknown role the quick list is empty, so placeIn gives 1 to each action and this
  // criterion decides nothing.
  const role = PROFILE_ROLES.find(({ value }) => value === profileOf(session).role)
  const quick = role ? ROLE_DEFAULTS[role.value].quick : []

  // Places count from 1. An unlisted id gives -1 + 1 = 0, which is falsy, and so lands behind the
  // list: at 9 for a list of eight.
  const placeIn = (ids: readonly string[], { id }: ActionDef) => ids.indexOf(id) + 1 || ids.length + 1
  const reasonFor = ({ id, uses, favorite }: LibraryAction) => {
    if (uses >= OFTEN) return 'Nutzt Du oft'
    if (favorite) return 'Einer Deiner Favoriten'
    if (uses > 0) return 'Hast Du schon genutzt'
    return role && quick.includes(id) ? `Passt zu: ${role.label}` : undefined
  }

  return actions
    .map((action) => ({ action, listed: listAction(session, action) }))
    .filter(({ listed }) => !listed.hidden)
    .sort(
      (a, b) =>
        b.listed.uses - a.listed.uses ||
        Number(b.listed.favorite) - Number(a.listed.favorite) ||
        placeIn(quick, a.action) - placeIn(quick, b.action) ||
        placeIn(UNDERSTOOD, a.action) - placeIn(UNDERSTOOD, b.action),
    )
    .map(({ listed }) => ({ ...listed, reason: reasonFor(listed) }))
}
