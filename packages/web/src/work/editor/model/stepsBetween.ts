import { Fragment, Slice, type Node } from '@tiptap/pm/model'
import { AttrStep, ReplaceStep, type Step } from '@tiptap/pm/transform'
import { lcsPairs } from './compare'

/** A to-do stays the same one, whatever becomes of its words. */
const markOf = (block: Node): string => block.attrs.todoId ?? JSON.stringify(block)

const isReworded = (old: Node, now: Node) => old.type === now.type && old.attrs.todoId === now.attrs.todoId

function changedWords(before: Node, next: Node, start: number): Step[] {
  const from = before.content.findDiffStart(next.content)
  const end = before.content.findDiffEnd(next.content)
  if (from === null || !end) return []
  const overlap = Math.max(0, from - Math.min(end.a, end.b)) // the ends may overlap in a repeated text
  const slice = next.slice(from, end.b + overlap)
  return [new ReplaceStep(start + from, start + end.a + overlap, slice)]
}

/**
 * What makes one text of another, to be applied from the last step to the first. Each place that differs has a step of its
 * own: the caret stays in its line, whatever has changed above and below it.
 */
export function stepsBetween(before: Node, next: Node, start = 0): Step[] {
  if (before.inlineContent) return changedWords(before, next, start)
  const [old, now] = [before.children, next.children]
  const steps: Step[] = []
  let [inOld, inNow, pos] = [0, 0, start]

  function keepNext() {
    const [was, is] = [old[inOld++]!, now[inNow++]!]
    for (const [name, value] of Object.entries(is.attrs))
      if (JSON.stringify(value) !== JSON.stringify(was.attrs[name]))
        steps.push(new AttrStep(pos, name, value))
    steps.push(...stepsBetween(was, is, pos + 1))
    pos += was.nodeSize
  }

  function replaceUpTo(endInOld: number, endInNow: number) {
    while (inOld < endInOld && inNow < endInNow && isReworded(old[inOld]!, now[inNow]!)) keepNext()
    const [gone, come] = [old.slice(inOld, endInOld), now.slice(inNow, endInNow)]
    const end = gone.reduce((sum, { nodeSize }) => sum + nodeSize, pos)
    if (gone.length + come.length > 0)
      steps.push(new ReplaceStep(pos, end, new Slice(Fragment.from(come), 0, 0)))
    ;[inOld, inNow, pos] = [endInOld, endInNow, end]
  }

  // A cell is known by its column: others may read the same.
  const isRow = before.type.spec.tableRole === 'row'
  for (const [same, there] of isRow ? [] : lcsPairs(old.map(markOf), now.map(markOf))) {
    replaceUpTo(same, there)
    keepNext()
  }
  replaceUpTo(old.length, now.length)
  return steps
}
