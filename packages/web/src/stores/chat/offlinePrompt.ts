import { fillActionPrompt, type ActionInput } from '@vandrel/shared'

export type ActionInputs = Readonly<Record<string, string | readonly string[] | null | undefined>>

/** Words that stand for the values of inputs in a prompt, such as a project's name for its id. */
export type InputLabels = Readonly<Record<string, string | null | undefined>>

const ATTACHED = {
  photo: { one: 'das angehängte Foto', many: 'die angehängten Fotos' },
  file: { one: 'die angehängte Datei', many: 'die angehängten Dateien' },
}

/** What the server would say that the question is about. Only a project that was chosen has a name beside its id. */
export function chosenProject(inputs: readonly ActionInput[], values: object, labels: InputLabels) {
  const ids = new Map(Object.entries(values))
  const project = inputs.find(
    ({ kind, key }) => kind === 'project' && labels[key] && labels[key] !== ids.get(key),
  )
  return project ? { caseId: String(ids.get(project.key)) } : null
}

/**
 * The prompt of a built-in action, filled on the device; null for any other action. It is not shortened unless a
 * `limit` is given, so that the caller can tell the user when it is too long.
 */
export async function offlinePrompt(
  actionId: string,
  inputs: ActionInputs,
  fileCount: number,
  labels: InputLabels = {},
  limit = Infinity,
): Promise<string | null> {
  const action = (await import('@vandrel/shared/actions')).builtInActionById(actionId)
  if (!action) return null

  function valueOf({ kind, key }: ActionInput) {
    if (kind === 'photo' || kind === 'file') {
      return fileCount > 0 ? ATTACHED[kind][fileCount === 1 ? 'one' : 'many'] : null
    }
    const entered = inputs[key]
    return labels[key] || (typeof entered === 'string' ? entered : entered?.join(', '))
  }

  const values = Object.fromEntries(action.inputs.map((input) => [input.key, valueOf(input)]))
  return fillActionPrompt(action.prompt, values, limit)
}
