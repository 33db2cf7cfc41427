import type { FormSubmission, PublicFormInfo, PublicFormLink } from '@vandrel/shared/wire/forms'
import { apiRequest } from '../client'
import { path } from '../path'
import { formSubmitTimeout } from './formSubmitTimeout'

/** Forms that anyone may fill in who has their link: the firm makes the link, a visitor uses its token. */
export const publicFormApi = {
  link: (formId: string, signal?: AbortSignal) =>
    apiRequest<PublicFormLink>('GET', path`/api/forms/${formId}/public`, { signal }),
  setLink: (formId: string, enabled: boolean) =>
    apiRequest<PublicFormLink>('POST', path`/api/forms/${formId}/public`, { body: { enabled } }),

  info: (token: string, signal?: AbortSignal) =>
    apiRequest<PublicFormInfo>('GET', path`/api/public/forms/${token}`, { auth: false, signal }),
  submit: (token: string, body: Pick<FormSubmission, 'data' | 'clientId'>) =>
    apiRequest('POST', path`/api/public/forms/${token}/submissions`, {
      auth: false,
      body,
      timeoutMs: formSubmitTimeout(body),
    }),
}
