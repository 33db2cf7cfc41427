import type { ReturnKind } from '@vandrel/shared'
import { ref } from 'vue'
import { onSessionEnd } from '@/api/session'

const blank = () => ({
  kind: 'einverstaendnis' as ReturnKind,
  title: '',
  text: '',
  dueDate: null as string | null,
  amount: '',
  group: null as string | null,
  language: 'tr',
  translation: '',
})

/** The letter to parents that is being written: it stays while one looks something up in another tab. */
export const roundDraft = ref(blank())
/** What stood in it when it was blank, or last became a round: there is nothing of it to lose. */
export const settledRound = ref(blank())
onSessionEnd(() => ([roundDraft.value, settledRound.value] = [blank(), blank()]))
