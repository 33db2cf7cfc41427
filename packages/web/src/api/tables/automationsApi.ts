import type { AutomationOverview, AutomationTemplate } from '@vandrel/shared/wire/automations'
import type { Workflow, WorkflowRun, WorkflowRunDetail } from '@vandrel/shared/wire/workflows'
import { apiRequest } from '../client'
import { path } from '../path'
import { inList, post } from '../post'
import { usableList, usablePage, usableRecord } from '../usableAnswer'
import { api } from './api'

/** The overview of what runs by itself, the ready-made workflows, and the history of each workflow. */
export const automationsApi = {
  overview: (signal?: AbortSignal) =>
    apiRequest<AutomationOverview>('GET', '/api/automations', { signal }).then(usablePage),
  templates: (signal?: AbortSignal) =>
    apiRequest<AutomationTemplate[]>('GET', '/api/automations/templates', { signal }).then(usableList),
  /** The new workflow is switched off. A colleague may have just made it of the same template, and theirs may be on. */
  async fromTemplate({ id, name }: AutomationTemplate) {
    const same = inList<Workflow>(api.workflows.list, { name })
    const made = (await same.find(0)) ?? (await post(path`/api/automations/templates/${id}`, {}, same))
    return usableRecord(made)
  },
  pause: () => post<AutomationOverview>('/api/automations/pause', {}, 'same').then(usablePage),
  resume: () => post<AutomationOverview>('/api/automations/resume', {}, 'same').then(usablePage),
  runs: (workflowId: string, signal?: AbortSignal) =>
    apiRequest<WorkflowRun[]>('GET', path`/api/workflows/${workflowId}/runs`, { signal }).then(usableList),
  run: (workflowId: string, runId: string, signal?: AbortSignal) =>
    apiRequest<WorkflowRunDetail>('GET', path`/api/workflows/${workflowId}/runs/${runId}`, { signal }).then(
      usableRecord,
    ),
}
