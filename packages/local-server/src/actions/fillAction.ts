import {
  exampleInputValue,
  fillActionPrompt,
  resolvePeriod,
  type ActionDef,
  type ActionInput,
} from '@vandrel/shared'
import type { ActionRunResult } from '@vandrel/shared/wire/conversations'
import { cases } from '../cases/cases'
import type { Session } from '../core/session'
import { documents } from '../documents/documents'
import { invalid } from '../http/refusal'

/** The action's request with the entered values in it, and how the chat is to ask it. */
export function fillAction(
  session: Session,
  action: ActionDef,
  entered: Record<string, unknown>,
): ActionRunResult {
  const values: Record<string, string> = {}
  const attachments: string[] = []
  let caseId: string | undefined

  for (const input of action.inputs) {
    if (isFileInput(input)) {
      const ids = uploadedPapers(session, entered[input.key])
      attachments.push(...ids)
      values[input.key] = attachedText(input, ids.length)
      continue
    }
    const text = enteredText(input, entered[input.key])
    if (!text && input.required) throw invalid(input.key, `Bitte füll „${input.label}“ aus.`)
    // A project comes as its id, or as typed when the list did not load.
    const project = input.kind === 'project' ? cases(session).get(text) : undefined
    const period = input.kind === 'period' ? resolvePeriod(text) : null
    caseId ??= project?.id
    values[input.key] = project?.name ?? period?.label ?? text
  }

  return {
    prompt: fillActionPrompt(action.prompt, values),
    conversationHint: {
      actionId: action.id,
      title: action.title,
      newConversation: true,
      attachments,
      context: caseId ? { caseId } : null,
    },
  }
}

const isFileInput = ({ kind }: ActionInput) => kind === 'photo' || kind === 'file'

/** The library uploads files before the run; the chat sends them along with the question, after this call. */
const uploadedPapers = (session: Session, value: unknown) =>
  [value].flat().flatMap((id) => (typeof id === 'string' && documents(session).get(id) ? [id] : []))

function attachedText(input: ActionInput, count: number): string {
  if (count > 1) return input.kind === 'photo' ? 'die angehängten Fotos' : 'die angehängten Dateien'
  return count === 1 || input.required ? exampleInputValue(input) : ''
}

function enteredText(input: ActionInput, value: unknown): string {
  const texts = [value].flat().filter((one) => typeof one === 'string')
  // The forms send their defaults: an optional input that doesn't come was emptied.
  return texts.join(', ').trim() || (input.required && input.default) || ''
}
