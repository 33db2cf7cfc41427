import type { Branding } from '@vandrel/shared/wire/branding'
import { apiRequest } from '../client'
import { path } from '../path'

/** The firm's look on guest pages: the firm sets it, and a guest asks for it by the token of the page. */
export const brandingApi = {
  get: (signal?: AbortSignal) => apiRequest<Branding>('GET', '/api/branding', { signal }),
  save: (body: Omit<Branding, 'onAccent'>) => apiRequest('PUT', '/api/branding', { body }),
  forLink: (token: string, signal?: AbortSignal) =>
    apiRequest<Branding>('GET', path`/api/public/branding/link/${token}`, { auth: false, signal }),
  forForm: (token: string, signal?: AbortSignal) =>
    apiRequest<Branding>('GET', path`/api/public/branding/form/${token}`, { auth: false, signal }),
}
