/*
 * Starts new documents, either from a template or from a sentence that the assistant is to work
 * from. `docForRequest` prepares the page without touching the server; `useNewDoc` sends it there
 * and then goes to the editor. Both ways in share `create`, and with it the lock `creating`.
 */
import { emptyDoc } from '@vandrel/shared'
import type { NewEditorDoc } from '@vandrel/shared/wire/editor'
import { ref } from 'vue'
import type { LocationQueryRaw } from 'vue-router'
import { editorDocsApi } from '@/api/tables/editorDocsApi'
import { useGoOn } from '@/router/useGoOn'
import { useCompanyStore } from '@/stores/account/company'
import { toastError, useToast } from '@/stores/toasts'
import { TAX_UNKNOWN } from '../model/constants'
import {
  editorTemplateById,
  guessTemplateId,
  newDocFrom,
  templateContext,
  type EditorTemplate,
  type EditorTemplateId,
} from '../model/templates'

const LONGEST_TITLE = 60
const CUT_TITLE = 57

function titleOf(request: string): string {
  // Spreading splits by code points, so the cut never halves an emoji's surrogate pair.
  const letters = [...request.replace(/\s*\n\s*/g, ' ')]
  const [first = '', ...rest] =
    letters.length > LONGEST_TITLE ? [...letters.slice(0, CUT_TITLE), '…'] : letters
  return first.toUpperCase() + rest.join('')
}

/** An empty page of the fitting kind, which the assistant will fill. */
export function docForRequest(request: string, context = templateContext()): NewEditorDoc {
  const doc = newDocFrom(editorTemplateById(guessTemplateId(request)), context)
  delete doc.meta.positions
  return { ...doc, title: titleOf(request), content: emptyDoc() }
}

/** Creates a document and opens it, one at a time. */
export function useNewDoc() {
  const goOn = useGoOn()
  const company = useCompanyStore()
  const creating = ref<EditorTemplateId | 'ai' | null>(null)

  async function create(
    source: EditorTemplateId | 'ai',
    doc: NewEditorDoc,
    query?: LocationQueryRaw,
    onMade?: () => void,
  ) {
    // Set before the first `await`, so a second click finds it taken and does nothing.
    if (creating.value) return
    creating.value = source
    try {
      // Undefined means that the kind needs no tax details; null, that they could not be had. Only
      // null leads to the message below, and the document is made all the same.
      const firm = doc.kind === 'offer' || doc.kind === 'invoice' ? await company.load() : undefined
      if (firm?.smallBusiness) doc.meta.smallBusiness = true
      const { id } = await editorDocsApi.create(doc)
      // Runs only once the document exists, so a failed request does not trigger it.
      onMade?.()
      if (firm === null) useToast().error(TAX_UNKNOWN)
      await goOn({ name: 'editor', params: { id }, query })
    } catch (error) {
      toastError(error)
    } finally {
      // Also frees the lock after a failure, or nothing could be created any more.
      creating.value = null
    }
  }

  async function fromRequest(typed: string, onMade: () => void) {
    const request = typed.trim()
    if (request) await create('ai', docForRequest(request), { ki: request }, onMade)
  }

  return {
    creating,
    fromRequest,
    fromTemplate: (template: EditorTemplate) => create(template.id, newDocFrom(template)),
  }
}
