/*
 * Loads the suggested actions and leads from a tap to a run. The list and its age belong to the
 * module and are shared by the composable's users until the session ends. startAction opens the
 * sheet when inputs are needed and otherwise runs the action; runSheet goes on from the sheet.
 * Both end in runAction, which hands over the files and then loads the list anew.
 */
import type { LibraryAction } from '@vandrel/shared/wire/actions'
import type { ActionRunResult } from '@vandrel/shared/wire/conversations'
import { ref, shallowRef } from 'vue'
import { isApiError } from '@/api/errors'
import { onSessionEnd, watchSession } from '@/api/session'
import { chatApi } from '@/api/tables/chatApi'
import { stockedActions } from '@/offline/stockedActions'
import { ignoring } from '@/platform/failures'
import { useChatStore } from '@/stores/chat'
import { uploadFieldsFor } from '@/stores/chat/sendingFiles'
import { toastError } from '@/stores/toasts'
import type { InputLabels, InputValues } from '../actions/actionInputs'
import { handOverFiles } from './handOverFiles'

const SUGGESTED = 12
const FRESH_MS = 5 * 60 * 1000

/** Outlives the screen, so that coming back to it shows the actions at once. */
const actions = shallowRef<LibraryAction[]>([])
/**
 * Zero counts as long expired, so the first call loads.
 */
let loadedAt = 0

// The next user must not see these actions, and the reset age makes the next call load.
onSessionEnd(() => {
  actions.value = []
  loadedAt = 0
})

async function loadActions(force = false) {
  if (!force && Date.now() - loadedAt < FRESH_MS) return
  const page = await chatApi.actions(SUGGESTED).catch(ignoring(isApiError))
  if (page) {
    actions.value = page.items
    loadedAt = Date.now()
  } else {
    // `loadedAt` is left alone, so the stock never counts as freshly loaded.
    const laidIn = await stockedActions()
    if (actions.value.length === 0) actions.value = laidIn.slice(0, SUGGESTED) // the network may be back
  }
}

/** A short listing of an action has no inputs, and only tells whether there are any. */
const needsActionInput = (action: { inputs?: readonly unknown[]; needsInput?: boolean }) =>
  action.inputs ? action.inputs.length > 0 : action.needsInput === true

/** The actions offered above the composer, and the way from a tap on one to its question. */
export function useChatQuickActions() {
  const chat = useChatStore()
  const sheetOpen = ref(false)
  const sheetAction = shallowRef<LibraryAction | null>(null)

  async function runAction(
    action: LibraryAction,
    inputs: InputValues = {},
    files: File[] = [],
    labels: InputLabels = {},
    filled?: ActionRunResult,
  ) {
    const isSameSession = watchSession()
    const caseId = filled?.conversationHint.context?.caseId
    try {
      // The files are saved before the run and released even when it throws, so a photo is filed
      // although its action failed.
      await handOverFiles(files, uploadFieldsFor('', { source: 'camera', caseId }), (carried) =>
        chat.runAction(action, inputs, carried, labels, filled),
      )
      // Forced, since a list younger than five minutes would otherwise stay.
      if (isSameSession()) await loadActions(true)
    } catch (failure) {
      toastError(failure)
    }
  }

  async function startAction(given: LibraryAction & { needsInput?: boolean }) {
    const isSameSession = watchSession()
    // The loaded entry goes first, because the given one may be a short listing without inputs.
    let action = actions.value.find(({ id }) => id === given.id) ?? given
    if (!action.inputs && given.needsInput) {
      action = (await chatApi.action(given.id).catch(ignoring(isApiError))) ?? action
      // The session can end during the request, and the sheet must not open for the next user.
      if (!isSameSession()) return
    }
    if (needsActionInput(action)) {
      sheetAction.value = action
      sheetOpen.value = true
    } else if (!chat.busy) {
      // Without inputs, a tap is dropped while the chat is busy; the sheet opens even then.
      await runAction(action)
    }
  }

  async function runSheet(
    inputs: InputValues,
    files: File[],
    labels?: InputLabels,
    filled?: ActionRunResult,
  ) {
    if (sheetAction.value) await runAction(sheetAction.value, inputs, files, labels, filled)
  }

  return { actions, loadActions, sheetOpen, sheetAction, startAction, runAction, runSheet }
}
