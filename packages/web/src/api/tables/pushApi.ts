import { post } from '../post'
import type { PushConfig, PushPrefs, PushPrefsChange, SubscriptionBody } from '@vandrel/shared/wire/push'
import { apiRequest } from '@/api/client'

/** "Android-App (Pixel 8)", so that users know their phone again in the list of devices. */
export function androidDeviceLabel(agent = navigator.userAgent): string {
  const model = /Android [\d.]+; ([^;)]+)/.exec(agent)?.[1]?.trim()
  return (model ? `Android-App (${model})` : 'Android-App').slice(0, 300)
}

/** Where this user's devices are reached, and with what. */
export const pushApi = {
  config: () => apiRequest<PushConfig>('GET', '/api/push'),
  savePrefs: (prefs: PushPrefsChange) => apiRequest<PushPrefs>('PUT', '/api/push/prefs', { body: prefs }),
  subscribe: (body: SubscriptionBody) => post('/api/push/subscribe', body, 'same'),
  unsubscribe: (endpoint: string) => post('/api/push/unsubscribe', { endpoint }, 'same'),
  test: () => post<{ sent: number }>('/api/push/test', {}, 'same'),
  nativeRegister: (token: string) =>
    post('/api/push/native/register', { token, platform: 'android', device: androidDeviceLabel() }, 'same'),
  nativeUnregister: (token: string) => post('/api/push/native/unregister', { token }, 'same'),
}
