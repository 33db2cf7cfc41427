/*
 * Holds one diagram for each of three variants: chain, flow and timeline. Edges refer to nodes by
 * id, so renaming a node means changing its edges as well.
 */
import type { DiagramCardData } from '@vandrel/shared/wire/figureCards'
import type { CardSamples } from '../sampleKit'

/**
 * The path splits after the offer and joins again at the final invoice, so it isn't a straight
 * line. The final amount is the offer less the part payment: 12.139,79 − 3.570,00 = 8.569,79. That
 * last node is a draft and has no document id.
 */
const chain: DiagramCardData = {
  id: 'chain',
  kind: 'diagram',
  variant: 'chain',
  title: 'Vom Angebot zur Schlussrechnung',
  nodes: [
    { id: 'offer', label: 'Angebot A-2026-009', sub: '12.139,79 €', tone: 'violet', documentId: 'angebot' },
    {
      id: 'part',
      label: 'Abschlag AR-2026-004',
      sub: '3.570,00 € · bezahlt',
      tone: 'yellow',
      documentId: 'abschlag',
    },
    {
      id: 'check',
      label: 'Abnahme',
      date: '2026-03-09',
      icon: 'clipboard-check',
      tone: 'teal',
      documentId: 'abnahme',
    },
    { id: 'final', label: 'Schlussrechnung', sub: '8.569,79 € · Entwurf', tone: 'yellow', current: true },
  ],
  edges: [
    { from: 'offer', to: 'part', label: 'beauftragt' },
    { from: 'offer', to: 'check' },
    { from: 'part', to: 'final' },
    { from: 'check', to: 'final' },
  ],
  caption: 'Den Abschlag habe ich in der Schlussrechnung schon abgezogen.',
}

/**
 * Fans out from 'in' to the three approvers, with the same label on each edge. The amount limits
 * stand only in the `sub` texts of the nodes.
 */
const flow: DiagramCardData = {
  id: 'flow',
  kind: 'diagram',
  variant: 'flow',
  title: 'Wer eine Rechnung freigibt',
  nodes: [
    { id: 'in', label: 'Rechnung kommt an' },
    { id: 'small', label: 'Niemand', sub: 'bis 250 €' },
    { id: 'middle', label: 'Leyla', sub: 'bis 2.000 €' },
    { id: 'large', label: 'Miriam', sub: 'darüber' },
  ],
  edges: ['small', 'middle', 'large'].map((to) => ({ from: 'in', to, label: 'je nach Betrag' })),
}

/**
 * Both nodes have a date, and the second is marked as current. This sample is shown with the
 * `expanded` flag.
 */
const timeline: DiagramCardData = {
  id: 'timeline',
  kind: 'diagram',
  variant: 'timeline',
  title: 'Küche Hofer',
  nodes: [
    { id: 'measure', label: 'Aufmaß', date: '2026-02-02' },
    { id: 'fit', label: 'Montage', sub: 'mit Jonas und Leyla', date: '2026-03-12', current: true },
  ],
  edges: [{ from: 'measure', to: 'fit' }],
}

export const samples = {
  chain: { card: chain },
  flow: { card: flow },
  timelineOnCanvas: { card: timeline, flags: { expanded: true } },
} satisfies CardSamples<DiagramCardData>
