/*
 * Turns the rights of a folder into German text and into the choices of a form. Both draw on one
 * table of labels, so a rule mostly reads the same where it is chosen and where it is described.
 * The functions are pure: they read the rights they are given and load or store nothing.
 */
import type { FolderRights, FolderVisibilityMode } from '@vandrel/shared/wire/folders'

/**
 * Needs a key for every effective value, so a new one in the shared type doesn't compile until it
 * has a label.
 */
export const folderAccessLabels: Readonly<Record<FolderRights['effective'], string>> = {
  company: 'Ganze Firma',
  members: 'Projekt-Beteiligte',
  people: 'Bestimmte Personen',
  private: 'Nur ich',
  admins: 'Nur Inhaber und Admins',
}

export interface FolderAccessOption {
  value: FolderVisibilityMode
  label: string
  hint: string
  icon: string
}

/**
 * The modes left to users who aren't administrators; the filter below drops the rest.
 */
const OPEN_TO_EVERYONE: readonly FolderVisibilityMode[] = ['inherit', 'people', 'private']

/** The rules that this user may choose from for this folder. */
export function folderAccessOptions(
  { sensitive, project }: FolderRights,
  isAdmin: boolean,
): FolderAccessOption[] {
  const own = (value: FolderRights['effective'], hint: string, icon: string) => ({
    value,
    label: folderAccessLabels[value],
    hint,
    icon,
  })
  const options: FolderAccessOption[] = [
    {
      value: 'inherit',
      label: 'Wie der übergeordnete Ordner',
      hint: sensitive ? 'Vertraulich: nur Inhaber und Admins' : 'Nichts Eigenes festlegen',
      icon: 'folder-tree',
    },
    own('company', 'Alle Mitarbeiter, keine Gäste', 'building'),
    ...(project ? [own('members', 'Wer am Projekt beteiligt ist – auch Gäste', 'helmet-safety')] : []),
    own('people', 'Du wählst aus, wer es sieht', 'users'),
    own('private', 'Niemand sonst, auch kein Admin', 'lock'),
    own('admins', 'Für Personal, Lohn und Vertrauliches', 'shield-halved'),
  ]
  // Without a project, an administrator gets five options and others three.
  return options.filter(({ value }) => isAdmin || OPEN_TO_EVERYONE.includes(value))
}

export const personCountText = (count: number) => (count === 1 ? '1 Person' : `${count} Personen`)

/**
 * A private folder is named after its first person, not with the label "Nur ich", which would be
 * wrong for another reader. An empty list of people and groups falls back to the label.
 */
function whoSees({ effective, isDefault, people, groups = [], project }: FolderRights): string {
  const label = folderAccessLabels[effective]
  switch (effective) {
    case 'company':
      return label
    case 'admins':
      return isDefault ? `${label} – vertraulich` : label
    case 'private':
      return `Nur ${people[0]?.name ?? 'eine Person'}`
    case 'people':
      return (
        [...groups.map(({ name }) => `Gruppe ${name}`), ...people.map(({ name }) => name)].join(', ') || label
      )
    case 'members':
      return `${label} (${personCountText(project?.members.length ?? 0)})`
  }
}

/** Who sees the folder now, and from which folder above it that comes. */
export function describeFolderAccess(rights: FolderRights): string {
  const { from, folderId, effective } = rights
  // A rule set on the folder itself names that folder as its source, so the ids are compared.
  // Company access never gets a source.
  const isInherited = from && from.folderId !== folderId && effective !== 'company'
  return isInherited ? `${whoSees(rights)} (von „${from.name}“)` : whoSees(rights)
}
