import type { Node } from '@tiptap/pm/model'
import { Step, StepMap, StepResult } from '@tiptap/pm/transform'
import type { PositionRow } from '../model/positions'

/**
 * A position that is taken out or put back. The rows live beside the text, which stays as it is: as a step of the text,
 * the change can be undone like any other.
 */
export class PositionRowStep extends Step {
  constructor(
    readonly row: PositionRow,
    readonly index: number,
    readonly isThere: boolean,
  ) {
    super()
  }

  override apply = (doc: Node) => StepResult.ok(doc)
  override getMap = () => StepMap.empty
  override invert = () => new PositionRowStep(this.row, this.index, !this.isThere)
  override map = () => this
  override toJSON = () => ({ stepType: 'positionRow' })
}
