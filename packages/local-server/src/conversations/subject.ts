import type { Conversation } from '@vandrel/shared/wire/conversations'
import { collectionRoutes, type Kept } from '../core/collection'
import { firmTable, userTable } from '../core/session'
import type { Subject } from '../core/subject'
import { needsAi } from '../http/refusal'

type StoredConversation = Kept & Pick<Conversation, 'title' | 'pinned' | 'caseId' | 'pendroId'>

interface Pendro extends Kept {
  name: string
  face: unknown
  color: unknown
  greeting: unknown
  instructions: unknown
  tools: unknown
  isDefault: boolean
  enabled: boolean
}

const conversations = userTable<StoredConversation>('conversations', {
  missing: 'Dieses Gespräch gibt es nicht mehr.',
})
const pendros = firmTable<Pendro>('pendros')

export default {
  routes(api) {
    collectionRoutes(api, '/conversations', {
      table: conversations,
      defaults: { title: '', pinned: false, caseId: null, pendroId: null },
      describe: (row) => ({ ...({ ...row, kind: 'chat' } satisfies Conversation), messages: [] }),
    })
    collectionRoutes(api, '/pendros', {
      table: pendros,
      defaults: {
        name: '',
        face: null,
        color: null,
        greeting: null,
        instructions: null,
        tools: null,
        isDefault: false,
        enabled: true,
      },
      describe: (row) => row,
    })
    api.post('/ask', needsAi)
    api.post('/transcribe', needsAi)
  },
} satisfies Subject
