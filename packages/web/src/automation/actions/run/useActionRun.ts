/*
 * Takes the entered values of an action to the chat in one run: files are uploaded one by one,
 * their ids go to the server with the texts, and the filled prompt is stashed before the route
 * changes. A version filled on the device is made first and kept up to date during the uploads. It
 * takes over when an action that works offline can't reach the server. `busy` lets one run through
 * at a time, and `status` and `error` tell the form how it goes.
 */
import type { ActionDetail, ActionRunInputs } from '@vandrel/shared/wire/actions'
import { onScopeDispose, ref } from 'vue'
import { useRouter } from 'vue-router'
import { explainFailure, isUnreached } from '@/api/errors'
import { api } from '@/api/tables/api'
import { newClientId } from '@/offline/clientId'
import { ignoring } from '@/platform/failures'
import { useActionsStore } from '@/stores/automation/actions'
import { chosenProject } from '@/stores/chat/offlinePrompt'
import { pendingActionRoute, stashPendingAction } from '@/stores/chat/pendingAction'
import { uploadFieldsFor } from '@/stores/chat/sendingFiles'
import { lacksEnd, resolveActionPrompt, TOO_LONG, type ActionInputValues } from '../actionInputs'

/** Without the server, the chat gets the request as the device fills it, and keeps it with its files until there is a line. */
const fillOnDevice = (action: ActionDetail, values: ActionInputValues, names: Record<string, string>) => ({
  prompt: resolveActionPrompt(action, { ...values, ...names }),
  conversationHint: {
    actionId: action.id,
    title: action.title,
    newConversation: true,
    attachments: [] as string[],
    context: chosenProject(action.inputs, values, names),
  },
  files: action.inputs.flatMap(({ key }) => (Array.isArray(values[key]) ? values[key] : [])),
})

/** Uploads what an action was given, lets the server fill its request and hands that to the chat. */
export function useActionRun() {
  const router = useRouter()
  const actions = useActionsStore()
  const busy = ref(false)
  const status = ref<string | null>(null)
  const error = ref<string | null>(null)
  // A run goes on after its screen is gone, so it has to be told that nobody waits for it there.
  let hasLeft = false
  onScopeDispose(() => (hasLeft = true))

  async function uploadInputs(
    { inputs }: ActionDetail,
    values: ActionInputValues,
    { prompt, conversationHint: { context, attachments }, files }: ReturnType<typeof fillOnDevice>,
  ): Promise<ActionRunInputs> {
    // Read before the loop, because `files` shrinks with each upload.
    const total = files.length
    const sent: ActionRunInputs = {}
    let count = 0

    for (const { key, kind, multiple } of inputs) {
      const value = values[key] ?? ''
      if (typeof value === 'string') {
        if (value.trim()) sent[key] = value.trim()
        continue
      }
      const ids: string[] = []
      for (const file of value) {
        count += 1
        status.value = total > 1 ? `Lade hoch … ${count} von ${total}` : 'Lade hoch …'
        const source = kind === 'photo' ? 'camera' : 'upload'
        // The prompt filled on the device and its context decide the fields, as the server's
        // version doesn't exist yet. Each file gets an id of its own.
        const fields = { ...uploadFieldsFor(prompt, { source, context }), clientId: newClientId() }
        const { document } = await api.documents.upload(file, fields)
        ids.push(document.id)
        attachments.push(document.id)
        // Moves the file from those still to send to those attached, only once it has arrived.
        // `files` was built in the order of this loop, so the first one is always the one just
        // sent; the caller's own lists stay untouched.
        files.shift()
      }
      if (ids[0]) sent[key] = multiple ? ids : ids[0]
    }
    return sent
  }

  /** True when the chat has the request; otherwise `error` says why not. */
  async function run(
    action: ActionDetail,
    values: ActionInputValues = {},
    names: Record<string, string> = {},
  ): Promise<boolean> {
    if (busy.value) return false
    busy.value = true
    error.value = null
    try {
      const filledHere = fillOnDevice(action, values, names)
      // For an offline action an unreached server gives undefined here, whether an upload or the
      // run itself failed. Other failures go on to the catch below.
      const filled = await uploadInputs(action, values, filledHere)
        .then((inputs) => {
          status.value = 'Gebe den Auftrag weiter …'
          return actions.run(action.id, inputs)
        })
        .catch(action.offline ? ignoring(isUnreached) : null)
      const result = filled ?? filledHere
      if (hasLeft) return false // who has gone on to another screen is not pulled out of it
      // Checked before anything is stashed, so a shortened request never gets to the chat.
      if (lacksEnd(result.prompt, values)) {
        error.value = TOO_LONG
        return false
      }
      stashPendingAction(result)
      await router.push(pendingActionRoute(result))
      return true
    } catch (failure) {
      error.value = explainFailure(failure)
      return false
    } finally {
      busy.value = false
      status.value = null
    }
  }

  return { busy, status, error, run }
}
