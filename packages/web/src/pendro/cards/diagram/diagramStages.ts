/*
 * Arranges a diagram from top to bottom in stages, each holding one node or several side by side.
 * `diagramLayers` gives each node a number by working through the graph from the nodes that
 * nothing leads to, and `diagramStages` groups the nodes by that number and looks for a label that
 * their incoming edges share. Cycles are allowed and still end in a finite layout.
 */
import type { DiagramEdge, DiagramNode } from '@vandrel/shared/wire/figureCards'

export type DiagramStage = { edgeLabel?: string } & (
  { kind: 'single'; node: DiagramNode } | { kind: 'branches'; nodes: DiagramNode[] }
)

/** A node's layer is the longest path to it from a node without incoming edges. */
export function diagramLayers(
  nodes: readonly DiagramNode[],
  edges: readonly DiagramEdge[],
): Map<string, number> {
  const graph = new Map(nodes.map(({ id }) => [id, { id, incoming: 0, successors: [] as string[] }]))
  for (const { from, to } of edges) {
    const [source, target] = [graph.get(from), graph.get(to)]
    // An edge from a node to itself would keep its count of incoming edges above zero, and the
    // node would never enter the queue.
    if (!source || !target || from === to) continue
    source.successors.push(to)
    target.incoming += 1
  }

  const queue = [...graph.values()].filter(({ incoming }) => incoming === 0)
  const layers = new Map(queue.map(({ id }) => [id, 0]))
  // The queue grows while it is walked. A node joins once its last incoming edge is counted, so
  // its layer is final before its successors use it.
  for (const { id, successors } of queue) {
    for (const successor of successors.flatMap((to) => graph.get(to) ?? [])) {
      layers.set(successor.id, Math.max(layers.get(successor.id) ?? 0, (layers.get(id) ?? 0) + 1))
      successor.incoming -= 1
      if (successor.incoming === 0) queue.push(successor)
    }
  }

  // What is left sits in cycles that no path leads into.
  let nextLayer = Math.max(-1, ...layers.values()) + 1
  // Each node left over gets a layer of its own, in the order of the nodes. With A to B, B to C
  // and C to B, A has 0, B got 1 from A but never entered the queue, and C lands here on 2.
  for (const { id } of nodes) if (!layers.has(id)) layers.set(id, nextLayer++)
  return layers
}

export function diagramStages(nodes: readonly DiagramNode[], edges: readonly DiagramEdge[]): DiagramStage[] {
  const layers = diagramLayers(nodes, edges)
  return [...new Set(layers.values())]
    .sort((a, b) => a - b)
    .map((layer) => {
      const group = nodes.filter(({ id }) => layers.get(id) === layer)
      const arriving = edges.filter(({ to }) => layers.get(to) === layer)
      // Edges without a label are ignored: "ja" and none give "ja", while "ja" and "nein" give no
      // label for the stage.
      const labels = [...new Set(arriving.flatMap(({ label }) => label || []))]
      const edgeLabel = labels.length === 1 ? labels[0] : undefined
      const [node, ...others] = group
      return node && others.length === 0
        ? { kind: 'single', node, edgeLabel }
        : { kind: 'branches', nodes: group, edgeLabel }
    })
}
