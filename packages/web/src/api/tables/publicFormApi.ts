import type { FormSubmission, PublicFormInfo, PublicFormLink } from '@vandrel/shared/wire/forms'
import { apiRequest } from '../client'
import { unusableAnswer } from '../errors'
import { path } from '../path'
import { post } from '../post'
import { usableRecord } from '../usableAnswer'
import { formSubmitTimeout } from './formSubmitTimeout'

/** Forms that anyone may fill in who has their link: the firm makes the link, a visitor uses its token. */
export const publicFormApi = {
  link: (formId: string, signal?: AbortSignal) =>
    apiRequest<PublicFormLink>('GET', path`/api/forms/${formId}/public`, { signal }).then(usableRecord),
  setLink: (formId: string, enabled: boolean) =>
    post<PublicFormLink>(path`/api/forms/${formId}/public`, { enabled }, 'same').then(usableRecord),

  info: (token: string, signal?: AbortSignal) =>
    apiRequest<PublicFormInfo>('GET', path`/api/public/forms/${token}`, { auth: false, signal }).then(
      usableRecord,
    ),
  async submit(token: string, body: Pick<FormSubmission, 'data' | 'clientId'>) {
    const answer = await post(path`/api/public/forms/${token}/submissions`, body, 'same', {
      auth: false,
      timeoutMs: formSubmitTimeout(body),
    })
    if (typeof answer === 'string') throw unusableAnswer() // the page of a guest Wi-Fi has taken nothing
  },
}
