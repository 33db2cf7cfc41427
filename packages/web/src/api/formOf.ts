/**
 * A multipart form with the fields in the given order: servers that stream an upload know only the texts that came
 * before the file. Empty texts are left out; files go under their own names.
 */
export function formOf(fields: Record<string, string | File | null | undefined>): FormData {
  const form = new FormData()
  for (const [name, value] of Object.entries(fields)) if (value) form.append(name, value)
  return form
}
