/*
 * Checks the layout of diagrams in a short notation, where `B|C` stands for branches side by side
 * and a label comes before the colon.
 */
import { expect, it } from 'vitest'
import { diagramStages } from './diagramStages'

/** Nodes are letters; an edge is two of them, and its label if it has one. */
function stagesOf(letters: string, edges: string[]) {
  const nodes = [...letters].map((id) => ({ id, label: id }))
  // In 'AB ja' the label starts at the fourth character; 'AB' gives an empty label, which must not
  // count as a second one.
  const links = edges.map((edge) => ({ from: edge.charAt(0), to: edge.charAt(1), label: edge.slice(3) }))
  return diagramStages(nodes, links).map((stage) => {
    const ids = stage.kind === 'single' ? stage.node.id : stage.nodes.map(({ id }) => id).join('|')
    return stage.edgeLabel ? `${stage.edgeLabel}: ${ids}` : ids
  })
}

// For the longest path, C has a direct edge from A but comes third, since A to B to C is longer.
// In the cycle without a way in, C and D take the first two layers, then A and B one each.
it.each([
  ['no nodes', '', ['AB'], []],
  ['branches under their one label', 'ABC', ['AB ja', 'AC'], ['A', 'ja: B|C']],
  ['branches whose labels differ', 'ABC', ['AB ja', 'AC nein'], ['A', 'B|C']],
  ['the longest path', 'CBA', ['AC', 'AB', 'BC'], ['A', 'B', 'C']],
  ['edges that lead nowhere', 'AB', ['AA', 'AX', 'XB'], ['A|B']],
  ['a cycle without a way in', 'ABCD', ['AB', 'BA', 'CD'], ['C', 'D', 'A', 'B']],
  ['a cycle with a way in', 'ABC', ['AB', 'BC', 'CB'], ['A', 'B', 'C']],
])('lays out %s', (_, nodes, edges, stages) => expect(stagesOf(nodes, edges)).toEqual(stages))
