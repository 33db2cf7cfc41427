import { Editor } from '@tiptap/core'
import { afterEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import type { StreamEvent } from '@/api/stream'
import { editorDocsApi } from '@/api/tables/editorDocsApi'
import { editorExtensions } from '../schema/extensions'
import { insertSuggestion, targetOf, type InsertMode } from './aiTarget'
import { useSuggestion } from './useSuggestion'

afterEach(() => vi.restoreAllMocks())

function editorAt(from: number, to: number) {
  const editor = new Editor({
    extensions: editorExtensions(),
    content: '<h2>Preis</h2><p>eins zwei</p><p></p>',
  })
  onTestFinished(() => editor.destroy())
  editor.commands.setTextSelection({ from, to })
  return editor
}
const blocksOf = (editor: Editor) => editor.state.doc.children.map(({ textContent }) => textContent).join('|')

describe('inserting', () => {
  it.each<[string, number, number, InsertMode, string]>([
    ['in place of the marking', 8, 12, 'replace', 'Preis|neu zwei|'],
    ['below the marking', 8, 12, 'below', 'Preis|eins zwei|neu|'],
    ['behind the paragraph of the caret', 10, 10, 'replace', 'Preis|eins zwei|neu|'],
    ['in place of an empty paragraph', 19, 19, 'replace', 'Preis|eins zwei|neu'],
  ])('puts a suggestion %s', (_case, from, to, mode, blocks) => {
    const editor = editorAt(from, to)
    const target = targetOf(editor.state)
    expect(target.section).toBe('Preis')
    insertSuggestion(editor, '**neu**', target, mode)
    expect(blocksOf(editor)).toBe(blocks)
  })

  it('leaves marked text alone that has changed since', () => {
    const editor = editorAt(8, 12)
    const target = targetOf(editor.state)
    editor.commands.insertContentAt(9, 'x')
    insertSuggestion(editor, 'neu', target, 'replace')
    expect(blocksOf(editor)).toBe('Preis|exins zwei|neu|')
  })
})

describe('streaming', () => {
  const token = (text: string) => ({ type: 'token', text })

  it.each<[string, StreamEvent[], string, string | null]>([
    [
      'starts over at a reset',
      [token('alt'), { type: 'reset' }, token('neu'), { type: 'done', text: '' }],
      'neu',
      null,
    ],
    ['takes the final text', [token('alt'), { type: 'done', text: 'neu' }], 'neu', null],
    [
      'keeps what came before an error',
      [token('halb'), { type: 'error', message: 'Zu viel.' }],
      'halb',
      'Zu viel.',
    ],
    ['says so when nothing came', [token(' ')], ' ', expect.stringContaining('nichts eingefallen')],
  ])('%s', async (_case, events, text, error) => {
    vi.spyOn(editorDocsApi, 'assist').mockImplementation(async (_body, hear) => events.forEach(hear))
    const { output, ask } = useSuggestion({ prepare: async () => {}, onText: () => {} })
    await ask({ instruction: 'Schreib' }, 'Entwurf')
    expect(output).toMatchObject({ busy: false, text, error })
  })

  it('asks nothing about a document that is not saved', async () => {
    const assist = vi.spyOn(editorDocsApi, 'assist')
    const prepare = () => Promise.reject(new Error('Das Dokument ist noch nicht gespeichert.'))
    const { output, ask } = useSuggestion({ prepare, onText: () => {} })
    await ask({ instruction: 'Schreib' }, 'Entwurf')
    expect(assist).not.toHaveBeenCalled()
    expect(output.error).toBe('Das Dokument ist noch nicht gespeichert.')
  })
})
