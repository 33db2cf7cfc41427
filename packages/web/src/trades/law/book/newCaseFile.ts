/*
 * Turns the form for a new case file and its conflict check into the request that creates it. The
 * parties and the opponent are taken from the check and not from the form, so the file holds the
 * names that were checked. newCaseOf doesn't ask whether the check allows the file; blockingReason
 * has to be empty first.
 */
import type { ConflictCheck, NewLawCase, PartyEntry, PartyRole } from '@vandrel/shared/wire/law'

export const emptyCaseForm = () => ({
  name: '',
  aktenzeichen_intern: '',
  gerichtsaktenzeichen: '',
  gericht: '',
  rechtsgebiet: '',
  streitwert: '',
})

export type CaseForm = ReturnType<typeof emptyCaseForm>

export const firstParties = (): PartyEntry[] => [
  { name: '', role: 'mandant' },
  { name: '', role: 'gegner' },
]

type Named = Pick<ConflictCheck, 'names'> | null

const nameOf = (check: Named, role: PartyRole) =>
  check?.names.find((party) => party.role === role)?.name ?? ''

/** "Weidner ./. Autohaus Remstal" */
export function suggestedTitle(check: Named): string {
  const [client, opponent] = [nameOf(check, 'mandant'), nameOf(check, 'gegner')]
  // With an opponent but no client this gives an empty string, not half a title.
  return client && opponent ? `${client} ./. ${opponent}` : client
}

/** Why the conflict check doesn't allow the case file; empty when it does. */
export function blockingReason(check: ConflictCheck | null): string {
  if (!check) return 'Erst die Kollisionsprüfung – dann kannst Du die Akte anlegen.'
  // Refusal comes before usable, so a refused check that isn't usable either reports the refusal.
  if (check.decision === 'refused') return 'Das Mandat wurde abgelehnt.'
  if (!check.usable) return 'Die Prüfung hat Treffer. Ein Berufsträger muss sie erst freigeben.'
  return nameOf(check, 'mandant') ? '' : 'Unter den geprüften Namen fehlt der Mandant.'
}

export function newCaseOf({ name, ...fields }: CaseForm, check: ConflictCheck): NewLawCase {
  // Blank fields are left out further down: a gericht of two spaces becomes no key in details.
  const details = {
    ...fields,
    gegner: nameOf(check, 'gegner'),
    gegnervertreter: nameOf(check, 'gegnervertreter'),
  }
  return {
    name: (name.trim() || suggestedTitle(check)).slice(0, 200),
    details: Object.fromEntries(
      Object.entries(details)
        .map(([key, text]) => [key, text.trim()])
        .filter(([, text]) => text),
    ),
    parties: check.names,
    conflictCheckId: check.id,
  }
}
