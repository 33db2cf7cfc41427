/*
 * Rewinds the chat from within the confirm dialog, then fills the composer with the question's
 * text and documents. What was typed and chosen before is remembered, so that the undo can restore
 * it.
 */
import { undoBy } from '@/design/feedback/undoBy'
import { useChatStore, type Rewound } from '@/stores/chat'
import { confirm } from '@/stores/confirm'
import { useToast } from '@/stores/toasts'
import { addToContext } from '../composer/questionContext'

const UNDO_MS = 8000

/** Takes a question back into the composer, with everything after it removed; a toast offers the way back. */
export async function rewind(key: string, setComposerText: (text: string) => void) {
  const chat = useChatStore()
  const toast = useToast()
  // The cast stops TypeScript from narrowing this to null, since the assignment happens in a
  // callback.
  let result = null as Rewound | null
  const after = chat.messages.slice(chat.messages.findIndex((message) => message.key === key))
  // An approved card has already had its effect, and the dialog then says that this stays.
  const hasActed = after.some(({ cards }) => cards.some(({ status }) => status === 'approved'))
  const isConfirmed = await confirm({
    title: 'Zurück zu hier?',
    text: `Alles danach wird entfernt. Deine Nachricht kommt zum Bearbeiten in die Eingabe.${hasActed ? ' Was ich schon eingetragen habe, bleibt.' : ''}`,
    confirmLabel: 'Zurück zu hier',
    cancelLabel: 'Abbrechen',
    action: async () => (result = await chat.rewindTo(key)),
  })
  if (!isConfirmed) return
  if (!result) return void toast.error('Das geht hier gerade nicht.')

  const { text, documentIds, undo } = result
  const { typed, context } = chat // the next question may have been begun
  const addDocument = (about: typeof context, id: string) => addToContext(about, { kind: 'document', id })
  chat.setContext(documentIds.reduce(addDocument, context))
  setComposerText([text, typed].filter(Boolean).join('\n'))

  // Read after setComposerText, so it is the text that the rewind left. If it differs at the undo,
  // the messages return but the composer is not touched.
  const offered = chat.typed
  async function putBack() {
    await undo()
    if (chat.typed !== offered) return // what has been written since stays
    setComposerText(typed)
    chat.setContext(context)
  }
  toast.info('Zurückgesetzt. Bearbeite und sende neu.', { duration: UNDO_MS, ...undoBy(putBack) })
}
