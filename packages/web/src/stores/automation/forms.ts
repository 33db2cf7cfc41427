import type { FormTemplate, FormValues } from '@vandrel/shared'
import type { FormDraft, FormRecord, FormSubmissionAnswer } from '@vandrel/shared/wire/forms'
import { defineStore } from 'pinia'
import { ref } from 'vue'
import { hasChangedSince, onOvertaken } from '@/api/changes'
import { isUnreached } from '@/api/errors'
import { onSessionEnd, watchSession } from '@/api/session'
import { api } from '@/api/tables/api'
import { dropCache, loadCache, saveCache } from '@/offline/listCache'
import { latest } from '@/platform/latest'
import { learnFederalState } from '../account/federalState'
import { useAuthStore } from '../auth'
import { loadFailure } from '../pagedLists'

const CACHE = 'forms'

export interface SubmitOptions {
  /** The project or case that receives the paper. */
  caseId?: string | null
  /** Names the filling, so that the server takes it only once. */
  clientId?: string
}

/** The firm's forms, and every call about them that more than one screen makes. */
export const useFormsStore = defineStore('forms', () => {
  const auth = useAuthStore()

  const items = ref<FormRecord[]>([])
  const loading = ref(false)
  const loaded = ref(false)
  const error = ref<string | null>(null)
  const fromCache = ref(false)
  const generating = ref(false)
  const saving = ref(false)

  const drafts = latest()
  const submitting = new Map<string, Promise<FormSubmissionAnswer>>()
  let running: Promise<void> | undefined
  /** When the list was asked for. */
  let listedAt = 0
  const isFresh = () => loaded.value && !hasChangedSince(listedAt)

  /** A new one stands first. One that was only looked at again keeps its place. */
  function put(form: FormRecord): FormRecord {
    items.value = known(form.id)
      ? items.value.map((one) => (one.id === form.id ? form : one))
      : [form, ...items.value]
    return form
  }

  async function showCached() {
    const isSameSession = watchSession()
    const cached = await loadCache<FormRecord[]>(CACHE, auth.user?.id)
    if (!isSameSession() || loaded.value || !Array.isArray(cached?.data)) return
    const ids = items.value.map(({ id }) => id) // one may be open already, and newer
    items.value = [...items.value, ...cached.data.filter(({ id }) => !ids.includes(id))]
    fromCache.value = true
  }

  async function askForList() {
    const isSameSession = watchSession()
    const askedAt = Date.now()
    loading.value = true
    error.value = null
    if (!loaded.value) await showCached()
    try {
      const answer = await api.forms.list()
      if (!isSameSession()) return
      items.value = answer
      listedAt = askedAt
      loaded.value = true
      fromCache.value = false
      void saveCache(CACHE, auth.user?.id, answer)
      void learnFederalState() // the copies are filled in without network, too
    } catch (failure) {
      if (isSameSession()) error.value = loadFailure(failure)
    } finally {
      if (isSameSession()) loading.value = false
    }
  }

  /** Loads the list once, and again after a change or with `force`. Who asks while it loads waits for the same answer. */
  async function load(force = false): Promise<void> {
    onOvertaken(reload)
    if (running) return running
    if (isFresh() && !force) return
    const run = askForList().finally(() => {
      if (running === run) running = undefined
    })
    return (running = run)
  }

  const reload = () => load(true)

  const known = (id: string) => items.value.find((form) => form.id === id)

  /** The form as this device last saw it. */
  async function copyOf(id: string): Promise<FormRecord | null> {
    await showCached()
    return known(id) ?? null
  }

  /** Without network, the device's copy. */
  async function get(id: string): Promise<FormRecord> {
    const held = known(id)
    if (held && isFresh()) return held
    try {
      return put(await api.forms.get(id))
    } catch (failure) {
      const cached = isUnreached(failure) && (await copyOf(id))
      if (!cached) throw failure
      return cached
    }
  }

  /** Lets the server draft a form from one sentence. A new request takes the place of the running one. */
  async function generate(prompt: string): Promise<FormDraft> {
    const run = drafts.start()
    generating.value = true
    try {
      return await api.forms.generate({ prompt: prompt.trim() }, run.signal)
    } finally {
      if (run.isCurrent()) generating.value = false
    }
  }

  function cancelGenerate() {
    drafts.cancel()
    generating.value = false
  }

  async function create(schema: FormTemplate): Promise<FormRecord> {
    saving.value = true
    try {
      const { title: name, description = '' } = schema
      const created = put(await api.forms.create({ name, description, schema }))
      loaded.value = true
      return created
    } finally {
      saving.value = false
    }
  }

  async function send(formId: string, data: FormValues, { caseId, clientId }: SubmitOptions) {
    const answer = await api.forms.submit(formId, {
      data,
      ...(caseId && { caseId }),
      ...(clientId && { clientId }),
    })
    const form = items.value.find(({ id }) => id === formId)
    if (form) form.submissions += 1
    return answer
  }

  /** Two callers who send the same filling at once share one request. */
  function submit(
    formId: string,
    data: FormValues,
    options: SubmitOptions = {},
  ): Promise<FormSubmissionAnswer> {
    const { clientId } = options
    if (!clientId) return send(formId, data, options)
    const key = `${formId}:${clientId}`
    const sending =
      submitting.get(key) ?? send(formId, data, options).finally(() => void submitting.delete(key))
    submitting.set(key, sending)
    return sending
  }

  function reset() {
    items.value = []
    loaded.value = loading.value = fromCache.value = false
    error.value = null
    running = undefined
    void dropCache(CACHE)
  }
  onSessionEnd(() => {
    reset()
    cancelGenerate()
    submitting.clear()
  })

  return {
    items,
    loading,
    loaded,
    error,
    fromCache,
    generating,
    saving,
    load,
    get,
    copyOf,
    generate,
    cancelGenerate,
    create,
    submit,
    reset,
  }
})
