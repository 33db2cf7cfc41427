import { isApiError } from '@/api/errors'
import { editorDocsApi } from '@/api/tables/editorDocsApi'
import { ignoring } from '@/platform/failures'
import type { EditorDocModel } from './useEditorDoc'

const WRITTEN_IN = 'input, textarea, select, [contenteditable="true"]'

/**
 * Shows whoever only reads what a colleague beside them has written. Who writes, or has the cursor in a field, is left
 * alone: their save asks what to do.
 */
export function useNewsBeside(doc: EditorDocModel, mayChange: () => boolean, onShown: () => void) {
  let shownHistory: string | undefined
  let isDue = false
  let isLooking = false

  const mayShow = () => mayChange() && !doc.dirty && !document.activeElement?.matches(WRITTEN_IN)

  /** Whether nothing newer is left. A letter with pictures is too heavy to be asked for in vain: its history tells. */
  async function look(id: string) {
    const before = doc.doc
    const history = JSON.stringify(await editorDocsApi.history(id).catch(ignoring(isApiError)))
    if (history === undefined || !mayShow()) return false
    if (history === shownHistory) return true
    const newer = await doc.lookAgain(undefined, mayShow)
    if (doc.doc === before) return false // the line broke off, or somebody has begun to write
    shownHistory = history
    if (newer && doc.doc === newer) onShown()
    return true
  }

  /** To be called again and again. What couldn't be shown is, later on, also when the colleague has left. */
  return async function lookBeside(hasCompany: boolean) {
    isDue ||= hasCompany
    if (!isDue || isLooking || !doc.doc || !mayShow()) return
    isDue = false
    isLooking = true
    const isUpToDate = await look(doc.doc.id)
    isLooking = false
    isDue ||= !isUpToDate
  }
}
