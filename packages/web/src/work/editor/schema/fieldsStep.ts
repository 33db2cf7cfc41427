import type { Node } from '@tiptap/pm/model'
import { Step, StepMap, StepResult } from '@tiptap/pm/transform'
import type { EditorDocMeta } from '@vandrel/shared/wire/editor'
import type { PositionRow } from '../model/positions'

/** What is edited beside the text. */
export interface PageFields {
  meta: EditorDocMeta
  rows: PositionRow[]
  vatRate: number
}

/**
 * A change of the fields and positions, which live beside the text. That stays as it is: as a step of the text, the change
 * can be undone like any other, in its turn.
 */
export class FieldsStep extends Step {
  /** Both as JSON of `PageFields`. */
  constructor(
    readonly before: string,
    readonly after: string,
  ) {
    super()
  }

  get fields() {
    return JSON.parse(this.after) as PageFields
  }

  override apply = (doc: Node) => StepResult.ok(doc)
  /** All fields count as one place before the text, so that what is typed there in one go is undone in one go. */
  override getMap = () => new StepMap([0, 0, 0])
  override invert = () => new FieldsStep(this.after, this.before)
  override map = () => this
  override merge = (next: Step) =>
    next instanceof FieldsStep ? new FieldsStep(this.before, next.after) : null
  override toJSON = () => ({ stepType: 'fields' })
}
