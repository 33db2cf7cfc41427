import { useCopy } from '@/design/widgets/useCopy'

const REFUSED = 'Kopieren ging nicht – bitte markieren und kopieren.'

/** For an `ESecret` that holds a key. */
export const KEY_COPY = { refusedHint: REFUSED, refusedTone: 'error' } as const

/** Copies a key, a command or an address that goes into another program. */
export function useKeyCopy() {
  const copy = useCopy()
  return (text: string) => copy(text, undefined, REFUSED, 'error')
}
