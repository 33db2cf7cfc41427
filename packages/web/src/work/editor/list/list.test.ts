/*
 * Covers the document list and the start of a new document: titles made from requests, search, the
 * marks for unsaved drafts and the card of a cancelled invoice. Most cases call plain functions;
 * only the last mounts a component. The documents are partial objects cast to `EditorDoc`, with
 * little more than the fields a case needs.
 */
import { makeText, paragraph } from '@vandrel/shared'
import type { EditorDoc, EditorDocMeta } from '@vandrel/shared/wire/editor'
import { mount, RouterLinkStub } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { markdownToDoc } from '../model/sanitize'
import type { LocalDraft } from '../model/localDraft'
import { filterDocs, listedDoc, withDrafts } from './docList'
import EditorDocCard from './EditorDocCard.vue'
import { docForRequest } from './useNewDoc'

/**
 * A fixed day keeps the expected number `A-2026-` independent of the clock.
 */
const context = { today: '2026-03-05', userName: 'Miriam Kessler', tenantName: '' }

// Sixty characters still fit. With 61, the first 57 stay and the ellipsis makes 58.
it.each([
  ['a'.repeat(60), `A${'a'.repeat(59)}`],
  ['a'.repeat(61), `A${'a'.repeat(56)}…`],
  ['über das\nDach', 'Über das Dach'],
])('names the document after the request %j', (request, title) => {
  expect(docForRequest(request, context).title).toBe(title)
})

it('leaves text and positions of a requested offer to the assistant', () => {
  const doc = docForRequest('Kostenvoranschlag Dach', context)
  expect(doc).toMatchObject({ kind: 'offer', meta: { number: 'A-2026-' } })
  expect(doc.content).toEqual({ type: 'doc', content: [{ type: 'paragraph' }] })
  expect(doc.meta).not.toHaveProperty('positions')
})

// The spaces around HOFER split into empty words, which match every document. Several words must
// all occur, but may come from different fields: `wallbox` is in a position, `gross` in the
// recipient, where it also matches `Groß`.
it.each([
  ['all', ' HOFER ', ['Küche Hofer', 'Entwurf']],
  ['letter', 'hofer', ['Entwurf']],
  ['all', 'eiche', ['Küche Hofer']],
  ['all', 'nachwort', []],
  ['all', 'groß & klein', ['Neue Rechnung']],
  ['invoice', 're-2026-0002', ['Neue Rechnung']],
  ['invoice', 'wallbox gross', ['Neue Rechnung']],
] as const)('finds under %s with %j', (kind, search, titles) => {
  // The 4000 letters push `Nachwort` beyond the part of the text that is searched.
  const docs = [
    { title: 'Küche Hofer', kind: 'offer', content: markdownToDoc(`Eiche ${'x'.repeat(4000)} Nachwort`) },
    { title: 'Entwurf', kind: 'letter', content: 'Liebe Frau **Hofer**' },
    {
      title: 'Neue Rechnung',
      kind: 'invoice',
      billing: { number: 'RE-2026-0002' },
      meta: {
        recipient: 'Groß & Klein KG\nHamburg',
        positions: [{ description: 'Wallbox' }],
      } as EditorDocMeta,
    },
  ] as EditorDoc[]
  expect(filterDocs(docs.map(listedDoc), kind, search).map(({ doc }) => doc.title)).toEqual(titles)
})

it.each([
  ['Bad', undefined],
  ['Bad, neu', 'nicht gespeichert'],
])('lists a document without its photos, and compares only the words of its draft: %s', (words, unsaved) => {
  // Only the draft has the picture's data; the listed document has an empty `src`, which must not
  // count as a change.
  const content = (src: string, text: string) => ({
    type: 'doc',
    content: [{ type: 'image', attrs: { src } }, paragraph(makeText(text))],
  })
  const doc = { id: 'a', title: 'Bericht', kind: 'report', content: content('', 'Bad') } as EditorDoc
  const draft = { ...doc, docId: 'a', content: content('data:image/png;base64,AA', words) }
  // The draft belongs to a listed document, so it adds no entry of its own and index 0 is that
  // document.
  expect(withDrafts([doc], [draft as unknown as LocalDraft])[0]!.unsaved).toBe(unsaved)
})

it('tells a cancelled invoice from one that holds', () => {
  const doc = { id: 'a', title: 'Krone', kind: 'invoice', billing: { status: 'cancelled' } } as EditorDoc
  const global = { stubs: { RouterLink: RouterLinkStub } }
  expect(mount(EditorDocCard, { props: { doc, excerpt: '' }, global }).text()).toContain('storniert')
})
