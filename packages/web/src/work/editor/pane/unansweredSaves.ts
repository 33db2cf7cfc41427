import type { EditorDoc } from '@vandrel/shared/wire/editor'
import { canonicalJson } from '../model/compare'

/**
 * Each backup compares them all, and with photos that takes a phone long. The first and the last tries are those that may
 * arrive.
 */
const MOST_KEPT = 6

const textOf = ({ title, kind, caseId, content, meta }: EditorDoc) =>
  canonicalJson({ title, kind, caseId, content, meta })

/** What the server would hold after each save that it has not confirmed: maybe only the answer was lost. */
export function unansweredSaves() {
  let outcomes: EditorDoc[] = []
  return {
    get all(): readonly EditorDoc[] {
      return outcomes
    },
    add(outcome: EditorDoc) {
      if (outcomes.push(outcome) > MOST_KEPT) outcomes.splice(MOST_KEPT / 2, 1)
    },
    /** Whether the server's version is the work of one of them, and nobody else's. */
    include: (onServer: EditorDoc) => outcomes.map(textOf).includes(textOf(onServer)),
    clear: () => void (outcomes = []),
  }
}
