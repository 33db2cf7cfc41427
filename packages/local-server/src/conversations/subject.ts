import type { Conversation } from '@vandrel/shared/wire/conversations'
import { collectionRoutes, type Kept } from '../core/collection'
import { userTable } from '../core/session'
import type { Subject } from '../core/subject'
import { needsAi } from '../http/refusal'
import { NEW_PENDRO, pendros } from './pendros'

type StoredConversation = Kept & Pick<Conversation, 'title' | 'pinned' | 'caseId' | 'pendroId'>

const conversations = userTable<StoredConversation>('conversations', {
  missing: 'Dieses Gespräch gibt es nicht mehr.',
})

export default {
  routes(api) {
    collectionRoutes(api, '/conversations', {
      table: conversations,
      defaults: { title: '', pinned: false, caseId: null, pendroId: null },
      describe: (row) => ({ ...({ ...row, kind: 'chat' } satisfies Conversation), messages: [] }),
    })
    collectionRoutes(api, '/pendros', { table: pendros, defaults: NEW_PENDRO, describe: (row) => row })
    api.post('/ask', needsAi)
    api.post('/transcribe', needsAi)
  },
} satisfies Subject
