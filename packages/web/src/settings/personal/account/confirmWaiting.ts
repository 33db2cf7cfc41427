import { useAuthStore } from '@/stores/auth'
import { confirm, type WayOut } from '@/stores/confirm'
import { waitingHere } from './waitingElsewhere'

const WORDS = {
  logout: ['Dich hier wieder anmeldest', 'Trotzdem abmelden', 'Angemeldet bleiben'],
  switch: ['wieder in diesem Bereich bist', 'Trotzdem wechseln', 'Hierbleiben'],
  handOver: ['sich hier wieder anmeldet', 'Trotzdem abmelden', 'Angemeldet lassen'],
} as const

const whatStays = (waiting: string, who: string | undefined, back: string) =>
  `${waiting}. Das bleibt auf diesem Gerät und geht erst raus, wenn ${who} ${back}.`

/** For those whom the server signs out, who can't be asked; null when nothing waits. */
export async function leftBehind(): Promise<string | null> {
  const { user } = useAuthStore()
  const waiting = await waitingHere()
  return waiting && whatStays(waiting, user?.name, WORDS.handOver[0])
}

/** Nobody else can send what waits here: on a shared device, or in a space that is rarely opened, it may lie for days. */
export async function confirmWaiting(way: WayOut): Promise<boolean> {
  const waiting = await waitingHere(way === 'switch')
  if (!waiting) return true
  const [back, confirmLabel, cancelLabel] = WORDS[way]
  const who = way === 'handOver' ? useAuthStore().user?.name : 'Du' // somebody else may be reading this
  return confirm({
    title: 'Noch nicht alles übertragen',
    text: whatStays(waiting, who, back),
    confirmLabel,
    cancelLabel,
  })
}
