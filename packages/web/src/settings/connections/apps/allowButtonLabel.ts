/** What the button says that lets an app in, by the number of permissions. */
export function allowButtonLabel(count: number): string {
  if (count === 0) return 'Erlauben'
  return count === 1 ? '1 Berechtigung erlauben' : `${count} Berechtigungen erlauben`
}
