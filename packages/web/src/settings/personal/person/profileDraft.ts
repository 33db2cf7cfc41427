import type { StartView } from '@vandrel/shared'
import type { ProfileChange, ServerProfile } from '@vandrel/shared/wire/profile'

export type ProfileDraft = Pick<
  ServerProfile,
  'role' | 'jobs' | 'workplaces' | 'salutation' | 'inputPreference' | 'startView'
>

export const START_VIEW_LABELS: Readonly<Record<StartView, string>> = {
  chat: 'Pendro',
  heute: 'Heute',
  ablage: 'Ablage',
  projekte: 'Projekte',
  kalender: 'Kalender',
  postfach: 'Postfach',
  formulare: 'Formulare',
  ablaeufe: 'Abläufe',
  dokumente: 'Dokumente',
  aktionen: 'Aktionen',
  team: 'Team',
}

/** What the form edits: a copy, so that the saved profile stays as it is. */
export const profileDraft = (profile: ProfileDraft): ProfileDraft => ({
  role: profile.role ?? null,
  jobs: [...(profile.jobs ?? [])],
  workplaces: [...(profile.workplaces ?? [])],
  salutation: profile.salutation,
  inputPreference: profile.inputPreference,
  startView: profile.startView || null,
})

/** The same values, in whatever order they were chosen. */
export const sameMembers = (saved: readonly string[], chosen: readonly string[]) =>
  saved.length === chosen.length && chosen.every((value) => saved.includes(value))

/** The fields in which the draft differs from the saved profile. */
export function profileChanges(saved: ProfileDraft, draft: ProfileDraft): ProfileChange {
  const before = profileDraft(saved)
  const now = profileDraft(draft)
  return {
    ...(now.role !== before.role && { role: now.role }),
    ...(!sameMembers(before.jobs, now.jobs) && { jobs: now.jobs }),
    ...(!sameMembers(before.workplaces, now.workplaces) && { workplaces: now.workplaces }),
    ...(now.salutation !== before.salutation && { salutation: now.salutation }),
    ...(now.inputPreference !== before.inputPreference && { inputPreference: now.inputPreference }),
    ...(now.startView !== before.startView && { startView: now.startView }),
  }
}
