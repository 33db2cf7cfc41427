import type { NoteSaveResult } from '@vandrel/shared/wire/notes'
import { getCurrentScope, onScopeDispose } from 'vue'
import { isRecordGone, unusableAnswer } from '@/api/errors'
import { notesApi } from '@/api/tables/notesApi'
import { keptTick, todosApi } from '@/api/tables/todosApi'
import { usableRecord } from '@/api/usableAnswer'
import { ignoring, reportFault } from '@/platform/failures'
import { useToast } from '@/stores/toasts'
import { pageTitle } from '../notePages'
import type { NoteOp, NoteText } from './noteOps'

type Saved = [noteId: string, result: NoteSaveResult, text: NoteText]
/** True from an open page, which tells its user of a conflict itself. */
type SaveListener = (...saved: Saved) => unknown

const listeners = new Set<SaveListener>()

/** Whichever window flushes sends the saves of all; without word of it, the next save there would be a conflict. */
const CHANNEL = 'zandro-notes-saved'
let channel: BroadcastChannel | undefined

const openChannel = () => (typeof BroadcastChannel === 'function' ? new BroadcastChannel(CHANNEL) : undefined)

function tellListeners(saved: Saved) {
  let isPageOpen = false
  for (const listener of [...listeners]) {
    try {
      if (listener(...saved) === true) isPageOpen = true
    } catch (error) {
      reportFault(error) // the save has succeeded all the same
    }
  }
  return isPageOpen
}

function tellOtherWindows(saved: Saved) {
  const sender = channel ?? openChannel()
  sender?.postMessage(saved)
  if (sender !== channel) sender?.close()
}

/** Hears of every save that the server has taken, before the queue moves on. In a component, it ends with that. */
export function onNoteSaved(listener: SaveListener): () => void {
  listeners.add(listener)
  channel ??= openChannel()
  if (channel) channel.onmessage = ({ data }: MessageEvent<Saved>) => tellListeners(data)

  function release() {
    listeners.delete(listener)
    if (listeners.size > 0) return
    channel?.close()
    channel = undefined
  }
  if (getCurrentScope()) onScopeDispose(release)
  return release
}

export const conflictNotice = (page: string) =>
  `${page} wurde inzwischen auch woanders geändert. Der andere Stand liegt im Verlauf – es geht nichts verloren.`

const trashNotice = (page: string) =>
  `${page} liegt inzwischen im Papierkorb. Dein Text ist gespeichert – unter „Notizen“ › „Papierkorb“ holst Du die Seite zurück.`

export async function sendNoteOp(op: NoteOp): Promise<unknown> {
  switch (op.kind) {
    case 'create':
      return notesApi.create(op.body)
    case 'todo': {
      const { todoId, body, turn } = op
      const mayBeDone = turn && keptTick(todoId, turn).isKept
      const sent = turn ? todosApi.tick(todoId, body.status, turn) : todosApi.patch(todoId, body)
      // A stand-in who has done a recurring one no longer sees its next turn. Else a colleague has got it meanwhile.
      return mayBeDone ? sent.catch(ignoring(isRecordGone)) : sent
    }
    case 'patch': {
      const answer = await notesApi.patch(op.noteId, op.body)
      if (answer && typeof answer === 'string') throw unusableAnswer()
      return answer
    }
    case 'save': {
      const result = await notesApi.save(op.noteId, op.body)
      usableRecord(result.note)
      const isPageOpen = tellListeners([op.noteId, result, op.body])
      tellOtherWindows([op.noteId, result, op.body])
      // What was left waiting goes out while another screen is open, or before this one has loaded its page.
      if (isPageOpen) return result
      const page = `„${pageTitle(op.body)}“`
      if (result.conflict) useToast().show({ text: conflictNotice(page), duration: 0 })
      if (result.note.deletedAt) useToast().show({ text: trashNotice(page), duration: 0 })
      return result
    }
  }
}
