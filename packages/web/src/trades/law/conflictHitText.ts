import { PARTY_ROLE_LABELS } from '@vandrel/shared'
import type { ConflictHit } from '@vandrel/shared/wire/law'

function caseText(found: ConflictHit['case']): string {
  if (!found) return ''
  const name = [found.aktenzeichen, found.name].filter(Boolean).join(' · ')
  return ` in Akte ${name} (${found.year}${found.status === 'active' ? '' : ', abgeschlossen'})`
}

/** Of a hit in a file that the viewer may not see, it tells only the name that was checked. */
export function conflictHitText(hit: ConflictHit): string {
  if (hit.hidden) {
    return `„${hit.name}“ – Treffer in einer Akte, die Du nicht siehst. Frag eine Anwältin oder einen Anwalt.`
  }
  const role = hit.foundRole === 'absender' ? 'Absender in der Ablage' : PARTY_ROLE_LABELS[hit.foundRole]
  return `„${hit.matchedName}“ ist ${role}${caseText(hit.case)}.`
}
