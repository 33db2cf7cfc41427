import type { EditorDoc } from '@vandrel/shared/wire/editor'
import { collectionRoutes, type Kept } from '../core/collection'
import { firmTable } from '../core/session'
import type { Subject } from '../core/subject'
import { readInput } from '../http/input'
import { needsAi } from '../http/refusal'
import { tableFileOf } from './tableFile'

type StoredEditorDoc = Kept & Pick<EditorDoc, 'title' | 'kind' | 'content' | 'meta' | 'caseId'>

const editorDocs = firmTable<StoredEditorDoc>('editorDocs', {
  missing: 'Dieses Dokument gibt es nicht mehr.',
})

export default {
  guestsMayWrite: ['/editor/table-xlsx'],

  routes(api) {
    collectionRoutes(api, '/editor-docs', {
      table: editorDocs,
      defaults: { title: '', kind: 'other', content: null, meta: {}, caseId: null },
      checksVersion: true,
      describe: (row): EditorDoc => row,
    })
    api.post('/editor/assist', needsAi)
    api.post('/editor/table-xlsx', async (c) => c.json(await tableFileOf(await readInput(c))))
  },
} satisfies Subject
