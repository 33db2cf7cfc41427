/** 8, 4, 4, 4 and 12 hexadecimal digits, in either case; a piece for larger patterns. */
export const UUID_SOURCE = '[0-9a-fA-F]{8}(?:-[0-9a-fA-F]{4}){3}-[0-9a-fA-F]{12}'

const WHOLE_UUID = new RegExp(`^${UUID_SOURCE}$`)

export function isUuid(text: string): boolean {
  return WHOLE_UUID.test(text)
}
