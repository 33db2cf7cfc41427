import { readLocalText, writeLocalText } from '@/platform/localText'

const storageKey = (name: string) => `e-disclosure:${name}`

/** Whether the section was left open on this device; null when nothing is known. */
export function readOpenState(name: string): boolean | null {
  const stored = readLocalText(storageKey(name))
  return stored === null ? null : stored === '1'
}

export const writeOpenState = (name: string, isOpen: boolean) =>
  writeLocalText(storageKey(name), isOpen ? '1' : '0')
