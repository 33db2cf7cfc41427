import type { ReturnKind } from '@vandrel/shared'
import { ref } from 'vue'
import { onSessionEnd } from '@/api/session'

export const blankRound = () => ({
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
export const roundDraft = ref(blankRound())
onSessionEnd(() => (roundDraft.value = blankRound()))
